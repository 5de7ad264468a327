// Two ways on from a build that failed or was stopped: once more, or away with it. (`dismissFailedRun` leaves it as it is.)
import type { GenRun } from '#shared/service/generation.ts';
import { CANCEL_AI_RETRY_EVENT, sendWindowEvent } from '../../core/window-events.ts';
import { createFlow } from '../creating/flow/flow-state.ts';
import { type WatchedRun, watchedRun } from '../creating/stream/watched-run.ts';
import { failedAiContext, takeFailedRun } from './failed-run.ts';
import { aiRunning } from './run-status.ts';

export async function rerunFailedRun(): Promise<void> {
  const shown = shownRun();
  if (shown) return tryAgain(shown);
  const failed = aiRunning.get().active ? null : takeFailedRun('rerun');
  if (!failed) return;
  const later = failed.runId && (await findLater(failed.runId));
  if (later) return showLater(later);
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

let isLooking = false;

/** The same from the stream or the conversation that shows the run. */
export async function tryAgain(run: WatchedRun): Promise<void> {
  const runId = shownRun() === run ? failedAiContext.get()?.runId : undefined;
  if (!runId) return run.again();
  if (isLooking) return;
  isLooking = true;
  const later = await findLater(runId).finally(() => {
    isLooking = false;
  });
  // The person may have taken another way meanwhile.
  if (failedAiContext.get()?.runId !== runId) return;
  if (!later) return run.again();
  takeFailedRun('rerun');
  await showLater(later);
}

async function findLater(runId: string): Promise<GenRun | null> {
  const { laterTry } = await import('./later-try.ts');
  return laterTry(runId);
}

/** Another window has gone on with the build: that one is shown, and nothing is written twice. */
async function showLater(run: GenRun): Promise<void> {
  const { followRun } = await import('../creating/stream/follow-run.ts');
  await followRun(run);
}

export async function discardFailedRun(): Promise<void> {
  const failed = takeFailedRun('discarded');
  if (!failed) return;
  sendWindowEvent(CANCEL_AI_RETRY_EVENT);
  const { discardStoppedBuild } = await import('./build-place.ts');
  await discardStoppedBuild(failed.folderPath);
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
