// A build that didn't come to its end: what was asked, what happened, and the ways on.
import { X } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button, IconButton } from '../../../core/kit/controls/button.tsx';
import { AiMark } from '../../../core/kit/marks/ai-mark.tsx';
import { useStore } from '../../../core/store.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { cleanIntentSummary } from '../../../generation/persistence/intent-summary.ts';
import { discardFailedRun, rerunFailedRun } from '../after-failed-run.ts';
import { dismissFailedRun, failedAiContext } from '../failed-run.ts';
import { aiRunning } from '../run-status.ts';

/**
 * The stored context decides what can be offered. `stopped` changes just the words, since resume
 * and rerun call the same function. The quotation needs `originalPrompt` while the rerun button
 * needs `aiPrompt`, so either can appear without the other. The cross is labelled as keeping and
 * merely dismisses the card, whereas the footer's first button discards the run.
 */
export function RecoveryCard(): ReactNode {
  const { t } = useTranslation();
  const failed = useStore(failedAiContext);
  // This disables the rerun button alone: while another run is active, the person can still
  // dismiss the card or discard the failed run.
  const isBusy = useStore(aiRunning, ({ active }) => active);
  // Both stores are read above this return, so the number of hooks stays the same when a failure
  // appears or goes.
  if (!failed) return null;
  const title = t(failed.stopped ? 'aiRecovery.stoppedTitle' : 'aiRecovery.failedTitle');
  return (
    <section className="ai-recovery" aria-label={title} data-toast-avoid="" data-testid="ai-recovery">
      <AiMark size={20} tone="brand" />
      <div role="status">
        <h2>{title}</h2>
        <p>{failed.errorMessage}</p>
        {failed.originalPrompt && <blockquote>{cleanIntentSummary(failed.originalPrompt)}</blockquote>}
      </div>
      <IconButton label={t('aiRecovery.keep')} onClick={dismissFailedRun}>
        <X size={16} aria-hidden="true" />
      </IconButton>
      <footer>
        <Button onClick={() => void discardFailedRun()}>{t('aiRecovery.discard')}</Button>
        {failed.aiPrompt && (
          <Button look="primary" disabled={isBusy} onClick={() => void rerunFailedRun()}>
            {t(failed.stopped ? 'aiRecovery.resume' : 'aiRecovery.rerun')}
          </Button>
        )}
      </footer>
    </section>
  );
}
