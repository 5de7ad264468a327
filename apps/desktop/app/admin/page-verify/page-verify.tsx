// Saved pages that the service looks through and repairs by itself: how far it may go, what has come of it, and the log of each.
import type { ReactNode } from 'react';
import { VERIFY_STATUSES, type VerifyLog } from '#shared/service/admin/page-verify.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { Choice } from '../../core/kit/controls/choice.tsx';
import { Skeleton } from '../../core/kit/skeletons/skeleton.tsx';
import { apiErr } from '../../core/service/api-err.ts';
import { useAnswer } from '../../core/service/use-answer.ts';
import { OpenPane } from '../../core/staff/open-pane.tsx';
import '../../core/staff/staff.css';
import { LiveHead } from '../kit/live-head.tsx';
import { api } from '../requests/api.ts';
import { enumCodec, idCodec, useUrlState } from '../requests/url-state.ts';
import { isOpenJob, STATUS_LABELS } from './job-pieces.tsx';
import { JobRows } from './job-rows.tsx';
import { VerifyLogViewer } from './log-viewer.tsx';
import './page-verify.css';
import { VerifySummaryTiles } from './summary.tsx';
import { jobPath, useChanges } from './use-changes.ts';
import { useVerifications } from './use-verifications.ts';

/**
 * The pause in milliseconds before an unfinished job's log is read again.
 */
const OPEN_AGAIN_MS = 3000;

/**
 * The empty value stands for all statuses and is the same key as "All" in STATUS_LABELS.
 */
const statusCodec = enumCodec(['', ...VERIFY_STATUSES], '');

/**
 * The filter and the open job live in the address, while the list, its summary and the changes
 * come from two hooks that share load. A changed mode, a stopped job and a newly queued run can
 * therefore all refresh the same list.
 */
export function SysAdminPageVerify(): ReactNode {
  const [status, setStatus] = useUrlState('status', statusCodec);
  const [open, setOpen] = useUrlState('job', idCodec, { push: true });
  const { summary, list, load, loadOlder, isReadingOlder, live } = useVerifications(status);
  // One busy serves two kinds of change: it is "mode" for the tiles and a job's id for the rows.
  const { busy, error, setMode, stop } = useChanges(load);
  // The pace depends on the job inside the log, not on its row in the list, which a filter may
  // have dropped: 3000 while it is queued or running, null once it has ended. The path is built
  // with open!, so the reader must not be called while no job is open.
  const record = useAnswer(
    'verification log',
    open,
    (signal) => api<VerifyLog>('GET', `${jobPath(open!)}/log`, undefined, signal),
    apiErr,
    { againMs: ({ job }) => (isOpenJob(job) ? OPEN_AGAIN_MS : null) },
  );
  // The cursor tells three states apart: undefined is before the first answer and shows the
  // skeleton unless reading failed, null shows the rows alone, and a text adds the "Older" button.
  // The key on JobRows starts the rows afresh for each filter, so none held back from the last one
  // lingers. The key on OpenPane does the same for each job, so opened steps and the note of a
  // re-run don't carry over to another log.
  return (
    <div className="pst-section">
      <LiveHead title="Page verification" live={live} />
      {summary && (
        <VerifySummaryTiles
          summary={summary}
          isBusy={busy === 'mode'}
          onMode={(mode) => void setMode(summary.mode, mode)}
        />
      )}
      <div className="pst-board sapv-board" data-open={open ? '' : undefined}>
        <div className="pst-list">
          <div className="pst-bar">
            <Choice showsLabel label="Status" options={STATUS_LABELS} chosen={status} onChoose={setStatus} />
            {error && (
              <p className="sapv-error" role="alert">
                {error}
              </p>
            )}
          </div>
          {list.cursor === undefined && !live.error && <Skeleton h={320} r={10} />}
          {list.cursor !== undefined && (
            <JobRows key={status} jobs={list.jobs} open={open} busy={busy} onOpen={setOpen} onStop={stop} />
          )}
          {list.cursor && (
            <Button look="outline" busy={isReadingOlder} onClick={() => void loadOlder()}>
              Older
            </Button>
          )}
        </div>
        {open && (
          <OpenPane key={open} name="Log of a verification" record={record} onClose={() => setOpen(null)}>
            {(log) => <VerifyLogViewer log={log} onQueued={() => void load()} />}
          </OpenPane>
        )}
      </div>
    </div>
  );
}
