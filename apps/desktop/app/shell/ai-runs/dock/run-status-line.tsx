// The status of the shell's AI work, with what the person can do about it: stop it, or try it again.
import { Check, CircleAlert, CircleStop, X } from 'lucide-react';
import { type ReactNode, useEffect } from 'react';
import { Button, IconButton } from '../../../core/kit/controls/button.tsx';
import { AiMark } from '../../../core/kit/marks/ai-mark.tsx';
import { useStore } from '../../../core/store.ts';
import { STOP_AI_EVENT, sendWindowEvent } from '../../../core/window-events.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { rememberedBuild } from '../../creating/flow/flow-state.ts';
import { watchAgain } from '../../creating/stream/watched-run.ts';
import { aiEditQueue } from '../element/lock-queue.ts';
import { failedAiContext } from '../failed-run.ts';
import { aiRunning, clearStatus } from '../run-status.ts';

/** An end that asks nothing of the person doesn't stay in their way. */
const QUIET_END_MS = 4000;

/**
 * One store, `aiRunning`, holds both the run under way and the way the last one ended, and
 * `active` tells them apart. An empty status means there is nothing to show.
 */
export function RunStatusLine(): ReactNode {
  const { t } = useTranslation();
  const { active, status, progress, errorKind, ended, retry, editRequest } = useStore(aiRunning);
  const waiting = useStore(aiEditQueue, (queue) => queue.length);
  const canWatch = useStore(rememberedBuild, (build) => build !== null) && active;
  // After a stop the recovery card tells the story, so this line stays away. An end of another
  // kind is still shown here, even if the card is there too.
  const isOnCard = useStore(failedAiContext, (failed) => failed !== null) && ended === 'stopped';
  // The cleanup cancels the timer as soon as a run starts, an error appears or the text changes,
  // so an old timeout can't wipe a newer status. Progress is no dependency and doesn't restart it.
  // Errors get no timer: they stay until dismissed or acted on.
  useEffect(() => {
    if (active || errorKind || !status) return;
    const timer = setTimeout(clearStatus, QUIET_END_MS);
    return () => clearTimeout(timer);
  }, [active, errorKind, status]);
  if (!status || isOnCard) return null;

  // An error comes first, whatever `ended` says; an end that is neither an error nor 'done' gets
  // the stop icon.
  const EndIcon = errorKind ? CircleAlert : ended === 'done' ? Check : CircleStop;
  // Clearing has to come first: `act` may set a new status, which clearing afterwards would wipe.
  // The callback was taken from the store at render, so it outlives the clearing.
  const andClear = (act: () => void) => () => {
    clearStatus();
    act();
  };
  return (
    <div className="ai-pill" data-tone={errorKind && 'danger'} data-toast-avoid="" data-testid="ai-status">
      {active ? <AiMark size={20} tone="brand" state="working" /> : <EndIcon size={18} aria-hidden="true" />}
      <p role={errorKind ? 'alert' : 'status'}>
        {status}
        {active && waiting > 0 && <small>{t('aiStatus.waiting', { count: waiting })}</small>}
      </p>
      {canWatch && <Button onClick={watchAgain}>{t('genStream.watch')}</Button>}
      {active && <Button onClick={() => sendWindowEvent(STOP_AI_EVENT)}>{t('aiStatus.stop')}</Button>}
      {retry && <Button onClick={andClear(retry)}>{t('common.retry')}</Button>}
      {editRequest && <Button onClick={andClear(editRequest)}>{t('aiStatus.editRequest')}</Button>}
      {errorKind && (
        <IconButton label={t('common.dismiss')} onClick={clearStatus}>
          <X size={16} aria-hidden="true" />
        </IconButton>
      )}
      {active && progress !== undefined && (
        <progress max={100} value={progress} aria-label={t('aiStatus.progress')} />
      )}
    </div>
  );
}
