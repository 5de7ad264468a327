// One analysis: its report, and what can be done with it.
import { type ReactNode, useState } from 'react';
import type { AnalysisRun } from '#shared/responses/analysis-runs.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { runWithProcessing } from '../../core/kit/dialogs/processing.tsx';
import { showToast } from '../../core/kit/notices/notices.ts';
import { Skeleton } from '../../core/kit/skeletons/skeleton.tsx';
import { createLogger } from '../../core/log/logger.ts';
import { errText } from '../../core/service/network-error.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import type { ResponsesHost } from '../screen/reading.ts';
import { AnalysisFrame } from './analysis-frame.tsx';
import { nameOfRun } from './analysis-runs-rail.tsx';
import { DownloadIcon } from './glyphs.tsx';
import { analysisGroundingSection } from './grounding.ts';
import { downloadReport, type ReportFormat } from './runs.ts';
import { isAtWork, useRun } from './use-runs.ts';

/**
 * `listed` is enough for the name and for asking again; the report itself is read separately by
 * `useRun`, with `base` and the id of `listed`.
 */
export interface ReportPaneProps {
  base: string;
  /** As the list has it. */
  listed: AnalysisRun;
  /** Asks for the same once more. */
  onRetry(): void;
  /**
   * Where the host can't create pages this is left out, and the button for it isn't shown.
   */
  onCreatePages?: ResponsesHost['onCreatePages'];
}

const log = createLogger('analysis');

export function ReportPane({ base, listed, onRetry, onCreatePages }: ReportPaneProps): ReactNode {
  const { t } = useTranslation();
  // `run` is null until the first answer for this very run, also right after another one was
  // picked, so an old report doesn't stand under a new name. A failed read while a run is already
  // here leaves that run on the screen.
  const { run, hasFailed } = useRun(base, listed);
  const [isLeaving, setLeaving] = useState(false);
  const name = nameOfRun(listed, t);
  // Handles its own failures, which is why the buttons can call it without waiting for it.
  const download = async (format: ReportFormat): Promise<void> => {
    const words = { title: t('export.progress.title'), message: t('publish.downloadingResults') };
    try {
      await runWithProcessing(() => downloadReport(base, listed, t, format), { t, ...words });
    } catch (error) {
      // The log gets at most 120 characters of the reason; the person gets a general message
      // instead.
      log.warn('[analysis] download failed', errText(error, 'no reason given').slice(0, 120));
      showToast(t('analysis.downloadFailed'), { kind: 'error' });
    }
  };
  const createPages = async (grounding: string): Promise<void> => {
    // Keeps the button busy until the host has taken the grounding over.
    setLeaving(true);
    await onCreatePages?.(grounding);
    setLeaving(false);
  };
  // An empty string hides the button for new pages: for a run that isn't done, and for one that is
  // done but has nothing left once its findings are taken out.
  const grounding = run?.status === 'done' ? analysisGroundingSection(run) : '';
  // Doesn't ask for the status, so the part of a report that is already written shows below the
  // working notice, and stays when the run fails later. An empty `files` counts as none, and
  // `markdown` decides.
  const hasReport = Boolean(run?.files?.length || run?.markdown);
  return (
    <section className="an-report" aria-label={t('analysis.reportOf', { name })}>
      <header>
        <h2 dir="auto">{name}</h2>
        {run?.status === 'done' && (
          <>
            <Button testId="analysis-pdf" onClick={() => void download('pdf')}>
              <DownloadIcon />
              {t('analysis.downloadPdf')}
            </Button>
            <Button testId="analysis-docx" onClick={() => void download('docx')}>
              <DownloadIcon />
              {t('analysis.downloadDocx')}
            </Button>
          </>
        )}
        {grounding && onCreatePages && (
          <Button look="outline" busy={isLeaving} onClick={() => void createPages(grounding)}>
            {t('analysis.makePages')}
          </Button>
        )}
      </header>
      {hasFailed && !run && <p role="alert">{t('analysis.reportFailed')}</p>}
      {!run && !hasFailed && <Skeleton h={320} r={10} />}
      {run && isAtWork(run) && (
        <p className="an-working" role="status">
          <span className="ds-spinner" aria-hidden="true" />
          <span>
            {t('analysis.working')}
            <small>{t('analysis.workingHint')}</small>
          </span>
        </p>
      )}
      {run?.status === 'failed' && (
        <p className="an-trouble" role="alert">
          {t('analysis.failed')}{' '}
          <Button look="outline" onClick={onRetry}>
            {t('analysis.tryAgain')}
          </Button>
        </p>
      )}
      {run && hasReport && <AnalysisFrame markdown={run.markdown} files={run.files} />}
    </section>
  );
}
