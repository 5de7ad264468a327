// The single runs behind a figure. Opening one replays it.
import type { ReactNode } from 'react';
import type { RunRow } from '#shared/service/admin/analytics/create-flows.ts';
import { Unread } from '../../../core/kit/notices/unread.tsx';
import { Skeleton } from '../../../core/kit/skeletons/skeleton.tsx';
import { fmtSec } from '../../generation/durations.ts';
import { labelFor } from '../sheet/labels.ts';
import { fmtInt } from '../sheet/numbers.ts';
import { useFigures } from '../sheet/read-figures.ts';
import { ENTRY_LABEL, OUTCOME_COLOR, outcomeLabel } from './flow-words.ts';
import { leftAtLabel } from './leave-labels.ts';

/**
 * No time zone is given, so times come out in the viewer's own zone. The year isn't shown either,
 * and two runs a year apart can read the same.
 */
const TIME = new Intl.DateTimeFormat('en-GB', {
  day: 'numeric',
  month: 'short',
  hour: '2-digit',
  minute: '2-digit',
});
/** As the clock says where one looks from. */
export const runTime = (time: string): string => TIME.format(new Date(time));

/** `from` is the row that was pressed. */
export type OpenRun = (key: string, from: HTMLElement) => void;

export interface RunsUnderProps {
  title: string;
  /** Which runs. */
  query: string;
  onOpen: OpenRun;
}

/**
 * The list is keyed by its query. Another query therefore mounts a new list, and none of the state
 * held for the previous question is carried into it.
 */
export function RunsUnder({ title, query, onOpen }: RunsUnderProps): ReactNode {
  return (
    <section className="cf-under" aria-label={title}>
      <small>{title} · newest first · open one to replay it</small>
      <RunList key={query} query={query} onOpen={onOpen} />
    </section>
  );
}

/**
 * The order of the checks matters. A failure shows only while nothing is being read, so a retry
 * through `again` takes the notice away and falls through to the skeleton, or to an answer that is
 * still held. Past the second check an answer is certain, and an empty one gets a sentence in
 * place of an empty list.
 */
function RunList({ query, onOpen }: Omit<RunsUnderProps, 'title'>): ReactNode {
  const { answer, failure, isBusy, again } = useFigures('analytics/create-flows/runs', query);
  if (failure && !isBusy) return <Unread failure={failure} again={again} />;
  if (!answer) return <Skeleton h={120} r={10} />;
  const { runs, total } = answer;
  if (runs.length === 0) return <p className="sh-empty">There are no such runs.</p>;
  return (
    <>
      <ul>
        {runs.map((run) => (
          <li key={run.id}>
            <button type="button" onClick={({ currentTarget }) => onOpen(run.id, currentTarget)}>
              <span>{runTime(run.startedAt)}</span>
              <b style={{ color: OUTCOME_COLOR[run.outcome ?? ''] }}>{outcomeLabel(run.outcome)}</b>
              <span>{aboutRun(run)}</span>
            </button>
          </li>
        ))}
      </ul>
      {total > runs.length && (
        <small>
          These are the newest {fmtInt(runs.length)} of {fmtInt(total)}.
        </small>
      )}
    </>
  );
}

/**
 * Joins what is known of a run and leaves out what isn't: without an end there is no "after", and
 * without a place of leaving no "at".
 */
function aboutRun({ entry, startedAt, endedAt, leftAt }: RunRow): string {
  // The two times are subtracted in milliseconds and rounded to whole seconds. A run from 10:00:00
  // to 10:01:30 hands 90 to `fmtSec`.
  const took = endedAt && fmtSec(Math.round((Date.parse(endedAt) - Date.parse(startedAt)) / 1000));
  const parts = [labelFor(ENTRY_LABEL, entry), took && `after ${took}`, leftAt && `at ${leftAtLabel(leftAt)}`];
  return parts.filter(Boolean).join(' · ');
}
