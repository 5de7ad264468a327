// Answers that a panel of AIs grades, as it happens. Staff can stop the grading of one.
import { type ReactNode, useRef, useState } from 'react';
import type { GradingJob, GradingRun, GradingStop, GradingWork } from '#shared/service/admin/jobs.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { EmptyNote } from '../../core/kit/figures/empty-note.tsx';
import { showConfirmOverlay, showToast } from '../../core/kit/notices/notices.ts';
import { Skeleton } from '../../core/kit/skeletons/skeleton.tsx';
import { TableScroll } from '../../core/kit/table/table-scroll.tsx';
import { createLogger } from '../../core/log/logger.ts';
import { useKeyboardStays } from '../../core/staff/keyboard-stays.ts';
import '../../core/staff/staff.css';
import { useSteadyRows } from '../../core/staff/steady-rows.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { LiveHead } from '../kit/live-head.tsx';
import { fmtNum } from '../kit/numbers.ts';
import { Panel, Pill, StatTile } from '../kit/pieces.tsx';
import type { Tone } from '../kit/tones.ts';
import { VendorPill } from '../kit/vendor-pill.tsx';
import { fmtTime } from '../machines/machine-words.ts';
import { adminFetch } from '../requests/admin-fetch.ts';
import { usePolledFetch } from '../requests/polled-fetch.ts';
import {
  agreementText,
  fmtGradingTime,
  hadShortPanel,
  jobsText,
  panelSizesText,
  stopWords,
} from './grading-words.ts';
import './jobs.css';

const log = createLogger('SysAdminGrading');
const GRADING = '/api/v1/sys-admin/grading';
const REFRESH_MS = 5000;

export function SysAdminGrading(): ReactNode {
  const live = usePolledFetch<GradingWork>(GRADING, REFRESH_MS);
  const { stopping, stopJob } = useStopJob(live.refresh);
  const { data, loading } = live;
  return (
    <div className="pst-section">
      <LiveHead title="Grading" live={live} />
      {!data && loading && <Skeleton h={320} r={10} />}
      {data && (
        <>
          <Summary runs={data.runs} />
          <Jobs jobs={data.jobs} stopping={stopping} onStop={(job) => void stopJob(job)} />
          <Runs runs={data.runs} configuredSize={data.panel.configuredSize} />
        </>
      )}
    </div>
  );
}

function Summary({ runs }: { runs: readonly GradingRun[] }): ReactNode {
  const sum = (countOf: (run: GradingRun) => number) => runs.reduce((all, run) => all + countOf(run), 0);
  const needReview = sum((run) => run.needReview);
  return (
    <div className="saj-tiles">
      <StatTile label="At work" value={sum(({ finishedAt }) => Number(!finishedAt))} sub="runs" />
      <StatTile label="Answers" value={fmtNum(sum(({ answers }) => answers))} sub="in 24 hours" />
      <StatTile label="Verdicts" value={fmtNum(sum((run) => run.panelVerdicts))} sub="by whole panels" />
      <StatTile
        label="Need review"
        value={fmtNum(needReview)}
        sub="by a teacher"
        tone={needReview > 0 ? 'warn' : undefined}
      />
    </div>
  );
}

const LEFT = ['Run', 'Status', 'Started'];
const COUNTED = ['Duration', 'Answers', 'Verdicts'];

function Runs({ runs, configuredSize }: { runs: readonly GradingRun[]; configuredSize: number }): ReactNode {
  if (runs.length === 0) return <EmptyNote title="Nothing was graded in the last 24 hours." />;
  return (
    <Panel title="Runs" subtitle={`A whole panel has ${configuredSize} seats`} pad={false}>
      <TableScroll>
        <table className="ds-table saj-table" aria-label="Runs">
          <thead>
            <tr>
              <Heads names={LEFT} />
              <Heads names={COUNTED} isNumeric />
              <Heads names={['Panel sizes']} />
              <Heads names={['Agreement', 'Need review']} isNumeric />
              <Heads names={['Vendors', 'Jobs']} />
            </tr>
          </thead>
          <tbody>
            {runs.map((run) => (
              <RunRow key={run.gradingRunId} run={run} configuredSize={configuredSize} />
            ))}
          </tbody>
        </table>
      </TableScroll>
    </Panel>
  );
}

export function RunRow({ run, configuredSize }: { run: GradingRun; configuredSize: number }): ReactNode {
  const { t } = useTranslation();
  const isShort = hadShortPanel(run.panelSizes, configuredSize);
  return (
    <tr title={run.quiz}>
      <td className="saj-id">{run.gradingRunId}</td>
      <td>
        <GradingStatus status={run.status} />
      </td>
      <td>{fmtTime(run.startedAt)}</td>
      <td data-numeric="">
        {run.finishedAt ? fmtGradingTime(run.durationSeconds) : t('sysadmin.grading.runOpen')}
      </td>
      <td data-numeric="">{fmtNum(run.answers)}</td>
      <td data-numeric="">{fmtNum(run.panelVerdicts)}</td>
      <td className="saj-sizes" data-warns={isShort || undefined}>
        {panelSizesText(run.panelSizes)}
      </td>
      <td data-numeric="">{agreementText(run.avgPanelAgreement)}</td>
      <td data-numeric="" data-warns={run.needReview > 0 || undefined}>
        {fmtNum(run.needReview)}
      </td>
      <td>{run.vendors.join(', ') || '—'}</td>
      <td>{jobsText(run.jobs, t)}</td>
    </tr>
  );
}

function Heads({ names, isNumeric }: { names: readonly string[]; isNumeric?: boolean }): ReactNode {
  return names.map((name) => (
    <th key={name} scope="col" data-numeric={isNumeric ? '' : undefined}>
      {name}
    </th>
  ));
}

const TONES: Readonly<Record<string, Tone>> = {
  COMPLETED: 'good',
  RUNNING: 'info',
  FAILED: 'bad',
  PARTIAL: 'warn',
  EMPTY: 'muted',
};

function GradingStatus({ status }: { status: string }): ReactNode {
  return (
    <span className="saj-status" data-status={status}>
      <Pill tone={TONES[status]}>{status}</Pill>
    </span>
  );
}

const idOf = ({ id }: GradingJob): string => id;

interface JobsProps {
  jobs: readonly GradingJob[];
  stopping: string | null;
  onStop(job: GradingJob): void;
}

function Jobs({ jobs, stopping, onStop }: JobsProps): ReactNode {
  const { rows, isThere, whileWithin } = useSteadyRows(jobs, idOf);
  const place = useRef<HTMLElement>(null);
  const keyboardStays = useKeyboardStays(place);
  if (rows.length === 0) return <EmptyNote title="Nothing is being graded." />;
  return (
    <section
      ref={place}
      className="saj-jobs"
      aria-label="What is being graded"
      tabIndex={-1}
      {...keyboardStays}
      {...whileWithin}
    >
      <Panel title="Jobs" subtitle="One for each seat of an answer’s panel" pad={false}>
        <TableScroll>
          <table className="ds-table saj-table" aria-label="Jobs">
            <thead>
              <tr>
                <Heads names={['Answer', 'Seat', 'Status', 'Started']} />
                <th>
                  <span className="ds-hidden-text">Stop it</span>
                </th>
              </tr>
            </thead>
            <tbody>
              {rows.map((job) => (
                <tr key={job.id} inert={!isThere(job)}>
                  <td title={job.id}>
                    {job.quiz}, answer {job.answer}
                  </td>
                  <td>
                    {job.seat} <VendorPill vendor={job.vendor} />
                  </td>
                  <td>
                    <GradingStatus status={job.status} />
                  </td>
                  <td>{fmtTime(job.startedAt)}</td>
                  <td className="saj-stop">
                    {(['QUEUED', 'RUNNING'].includes(job.status) || stopping === job.id) && (
                      <Button
                        busy={stopping === job.id}
                        aria-label={`Stop answer ${job.answer}, seat ${job.seat}`}
                        onClick={() => onStop(job)}
                      >
                        Stop
                      </Button>
                    )}
                  </td>
                </tr>
              ))}
            </tbody>
          </table>
        </TableScroll>
      </Panel>
    </section>
  );
}

function useStopJob(refresh: () => void) {
  const { t } = useTranslation();
  const [stopping, setStopping] = useState<string | null>(null);

  async function send(id: string): Promise<GradingStop> {
    const answer = await adminFetch(`${GRADING}/jobs/${encodeURIComponent(id)}/cancel`, { method: 'POST' });
    if (!answer.ok) throw new Error(`HTTP ${answer.status}`);
    return (await answer.json()) as GradingStop;
  }

  async function stopJob({ id }: GradingJob): Promise<void> {
    const isSure = await showConfirmOverlay(t('sysadmin.grading.stopBody'), {
      title: t('sysadmin.grading.stopTitle'),
      confirmLabel: t('sysadmin.grading.stopConfirm'),
      danger: true,
    });
    if (!isSure) return;
    setStopping(id);
    try {
      const { words, kind } = stopWords(await send(id), t);
      showToast(words, { kind });
    } catch (error) {
      log.error('stop grading job failed', error);
      showToast(t('sysadmin.grading.stopFailed'), { kind: 'error' });
    }
    setStopping(null);
    refresh();
  }
  return { stopping, stopJob };
}
