// The list of verifications, each with its outcome, its cost and the ways to its page.
import type { ReactNode } from 'react';
import type { VerifyJob } from '#shared/service/admin/page-verify.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { EmptyNote } from '../../core/kit/figures/empty-note.tsx';
import { useSteadyRows } from '../../core/staff/steady-rows.ts';
import '../../core/staff/staff.css';
import { fmtTime } from '../machines/machine-words.ts';
import { Cost, FileLinks, isOpenJob, OutcomePill } from './job-pieces.tsx';
import './page-verify.css';

/**
 * Both open and busy hold a job's id or null; busy can also be "mode" while the mode is being
 * changed, which matches no row unless a job had that id.
 */
export interface JobRowsProps {
  jobs: readonly VerifyJob[];
  open: string | null;
  busy: string | null;
  onOpen(id: string): void;
  onStop(job: VerifyJob): Promise<void>;
}

/**
 * Each row is drawn from the job alone; what is open and what is busy come from the page above, so
 * the list keeps no state of its own besides that of useSteadyRows.
 */
export function JobRows({ jobs, open, busy, onOpen, onStop }: JobRowsProps): ReactNode {
  // What is drawn, and whether the list is empty, goes by rows and not by jobs. A row for which
  // isThere says no stays visible but inert, so it can't be pressed or focused.
  const { rows, isThere, whileWithin } = useSteadyRows(jobs, ({ id }) => id);
  if (rows.length === 0) return <EmptyNote title="There are no verifications here." />;
  // The links and the Stop button stand beside the button that opens the job, not within it,
  // because HTML allows no interactive elements inside a button.
  return (
    <ul className="pst-rows" aria-label="Verifications" {...whileWithin}>
      {rows.map((job) => (
        <li key={job.id} inert={!isThere(job)}>
          <div className="pst-row sapv-row" data-open={job.id === open || undefined}>
            <button
              type="button"
              className="pst-words"
              aria-current={job.id === open}
              onClick={() => onOpen(job.id)}
            >
              <strong dir="auto">{job.pagePath}</strong>
              <small>
                {fmtTime(job.createdAt)} · {job.mode}
              </small>
            </button>
            <OutcomePill job={job} />
            <Cost job={job} />
            <FileLinks job={job} inline />
            {isOpenJob(job) && (
              <Button
                look="danger"
                aria-label={`Stop ${job.pagePath}`}
                busy={busy === job.id}
                onClick={() => void onStop(job)}
              >
                Stop
              </Button>
            )}
          </div>
        </li>
      ))}
    </ul>
  );
}
