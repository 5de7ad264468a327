// A build that failed or was stopped, and the three ways on from there: once more, away with it, or leave it as it is.
import { type FrictionHandle, openFriction } from '../../core/engagement/friction.ts';
import { session } from '../../core/session/session.ts';
import { createStore } from '../../core/store.ts';
import { CANCEL_AI_RETRY_EVENT, sendWindowEvent } from '../../core/window-events.ts';
import { aiRunning } from './run-status.ts';

export interface FailedAiContext {
  /** "file": the generation of one page, as the service told of it. Absent for a build that this window began. */
  kind?: 'file';
  folderPath: string;
  filePath?: string;
  /** Empty when nobody knows any more what was asked. */
  aiPrompt: string;
  /** The person's own words. */
  originalPrompt: string;
  errorKind: string;
  errorMessage: string;
  attemptCount: number;
  when: number;
  stopped?: boolean;
  materialIds?: string[];
}

export const failedAiContext = createStore<FailedAiContext | null>(null);

let friction: FrictionHandle | null = null;

export function noteFailedRun(failed: FailedAiContext): void {
  // Signing out stops a run, too.
  if (!session.get().user) return;
  failedAiContext.set(failed);
  friction = openFriction({
    kind: 'ai_failure',
    code: failed.stopped ? 'stopped' : failed.errorKind,
    hadAction: true,
  });
}

export async function rerunFailedRun(): Promise<void> {
  const failed = aiRunning.get().active ? null : take('rerun');
  if (!failed) return;
  const { folderPath, aiPrompt, originalPrompt, stopped, attemptCount, materialIds } = failed;
  const { aiCreateInFolder } = await import('./create-in-folder.ts');
  await aiCreateInFolder(folderPath, aiPrompt, originalPrompt, {
    resume: stopped,
    attempt: attemptCount + 1,
    materialIds,
  });
}

export async function discardFailedRun(): Promise<void> {
  const failed = take('discarded');
  if (!failed) return;
  sendWindowEvent(CANCEL_AI_RETRY_EVENT);
  const { discardStoppedBuild } = await import('./build-place.ts');
  await discardStoppedBuild(failed.folderPath);
}

export function dismissFailedRun(): void {
  if (take('dismissed')) sendWindowEvent(CANCEL_AI_RETRY_EVENT);
}

function take(resolution: string): FailedAiContext | null {
  const failed = failedAiContext.get();
  friction?.resolve(resolution);
  friction = null;
  failedAiContext.set(null);
  return failed;
}
