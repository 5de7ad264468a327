// What waits for the AI and what it writes now, as it happens.
import type { ReactNode } from 'react';
import type { GenQueue, QueueJob } from '#shared/service/admin/generation.ts';
import { EmptyNote } from '../../core/kit/figures/empty-note.tsx';
import { Skeleton } from '../../core/kit/skeletons/skeleton.tsx';
import { TableScroll } from '../../core/kit/table/table-scroll.tsx';
import { useSteadyRows } from '../../core/staff/steady-rows.ts';
import { LiveHead } from '../kit/live-head.tsx';
import { fmtNum } from '../kit/numbers.ts';
import { Panel, Pill, StatTile } from '../kit/pieces.tsx';
import { SectionLink } from '../kit/section-link.tsx';
import type { Tone } from '../kit/tones.ts';
import { usePolledFetch } from '../requests/polled-fetch.ts';
import '../../core/staff/staff.css';
import { fmtSec } from './durations.ts';
import './generation.css';

const REFRESH_MS = 4000;
/**
 * A status without an entry gives an undefined tone, which leaves the look to `Pill`.
 */
const TONES: Readonly<Record<string, Tone>> = { QUEUED: 'warn' };

export function SysAdminGenQueue(): ReactNode {
  // The limit holds for the rows only. The tiles for waiting, running and stale jobs show counts
  // that come with the answer, so they can be higher than the number of rows.
  const live = usePolledFetch<GenQueue>('/api/v1/sys-admin/gen-queue?limit=200', REFRESH_MS);
  const { data, loading } = live;
  const jobs = data?.jobs ?? [];
  // The 0 is needed for an empty queue, because `Math.max` of nothing is -Infinity. Jobs already
  // at work count too, with the time they waited before. A longest wait of 3725 seconds is shown
  // as "1h 2m".
  const longest = Math.max(0, ...jobs.map(({ waitedSec }) => waitedSec));
  // The tiles and the table need an answer, while the skeleton shows only before the first one, so
  // later polls don't make the section flicker. The line at the end appears when the rows aren't
  // everything: with 260 jobs and 200 rows it says so.
  return (
    <div className="pst-section">
      <LiveHead title="Generation queue" live={live} />
      {!data && loading && <Skeleton h={320} r={10} />}
      {data && (
        <div className="sag-tiles">
          <StatTile label="Waiting" value={fmtNum(data.waiting)} />
          <StatTile label="At work" value={fmtNum(data.running)} />
          <StatTile
            label="Stale"
            value={fmtNum(data.stale)}
            tone={data.stale > 0 ? 'bad' : undefined}
            hint="Whoever works at them hasn’t been heard of for too long"
          />
          <StatTile label="Longest wait" value={fmtSec(longest)} hint="Until the work has begun" />
        </div>
      )}
      {data && <Jobs jobs={jobs} />}
      {data && data.total > jobs.length && (
        <small>
          The oldest {fmtNum(jobs.length)} of {fmtNum(data.total)} jobs.
        </small>
      )}
    </div>
  );
}

/**
 * Keeps rows steady while somebody is within the table, so that a poll doesn't move a link from
 * under the pointer.
 */
function Jobs({ jobs }: { jobs: readonly QueueJob[] }): ReactNode {
  // `rows` can hold jobs that the latest answer no longer has. `isThere` is false for them, and
  // their status is shown as OVER instead of the last one known.
  const { rows, isThere, whileWithin } = useSteadyRows(jobs, ({ id }) => id);
  // Tested on `rows` and not on `jobs`: when the queue runs empty, rows that are still being kept
  // stay until the hook lets them go, and the note comes after that.
  if (rows.length === 0) return <EmptyNote title="Nothing waits, and nothing is being written." />;
  // The handlers sit on the element around the whole panel, so its head and its scroll area count
  // as within. Each row links to its run by the full id, encoded for the query, while the cell
  // shows the short one with the full id as its tooltip.
  return (
    <div {...whileWithin}>
      <Panel pad={false}>
        <TableScroll>
          <table className="ds-table sag-table" aria-label="Jobs">
            <thead>
              <tr>
                {['Job', 'Status', 'Page', 'For'].map((head) => (
                  <th key={head} scope="col">
                    {head}
                  </th>
                ))}
                {['Waited', 'At work', 'Attempt'].map((head) => (
                  <th key={head} scope="col" data-numeric="">
                    {head}
                  </th>
                ))}
              </tr>
            </thead>
            <tbody>
              {rows.map((job) => (
                <tr key={job.id}>
                  <td>
                    <SectionLink to={`/sys-admin/gen-runs?run=${encodeURIComponent(job.id)}`} needs="isAdmin">
                      <span title={job.id}>{shortId(job.id)}</span>
                    </SectionLink>
                  </td>
                  <td>{isThere(job) ? <StatusPill {...job} /> : <Pill tone="muted">OVER</Pill>}</td>
                  <td dir="auto">{job.pagePath}</td>
                  <td dir="auto">{job.person}</td>
                  <td data-numeric="">{fmtSec(job.waitedSec)}</td>
                  <td data-numeric="">{fmtSec(job.runSec)}</td>
                  <td data-numeric="">
                    {job.attempts}/{job.maxAttempts}
                  </td>
                </tr>
              ))}
            </tbody>
          </table>
        </TableScroll>
      </Panel>
    </div>
  );
}

/** Its first 8 characters tell it from the others. */
const shortId = (id: string): string => id.slice(0, 8);

/**
 * An expired lease outweighs the status, which may still claim that the job is at work. Otherwise
 * the raw status is both the text and the `data-status` attribute.
 */
export function StatusPill({ status, leaseExpired }: Pick<QueueJob, 'status' | 'leaseExpired'>): ReactNode {
  if (leaseExpired) return <Pill tone="bad">STALE</Pill>;
  return (
    <span className="sag-job" data-status={status}>
      <Pill tone={TONES[status]}>{status}</Pill>
    </span>
  );
}
