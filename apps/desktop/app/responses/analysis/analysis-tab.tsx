// The tab on which the AI reads a scope's answers: what to ask, the reports so far, and the one that is chosen.
import { type ReactNode, useCallback, useEffect, useRef, useState } from 'react';
import type { AnalysisRequest, AnalysisRun } from '#shared/responses/analysis-runs.ts';
import { REQUEST_PREFIX } from '#shared/responses/analysis-runs.ts';
import { guardAiCall } from '../../core/ai/ai-gate.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { EmptyState } from '../../core/kit/figures/figures.tsx';
import { showToast } from '../../core/kit/notices/notices.ts';
import { useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { watchAnalysisRuns } from '../../generation/notifications/analysis-watch.ts';
import type { ResponsesReading } from '../screen/reading.ts';
import { AnalysisRunsRail } from './analysis-runs-rail.tsx';
import { analysisStarter } from './analysis-starter.ts';
import { AskForm } from './ask-form.tsx';
import { ReportPane } from './report-pane.tsx';
import { useRuns } from './use-runs.ts';
import './analysis.css';

const ANALYSIS_CALL = 'responses.analysis';

export function AnalysisTab({ reading }: { reading: ResponsesReading }): ReactNode {
  const { t } = useTranslation();
  const { base, scope, facts, filters, ask, host } = reading;
  const { runs, hasFailed, refresh, add } = useRuns(base);
  const [chosenId, setChosenId] = useState<string | null>(null);
  const [materialIds, setMaterialIds] = useState<readonly string[]>([]);
  const wsSlug = useStore(activeWorkspace, (workspace) => workspace?.slug);
  const report = useRef<HTMLDivElement>(null);
  const waiting = useRef<((runId: string) => void) | null>(null);
  const chosen = runs?.find(({ runId }) => runId === chosenId) ?? runs?.[0] ?? null;

  const onRan = (run: AnalysisRun | null): void => {
    refresh();
    if (run) add(run);
    if (run?.runId) {
      waiting.current?.(run.runId);
      waiting.current = null;
      setChosenId(run.runId);
      if (scope.type === 'page') watchAnalysisRuns(scope.id);
    }
    setMaterialIds([]);
  };
  const start = async (request: AnalysisRequest, includeTest = filters.includeTest): Promise<boolean> => {
    if (guardAiCall(ANALYSIS_CALL)) return false;
    try {
      const given = { body: request, credentials: 'include', silent: true, noRetry: true } as const;
      onRan(await ask('POST /analysis/runs', { includeTest }, given));
      return true;
    } catch {
      showToast(t('analysis.startFailed'), { kind: 'error' });
      return false;
    }
  };
  const latestStart = useRef(start);
  latestStart.current = start;
  useEffect(() => {
    analysisStarter.set(
      (prompt) =>
        new Promise((resolve, reject) => {
          waiting.current = resolve;
          const request = {
            mode: 'general',
            preset: null,
            prompt: REQUEST_PREFIX + prompt,
            materialIds: [],
          } as const;
          void latestStart
            .current(request, true)
            .then((isStarted) => isStarted || reject(new Error('analysis-did-not-start')));
        }),
    );
    return () => analysisStarter.set(null);
  }, []);

  const choose = useCallback((runId: string) => {
    setChosenId(runId);
    // Where the report stands below the list, it comes into view.
    const main = report.current!;
    const { bottom } = main.previousElementSibling!.getBoundingClientRect();
    if (main.getBoundingClientRect().top >= bottom) main.scrollIntoView({ block: 'start' });
  }, []);
  return (
    <div className="an-tab">
      <div className="an-side">
        <AskForm
          base={base}
          wsSlug={wsSlug}
          materialIds={materialIds}
          onMaterialIds={setMaterialIds}
          onStart={start}
        />
        {hasFailed && (
          <p className="an-trouble" role="alert">
            {t('analysis.runsFailed')}{' '}
            <Button look="outline" onClick={refresh}>
              {t('analysis.tryAgain')}
            </Button>
          </p>
        )}
        {runs && runs.length > 0 && (
          <AnalysisRunsRail runs={runs} chosenId={chosen?.runId ?? null} onChoose={choose} />
        )}
      </div>
      <div ref={report} className="an-main">
        {chosen ? (
          <ReportPane
            key={chosen.runId}
            base={base}
            listed={chosen}
            onRetry={() => void start({ ...chosen, materialIds: [] })}
            onCreatePages={
              host.onCreatePages &&
              ((grounding) => host.onCreatePages!(grounding, facts.hasQuizzes ? { kind: 'assessment' } : {}))
            }
          />
        ) : (
          runs && (
            <EmptyState art="chart" title={t('analysis.emptyTitle')}>
              {t('analysis.emptyBody')}
            </EmptyState>
          )
        )}
      </div>
    </div>
  );
}
