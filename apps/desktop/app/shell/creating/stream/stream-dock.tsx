// The foot of the generation stream: how far the run is, and what the person can do about it now.
import { type ReactNode, useEffect, useRef } from 'react';
import { Button } from '../../../core/kit/controls/button.tsx';
import { AiMark } from '../../../core/kit/marks/ai-mark.tsx';
import { useStore } from '../../../core/store.ts';
import { STOP_AI_EVENT, sendWindowEvent } from '../../../core/window-events.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { translateStandalone } from '../../../core/words/translate.ts';
import { GenStreamDock } from '../../../create/composer/gen-stream-dock.tsx';
import { confirmStopGeneration } from '../../../create/intake/confirm-stop.ts';
import { useGlidingNumber } from '../../../generation/stream/gliding-number.ts';
import { prettyName } from '../../../generation/stream/viewer/focus.ts';
import { tryAgain } from '../../ai-runs/after-failed-run.ts';
import { aiRunning } from '../../ai-runs/run-status.ts';
import { createFlow } from '../flow/flow-state.ts';
import { openEditor, openNow } from '../result-landing.ts';
import { streamedPages } from './streamed-pages.ts';
import { watchedRun } from './watched-run.ts';

export function StreamDock({ onClose }: { onClose(): void }): ReactNode {
  const done = useStore(createFlow, (flow) => flow.done);
  return (
    <GenStreamDock className="gen-dock" data-testid="gen-stream-dock">
      {done ? <Ended onClose={onClose} /> : <Working />}
    </GenStreamDock>
  );
}

function Working(): ReactNode {
  const { t } = useTranslation();
  const { status, progress = 0 } = useStore(aiRunning);
  const pages = useStore(streamedPages);
  const written = pages.length > 1 ? prettyName(pages.at(-1)!.path) : '';
  // It is worked out for the first page.
  const percent = useGlidingNumber(pages.length > 1 ? 0 : Math.round(progress));
  return (
    <>
      <AiMark size={20} tone="brand" state="working" />
      <p role="status">{written ? t('aiStatus.writing', { name: written }) : status}</p>
      {percent > 0 && <span className="gen-dock-percent">{percent} %</span>}
      <Button look="outline" onClick={() => void askToStop()}>
        {t('genStream.stop')}
      </Button>
      {percent > 0 && <progress max={100} value={percent} aria-label={t('aiStatus.progress')} />}
    </>
  );
}

/** It may be finished before the person has answered. */
async function askToStop(): Promise<void> {
  const over = new AbortController();
  const end = aiRunning.subscribe(() => aiRunning.get().active || over.abort());
  const kind = watchedRun.get()?.isEdit ? 'edit' : (createFlow.get().run?.kind ?? 'page');
  const isSure = await confirmStopGeneration(translateStandalone, { kind, signal: over.signal });
  end();
  if (isSure) sendWindowEvent(STOP_AI_EVENT);
}

function Ended({ onClose }: { onClose(): void }): ReactNode {
  const { t } = useTranslation();
  const { openPath = null, failed = false, failCode = null } = useStore(createFlow, (flow) => flow.done) ?? {};
  const run = useStore(watchedRun);
  const next = useRef<HTMLSpanElement>(null);
  useEffect(() => {
    // Whoever writes beside the stream goes on there.
    const { activeElement: at, body } = document;
    if (!at || at === body || at.matches('.gen-stream')) next.current?.querySelector('button')?.focus();
  }, []);
  const isStopped = failCode === 'cancelled';
  // Then there is nothing to keep but the request.
  const keepsRequest = isStopped && (run?.isEdit || createFlow.get().run?.kind !== 'page');
  const outcome = isStopped ? 'stopped' : failed ? 'failed' : run?.isEdit ? 'changed' : 'made';
  const keepsPart = failed && openPath !== null && !run?.isEdit;
  return (
    <>
      <p role="status">{t(`genStream.hint.${keepsRequest ? 'failed' : outcome}`)}</p>
      {keepsPart && <Button onClick={() => void openEditor()}>{t('genStream.keep')}</Button>}
      {isStopped && keepsPart && <Button onClick={onClose}>{t('genStream.discard')}</Button>}
      {failed && !keepsPart && <Button onClick={run?.reword}>{t('genStream.reword')}</Button>}
      <span ref={next}>
        {failed && run && (
          <Button look="primary" onClick={() => void tryAgain(run)}>
            {t(isStopped && keepsPart ? 'genStream.continue' : 'genStream.again')}
          </Button>
        )}
        {!failed && (
          <Button look="primary" onClick={() => (openPath ? void openNow() : onClose())}>
            {t('genStream.open')}
          </Button>
        )}
      </span>
    </>
  );
}
