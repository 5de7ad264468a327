// The analyses of a scope, the newest first.

import type { ReactNode } from 'react';
import type { AnalysisRun } from '#shared/responses/analysis-runs.ts';
import { StatusPill as Pill } from '../../core/kit/figures/status-pill.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import type { Translate } from '../../core/words/translate.ts';
import { Spinner } from './glyphs.tsx';
import { presetLabelKey } from './presets.ts';
import { relTime, runShortName } from './run-name.ts';

export interface AnalysisRunsRailProps {
  runs: readonly AnalysisRun[];
  chosenId: string | null;
  onChoose(runId: string): void;
}

export function AnalysisRunsRail({ runs, chosenId, onChoose }: AnalysisRunsRailProps): ReactNode {
  const { t } = useTranslation();
  return (
    <ul className="an-runs" aria-label={t('analysis.runs')}>
      {runs.map((run) => (
        <li key={run.runId}>
          <button
            type="button"
            data-testid="analysis-run"
            aria-current={run.runId === chosenId || undefined}
            onClick={() => onChoose(run.runId)}
          >
            <span className="an-run-name" dir="auto">
              {nameOfRun(run, t)}
            </span>
            <StatusPill status={run.status} t={t} />
            <time dateTime={run.createdAt}>{relTime(run.createdAt, t)}</time>
          </button>
        </li>
      ))}
    </ul>
  );
}

export function nameOfRun({ mode, prompt, preset }: AnalysisRun, t: Translate): string {
  const label = presetLabelKey(preset);
  return runShortName(mode, prompt ?? '', t, label && t(label));
}

const STATUS_TEXTS = {
  done: 'publish.runDone',
  running: 'publish.runRunning',
  queued: 'publish.runQueued',
  failed: 'publish.runFailed',
};

const STATUS_TONES = { done: 'good', running: 'warn', queued: undefined, failed: 'danger' } as const;

export function StatusPill({ status, t }: { status: AnalysisRun['status']; t: Translate }): ReactNode {
  if (!Object.hasOwn(STATUS_TEXTS, status)) return null;
  return (
    <Pill tone={STATUS_TONES[status]}>
      {status === 'running' && <Spinner size={11} />}
      {t(STATUS_TEXTS[status])}
    </Pill>
  );
}
