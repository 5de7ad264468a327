// The three ways on from a build that failed or was stopped: once more, away with it, or leave it as it is.
import { CANCEL_AI_RETRY_EVENT, sendWindowEvent } from '../../core/window-events.ts';
import { createFlow } from '../creating/flow/flow-state.ts';
import { type WatchedRun, watchedRun } from '../creating/stream/watched-run.ts';
import { failedAiContext, takeFailedRun } from './failed-run.ts';
import { aiRunning } from './run-status.ts';

export async function rerunFailedRun(): Promise<void> {
  const shown = shownRun();
  if (shown) return shown.again();
  const failed = aiRunning.get().active ? null : takeFailedRun('rerun');
  if (!failed) return;
  const { folderPath, aiPrompt, originalPrompt, stopped, attemptCount, materialIds } = failed;
  const [{ aiCreateInFolder }, { designTold }] = await Promise.all([
    import('./create-in-folder.ts'),
    import('../creating/designs/design-gallery.ts'),
  ]);
  await aiCreateInFolder(folderPath, aiPrompt, originalPrompt, {
    resume: stopped,
    attempt: attemptCount + 1,
    materialIds,
    kit: designTold(folderPath),
  });
}

export async function discardFailedRun(): Promise<void> {
  const failed = takeFailedRun('discarded');
  if (!failed) return;
  sendWindowEvent(CANCEL_AI_RETRY_EVENT);
  const { discardStoppedBuild } = await import('./build-place.ts');
  await discardStoppedBuild(failed.folderPath);
}

export function dismissFailedRun(): void {
  if (takeFailedRun('dismissed')) sendWindowEvent(CANCEL_AI_RETRY_EVENT);
}

/** The same run, where a conversation still shows it: what comes of another try belongs there. */
function shownRun(): WatchedRun | null {
  const { run, done } = createFlow.get();
  const failed = failedAiContext.get();
  if (!failed || !done?.failed) return null;
  // A film may have failed in that folder since, or a change of its pages.
  const isSame = run?.folder === failed.folderPath && run.prompt === failed.originalPrompt;
  return isSame ? watchedRun.get() : null;
}
