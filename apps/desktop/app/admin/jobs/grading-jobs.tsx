// The jobs of the answers that are being graded, one for each seat of a panel. Staff can stop them.
import { type ReactNode, useRef, useState } from 'react';
import type { GradingJob, GradingStop } from '#shared/service/admin/jobs.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { useFocusStays } from '../../core/kit/dialogs/focus-stays.ts';
import { EmptyNote } from '../../core/kit/figures/empty-note.tsx';
import { showConfirmOverlay, showToast } from '../../core/kit/notices/notices.ts';
import { TableScroll } from '../../core/kit/table/table-scroll.tsx';
import { createLogger } from '../../core/log/logger.ts';
import { useSteadyRows } from '../../core/staff/steady-rows.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { Panel } from '../kit/pieces.tsx';
import { VendorPill } from '../kit/vendor-pill.tsx';
import { fmtTime } from '../machines/machine-words.ts';
import { adminFetch } from '../requests/admin-fetch.ts';
import { GradingStatus, Heads } from './grading-runs.tsx';
import { stopWords } from './grading-words.ts';
import './jobs.css';

/**
 * Lists the grading jobs and lets staff stop one that is queued or running. Jobs come from the
 * parent, pass through `useSteadyRows` and are drawn as rows, and a press on a row's button goes
 * to `useStopJob`. That hook asks for confirmation, sends the request, tells what came of it and
 * then has the parent read the jobs again. Which job is being stopped is the only state kept here,
 * so the rows change through `refresh` and not by the press itself.
 */
const log = createLogger('SysAdminGrading');

/**
 * Defined once outside the component, so the hook gets the same function at each render.
 */
const idOf = ({ id }: GradingJob): string => id;

export interface GradingJobsProps {
  jobs: readonly GradingJob[];
  /** Reads them anew. */
  refresh(): void;
}

/**
 * The button is there for a queued or running job, and also for the one being stopped, so that it
 * does not disappear mid-request when a poll brings a new status. Its label names answer and seat,
 * because several rows may show the same answer and "Stop" alone would not tell them apart.
 */
export function GradingJobs({ jobs, refresh }: GradingJobsProps): ReactNode {
  const { stopping, stopJob } = useStopJob(refresh);
  // A row that `isThere` denies is drawn inert: it can still be read, but its button takes neither
  // clicks nor focus. The handlers in `whileWithin` must stay on the section that surrounds the
  // rows.
  const { rows, isThere, whileWithin } = useSteadyRows(jobs, idOf);
  // Points at the section, which is rendered with or without rows, so the element outlives the
  // table. Its `tabIndex` of -1 lets code focus it without making it a stop for the Tab key.
  const place = useRef<HTMLElement>(null);
  useFocusStays(place);
  return (
    <section ref={place} className="saj-jobs" aria-label="What is being graded" tabIndex={-1} {...whileWithin}>
      {rows.length === 0 ? (
        <EmptyNote title="Nothing is being graded." />
      ) : (
        <Panel title="Jobs" subtitle="One for each seat of an answer’s panel" pad={false}>
          <TableScroll>
            <table className="ds-table saj-table" aria-label="Jobs">
              <thead>
                <tr>
                  <Heads names={['Answer']} />
                  <th>
                    <span className="ds-hidden-text">Stop it</span>
                  </th>
                  <Heads names={['Status', 'Seat', 'Started']} />
                </tr>
              </thead>
              <tbody>
                {rows.map((job) => (
                  <tr key={job.id} inert={!isThere(job)}>
                    <td title={job.id}>
                      {job.quiz}, answer {job.answer}
                    </td>
                    {/* Beside its answer: a narrow screen shows both. */}
                    <td className="saj-stop">
                      {(['QUEUED', 'RUNNING'].includes(job.status) || stopping === job.id) && (
                        <Button
                          busy={stopping === job.id}
                          aria-label={`Stop answer ${job.answer}, seat ${job.seat}`}
                          onClick={() => void stopJob(job)}
                        >
                          Stop
                        </Button>
                      )}
                    </td>
                    <td>
                      <GradingStatus status={job.status} />
                    </td>
                    <td>
                      {job.seat} <VendorPill vendor={job.vendor} />
                    </td>
                    <td>{fmtTime(job.startedAt)}</td>
                  </tr>
                ))}
              </tbody>
            </table>
          </TableScroll>
        </Panel>
      )}
    </section>
  );
}

/**
 * Returns the id being stopped along with the function that stops a job. The caller compares that
 * id with each row to decide which button is busy.
 */
function useStopJob(refresh: () => void) {
  const { t } = useTranslation();
  // Holds one id, the one confirmed last, or null when nothing is being stopped.
  const [stopping, setStopping] = useState<string | null>(null);

  async function send(id: string): Promise<GradingStop> {
    const answer = await adminFetch(`/api/v1/sys-admin/grading/jobs/${encodeURIComponent(id)}/cancel`, {
      method: 'POST',
    });
    // Thrown so that a refused request takes the same way out as a broken connection, through the
    // catch in `stopJob`. The status ends up in the log, not in the toast.
    if (!answer.ok) throw new Error(`HTTP ${answer.status}`);
    return (await answer.json()) as GradingStop;
  }

  // Takes only the id from the job, so what happens after the dialog does not depend on the status
  // the row had when it was pressed.
  async function stopJob({ id }: GradingJob): Promise<void> {
    const isSure = await showConfirmOverlay(t('sysadmin.grading.stopBody'), {
      title: t('sysadmin.grading.stopTitle'),
      confirmLabel: t('sysadmin.grading.stopConfirm'),
      danger: true,
    });
    if (!isSure) return;
    // Set only after the confirmation, so an open dialog shows no busy button.
    setStopping(id);
    try {
      // An answer with an ok status may still say that the job was gone or already over, so
      // `stopWords` picks the kind of toast along with its words.
      const { words, kind } = stopWords(await send(id), t);
      showToast(words, { kind });
    } catch (error) {
      log.error('stop grading job failed', error);
      showToast(t('sysadmin.grading.stopFailed'), { kind: 'error' });
    }
    // Another one may be stopped meanwhile.
    setStopping((now) => (now === id ? null : now));
    // Runs after a failure too, since the list may be out of date in either case. It is not
    // awaited, so the busy mark is gone before the new jobs arrive.
    refresh();
  }
  return { stopping, stopJob };
}
