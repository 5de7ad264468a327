// What fails most, with its course. A row leads to whoever has met it.
import type { ReactNode } from 'react';
import type { IssueGroups, IssueWindow, Severity } from '#shared/service/admin/command-center.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { useSteadyRows } from '../../core/staff/steady-rows.ts';
import { BarTrend } from '../charts/bar-trend.tsx';
import { fmtExact } from '../charts/numbers.ts';
import { Panel, Pill } from '../kit/pieces.tsx';
import './command-center.css';
import { shortAge } from '../kit/numbers.ts';
import { PollFreshness } from './freshness.tsx';
import { useNudgedFetch } from './nudged-fetch.ts';
import { TONE_OF } from './severity.ts';
import { THRESHOLDS } from './thresholds.ts';

const { ISSUE_GROUPS_LIMIT, ISSUE_GROUPS_POLL_MS } = THRESHOLDS;

export interface IssueGroupsPanelProps {
  /**
   * Part of the request and of the title, so another window means another URL to poll.
   */
  window: IssueWindow;
  /** By the person's id. */
  openPerson(id: string): void;
  /** Asks at once whenever it changes. */
  signal: number;
}

/**
 * Polls the groups of one window and draws them through `useSteadyRows`, so the rows on screen may
 * differ for a while from those in the last answer. Pressing a person's name only reports the id;
 * the parent decides what opens.
 */
export function IssueGroupsPanel({ window, openPerson, signal }: IssueGroupsPanelProps): ReactNode {
  const url = `/api/v1/sys-admin/command-center/issue-groups?window=${window}&limit=${ISSUE_GROUPS_LIMIT}`;
  const polled = useNudgedFetch<IssueGroups>(url, ISSUE_GROUPS_POLL_MS, signal);
  const { data, loading } = polled;
  // Before the first answer there are no groups, and the zero for `bucketSec` is never used, as no
  // row draws a trend then.
  const { groups = [], bucketSec = 0 } = data ?? {};
  // The signature identifies a group here and as the React key, so it has to be unique within an
  // answer. A row for which `isThere` says no is still drawn but inert: it keeps its place and
  // can't be pressed. `whileWithin` has to be spread on the list that holds the rows.
  const { rows, isThere, whileWithin } = useSteadyRows(groups, ({ signature }) => signature);
  return (
    <Panel title={`Top issues · ${window}`} actions={<PollFreshness polled={polled} />} pad={false}>
      {rows.length === 0 && <p className="cc-none">{emptyText(window, loading, data !== undefined)}</p>}
      <ul className="cc-issues" {...whileWithin}>
        {rows.map((group) => (
          <li key={group.signature} inert={!isThere(group)}>
            <GroupSparkline buckets={group.buckets} bucketSec={bucketSec} severity={group.severity} />
            <div>
              <b>{group.signature}</b>
              <small>
                {fmtExact(group.count)} {group.count === 1 ? 'event' : 'events'}, {fmtExact(group.people)}{' '}
                {group.people === 1 ? 'person' : 'people'}
              </small>
            </div>
            <Pill tone={TONE_OF[group.severity]}>{group.severity === 'err' ? 'error' : 'warning'}</Pill>
            {group.person && (
              <Button look="outline" onClick={() => openPerson(group.person!.id)}>
                {group.person.displayName}
              </Button>
            )}
          </li>
        ))}
      </ul>
    </Panel>
  );
}

/**
 * Loading goes first, so a missing answer isn't called a failure too early. After that only a real
 * answer may say that all is clear; without one, the same empty list means that nothing is known.
 */
function emptyText(window: IssueWindow, loading: boolean, isKnown: boolean): string {
  if (loading) return 'Loading issues…';
  return isKnown ? `No issues in the last ${window}. All clear.` : 'The issues can’t be read now.';
}

export interface GroupSparklineProps {
  /**
   * The oldest first: the last one is labelled "now".
   */
  buckets: readonly number[];
  /**
   * How many seconds one bucket spans.
   */
  bucketSec: number;
  severity: Severity;
}

/**
 * The outer `div` is drawn even without a trend, so each row has the same parts in the same order.
 */
export function GroupSparkline({ buckets, bucketSec, severity }: GroupSparklineProps): ReactNode {
  // One bucket has no course, and zeros alone would be an empty chart: `[5]` and `[0, 0, 0]` both
  // draw none, `[0, 2]` does.
  const hasTrend = buckets.length > 1 && buckets.some((count) => count > 0);
  const points = buckets.map((value, index) => {
    // Counted back from the last bucket. With four buckets of 300 seconds the first is 900 seconds
    // old and the third 300; the fourth would be 0 and reads "now" instead.
    const age = (buckets.length - 1 - index) * bucketSec;
    return { value, label: index === buckets.length - 1 ? 'now' : shortAge(age) };
  });
  return (
    <div className="cc-trend">
      {hasTrend && (
        <BarTrend
          points={points}
          height={22}
          color={severity === 'err' ? 'var(--ds-danger)' : 'var(--ds-warn)'}
          axisLabels="none"
          emptyHint=""
          valueLabel="events"
        />
      )}
    </div>
  );
}
