// Everything that the AI has made for people. A run opens beside the list.
import type { ReactNode } from 'react';
import type { GenRunDetail, GenRunList, GenRunRow } from '#shared/service/admin/generation.ts';
import { Choice, namedOptions } from '../../core/kit/controls/choice.tsx';
import { EmptyNote } from '../../core/kit/figures/empty-note.tsx';
import { Skeleton } from '../../core/kit/skeletons/skeleton.tsx';
import { Pager } from '../../core/kit/table/pager.tsx';
import { apiErr } from '../../core/service/api-err.ts';
import { useAnswer } from '../../core/service/use-answer.ts';
import { OpenPane } from '../../core/staff/open-pane.tsx';
import { useSteadyRows } from '../../core/staff/steady-rows.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { Filter } from '../kit/filter.tsx';
import { LiveHead } from '../kit/live-head.tsx';
import { fmtNum } from '../kit/numbers.ts';
import { fmtTime } from '../machines/machine-words.ts';
import { api } from '../requests/api.ts';
import { usePolledFetch } from '../requests/polled-fetch.ts';
import { enumCodec, idCodec, intCodec, useUrlState } from '../requests/url-state.ts';
import '../../core/staff/staff.css';
import { fmtSec } from './durations.ts';
import './generation.css';
import { DAYS, daysCodec } from './days.ts';
import { GenRunDetailView, isOpenRun } from './run-detail.tsx';
import {
  ACTOR_KINDS,
  ActorBadge,
  FailureReason,
  Legend,
  RoutingSplit,
  RUN_STATUSES,
  StatusPill,
  statusKey,
} from './run-pieces.tsx';

/**
 * The list is read from this path, and a single run from the same path with its id added.
 */
const RUNS = '/api/v1/sys-admin/analytics/gen-runs';
const AGAIN_MS = 10_000;
/**
 * An open run that is still going is read more often than the list.
 */
const OPEN_AGAIN_MS = 4000;
/**
 * This isn't sent with the query, so it has to equal the number of runs that the service puts on a
 * page. Otherwise the pager offers too many pages or too few.
 */
const RUNS_A_PAGE = 50;

/**
 * The empty text means no filter. It is left out of the query, as is an empty actor.
 */
const statusCodec = enumCodec(['', ...RUN_STATUSES], '');
const actorCodec = enumCodec(['', ...ACTOR_KINDS], '');
const pageCodec = intCodec(1, 1, 10_000);

export function SysAdminGenRuns(): ReactNode {
  const { t } = useTranslation();
  const [days, setDays] = useUrlState('days', daysCodec);
  const [status, setStatus] = useUrlState('status', statusCodec);
  const [actor, setActor] = useUrlState('actor', actorCodec);
  // Turning a page and opening a run each add an entry to the browser's history, so Back undoes
  // them. The filters above don't ask for that.
  const [page, setPage] = useUrlState('page', pageCodec, { push: true });
  const [open, setOpen] = useUrlState('run', idCodec, { push: true });
  const query = new URLSearchParams({
    days,
    page: String(page),
    ...(status && { status }),
    ...(actor && { actor }),
  });
  // Also the key of `Runs`: another filter or page mounts a new list, so rows kept steady from the
  // old one can't linger in it.
  const url = `${RUNS}?${query}`;
  const live = usePolledFetch<GenRunList>(url, AGAIN_MS);
  // The open run is read by its own id and apart from the list, so it can be shown even if the
  // current filter or page doesn't contain it. It is asked for again only while `isOpenRun` holds;
  // for a finished run the interval is null.
  const record = useAnswer(
    'generation run',
    open,
    (signal) => api<GenRunDetail>('GET', `${RUNS}/${encodeURIComponent(open!)}`, undefined, signal),
    apiErr,
    { againMs: (run) => (isOpenRun(run) ? OPEN_AGAIN_MS : null) },
  );
  /** Another filter makes another list, which begins with its first page. */
  const choose = <Value,>(set: (value: Value) => void) => {
    // Wraps a setter so that each filter can be handed to its control directly. On the first page
    // already, `setPage` is skipped, as it would add a history entry for nothing.
    return (value: Value): void => {
      // Back leads to the page that was left, with its own filter.
      if (page !== 1) setPage(1);
      // Comes after `setPage`, so that the new filter goes into the new entry. In the other order
      // it would be written into the entry that is being left.
      set(value);
    };
  };
  const { data, loading } = live;
  // 120 runs make 3 pages, and no answer yet makes 0. The pager is also shown when `page` is past
  // 1, so that somebody on a page beyond the end can get back. It counts from 0 while the URL
  // counts from 1, hence the shift by one in both directions.
  const pages = Math.ceil((data?.total ?? 0) / RUNS_A_PAGE);
  return (
    <div className="pst-section">
      <LiveHead title="Generation runs" live={live} />
      <div className="pst-board" data-open={open ? '' : undefined}>
        <div className="pst-list">
          <div className="pst-bar">
            <Choice showsLabel label="Time" options={DAYS} chosen={days} onChoose={choose(setDays)} />
            <Filter
              label="Status"
              options={namedOptions(RUN_STATUSES, (one) => t(statusKey(one)))}
              chosen={status}
              onChoose={choose(setStatus)}
            />
            <Choice
              showsLabel
              label="By"
              options={{
                '': 'Everybody',
                ...namedOptions(ACTOR_KINDS, (one) => t(`sysadmin.genRuns.actor.${one}`)),
              }}
              chosen={actor}
              onChoose={choose(setActor)}
            />
            {data && <small>{fmtNum(data.total)} in all, with AI edits</small>}
          </div>
          <Legend />
          {!data && loading && <Skeleton h={320} r={10} />}
          {data && <Runs key={url} items={data.items} open={open} onOpen={setOpen} />}
          {(pages > 1 || page > 1) && (
            <Pager page={page - 1} pages={pages} onPage={(next) => setPage(next + 1)} t={t} />
          )}
        </div>
        {open && (
          <OpenPane key={open} name={`Run ${open}`} record={record} onClose={() => setOpen(null)}>
            {(run) => (
              <GenRunDetailView
                run={run}
                load={async () => {
                  // A change to the run can alter its row as well, so the list is refreshed too.
                  // Only the reading of the run itself is waited for.
                  live.refresh();
                  await record.again();
                }}
              />
            )}
          </OpenPane>
        )}
      </div>
    </div>
  );
}

const idOf = ({ generationId }: GenRunRow): string => generationId;

interface RunsProps {
  items: readonly GenRunRow[];
  /**
   * Null while no run is open.
   */
  open: string | null;
  onOpen(id: string): void;
}

function Runs({ items, open, onOpen }: RunsProps): ReactNode {
  // A run that has dropped out of the latest answer may keep its row for a while. The row is inert
  // then, so it can't be opened.
  const { rows, isThere, whileWithin } = useSteadyRows(items, idOf);
  if (rows.length === 0) return <EmptyNote title="There are no runs here." />;
  // A run without a page path goes by its id. In the small line, missing parts are filtered out
  // with their separator, but a run of 0 seconds stays, because it is the text "0s" by then. The
  // badges stand outside the button, so pressing them doesn't open the run.
  return (
    <ul className="pst-rows sag-runs" aria-label="Runs" {...whileWithin}>
      {rows.map((run) => (
        <li key={run.generationId} inert={!isThere(run)}>
          <div className="pst-row" data-open={run.generationId === open || undefined}>
            <button
              type="button"
              className="pst-words"
              aria-current={run.generationId === open}
              onClick={() => onOpen(run.generationId)}
            >
              <strong dir="auto">{run.pagePath || run.generationId}</strong>
              <small>
                {[run.person, fmtTime(run.createdAt), run.runSec !== null && fmtSec(run.runSec)]
                  .filter(Boolean)
                  .join(' · ')}
              </small>
            </button>
            <FailureReason {...run} />
            <RoutingSplit {...run} />
            <ActorBadge actorType={run.actorType} />
            <StatusPill status={run.status} />
          </div>
        </li>
      ))}
    </ul>
  );
}
