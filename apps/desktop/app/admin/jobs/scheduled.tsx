// What the service does by itself at set times: a card for each job, with its last runs.
import { type ReactNode, useId, useState } from 'react';
import type { JobRun, ScheduledJob, ScheduledJobList } from '#shared/service/admin/jobs.ts';
import { EmptyNote } from '../../core/kit/figures/empty-note.tsx';
import { Skeleton } from '../../core/kit/skeletons/skeleton.tsx';
import '../../core/staff/staff.css';
import { LiveHead } from '../kit/live-head.tsx';
import { Panel, Pill } from '../kit/pieces.tsx';
import type { Tone } from '../kit/tones.ts';
import { fmtTime } from '../machines/machine-words.ts';
import { usePolledFetch } from '../requests/polled-fetch.ts';
import { fmtGradingTime } from './grading-words.ts';
import './jobs.css';
import { RunDetailPanel } from './run-detail.tsx';

/**
 * Handed to the polling hook as its interval: ten seconds.
 */
const REFRESH_MS = 10_000;
/**
 * A state that isn't listed gives no tone; the pill still shows its name.
 */
const TONES: Readonly<Record<string, Tone>> = { ok: 'good', failed: 'bad', 'in-flight': 'info' };

/**
 * The skeleton needs both no data and a running request, so a refresh never replaces cards that
 * are already drawn. Cards are keyed by job id, which lets each keep its open run from one poll to
 * the next.
 */
export function SysAdminJobs(): ReactNode {
  const live = usePolledFetch<ScheduledJobList>('/api/v1/sys-admin/jobs', REFRESH_MS);
  const { data, loading } = live;
  return (
    <div className="pst-section">
      <LiveHead title="Scheduled jobs" live={live} />
      {!data && loading && <Skeleton h={320} r={10} />}
      {data?.jobs.length === 0 && <EmptyNote title="There are no scheduled jobs." />}
      {data?.jobs.map((job) => (
        <JobCard key={job.id} job={job} />
      ))}
    </div>
  );
}

/**
 * Owns which run is open, so that the rows themselves hold no state and two can't be open in one
 * card. Other cards are not affected.
 */
export function JobCard({ job }: { job: ScheduledJob }): ReactNode {
  const { name, schedule, state, runs } = job;
  // The id of the open run, not its position: when a poll puts a new run on top, the same run
  // stays open. Pressing the open one sets it back to null.
  const [open, setOpen] = useState<string | null>(null);
  return (
    <Panel title={name} subtitle={schedule} actions={<Pill tone={TONES[state]}>{state}</Pill>} pad={false}>
      {runs.length === 0 && <p className="saj-none">It has never run.</p>}
      {runs.length > 0 && (
        <ul className="saj-runs" aria-label="Runs">
          {runs.map((run) => (
            <RunRow
              key={run.runId}
              run={run}
              isOpen={run.runId === open}
              onPress={() => setOpen(run.runId === open ? null : run.runId)}
            />
          ))}
        </ul>
      )}
    </Panel>
  );
}

interface RunRowProps {
  run: JobRun;
  isOpen: boolean;
  onPress(): void;
}

/**
 * The div that `aria-controls` names is there even when the row is closed, so the id always leads
 * somewhere. The panel inside is mounted only while open, so an unfolded raw JSON is folded again
 * the next time. Milliseconds are rounded to whole seconds first: 1499 becomes 1.
 */
function RunRow({ run, isOpen, onPress }: RunRowProps): ReactNode {
  const detail = useId();
  const { startedAt, trigger, triggeredBy, durationMs, ok } = run;
  return (
    <li data-open={isOpen || undefined}>
      <button type="button" className="saj-run" aria-expanded={isOpen} aria-controls={detail} onClick={onPress}>
        <span>
          {isOpen ? '▼' : '▶'} {fmtTime(startedAt)}
        </span>
        <span>{trigger}</span>
        <span>{triggeredBy?.email ?? '—'}</span>
        <span>{fmtGradingTime(Math.round(durationMs / 1000))}</span>
        <span className="saj-outcome" data-ok={ok}>
          {outcomeOf(run)}
        </span>
      </button>
      <div id={detail}>{isOpen && <RunDetailPanel run={run} />}</div>
    </li>
  );
}

/**
 * A failure comes before any message: { ok: false, message: 'Half done' } gives "error: unknown".
 * Otherwise the message wins, and only without one does `ok` decide between "ok" and a dash.
 */
export function outcomeOf({ ok, error, message }: Pick<JobRun, 'ok' | 'error' | 'message'>): string {
  // Compared with false itself, as a run whose `ok` is undefined has not failed. An empty error
  // text also becomes "unknown".
  if (ok === false) return `error: ${error || 'unknown'}`;
  return message || (ok ? 'ok' : '—');
}
