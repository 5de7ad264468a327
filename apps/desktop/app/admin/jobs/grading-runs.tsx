// The runs of a day in which answers were graded.
import type { ReactNode } from 'react';
import type { GradingRun } from '#shared/service/admin/jobs.ts';
import { EmptyNote } from '../../core/kit/figures/empty-note.tsx';
import { TableScroll } from '../../core/kit/table/table-scroll.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import { fmtNum } from '../kit/numbers.ts';
import { Panel, Pill } from '../kit/pieces.tsx';
import type { Tone } from '../kit/tones.ts';
import { fmtTime } from '../machines/machine-words.ts';
import { agreementText, fmtGradingTime, hadShortPanel, jobsText, panelSizesText } from './grading-words.ts';
import './jobs.css';

/**
 * Draws the table of grading runs, one row for each, along with the heads and the status pill that
 * the table of jobs uses as well. The runs are shown in the order given; nothing is sorted or
 * fetched here. Numbers and words are formatted by the helpers for grading words, while the rows
 * decide what is marked as a warning. Heads and cells are written apart, so a column that is added
 * or moved has to be changed in both.
 */
const LEFT = ['Run', 'Status', 'Started'];
const COUNTED = ['Duration', 'Answers', 'Verdicts'];

/**
 * The heads come in five groups because being numeric is set for a whole group. Together they name
 * 11 columns, which must match the 11 cells of `RunRow` in order.
 */
export function GradingRuns({
  runs,
  configuredSize,
}: {
  runs: readonly GradingRun[];
  /**
   * The number of seats a whole panel has now. It is one value for all the runs, and each row
   * measures its own panels against it.
   */
  configuredSize: number;
}): ReactNode {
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

/**
 * `finishedAt` decides whether there is a duration: until it is set, the cell says that the run is
 * open, whatever `durationSeconds` holds. The quiz is only in the title of the row. The warnings
 * use `|| undefined` because React would write a plain false as `data-warns="false"`, and a style
 * that looks for the attribute would still match.
 */
export function RunRow({ run, configuredSize }: { run: GradingRun; configuredSize: number }): ReactNode {
  const { t } = useTranslation();
  // With 3 seats configured, sizes of 2 and 3 mark the cell because of the 2. Sizes of 0 and 3 do
  // not, as a panel of 0 is not counted as short.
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

/**
 * Returns bare cells without a row, so several calls can stand side by side in one `tr`. The name
 * is the key, so names within one call must differ. The empty string sets the attribute without a
 * value, and undefined leaves it out.
 */
export function Heads({ names, isNumeric }: { names: readonly string[]; isNumeric?: boolean }): ReactNode {
  return names.map((name) => (
    <th key={name} scope="col" data-numeric={isNumeric ? '' : undefined}>
      {name}
    </th>
  ));
}

/**
 * A status that is missing here, such as a job's "QUEUED", gets a pill without a tone.
 */
const TONES: Readonly<Record<string, Tone>> = {
  COMPLETED: 'good',
  RUNNING: 'info',
  FAILED: 'bad',
  PARTIAL: 'warn',
  EMPTY: 'muted',
};

/**
 * Serves runs and jobs alike and shows the status as it came, untranslated.
 */
export function GradingStatus({ status }: { status: string }): ReactNode {
  return (
    <span className="saj-status" data-status={status}>
      <Pill tone={TONES[status]}>{status}</Pill>
    </span>
  );
}
