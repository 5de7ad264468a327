// A build that failed or was stopped, as long as the person hasn't decided what becomes of it.
import { type FrictionHandle, openFriction } from '../../core/engagement/friction.ts';
import { session } from '../../core/session/session.ts';
import { createStore } from '../../core/store.ts';
import { CANCEL_AI_RETRY_EVENT, sendWindowEvent } from '../../core/window-events.ts';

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
  /** As the service knows it; a moment after its end. */
  runId?: string;
  materialIds?: string[];
}

export const failedAiContext = createStore<FailedAiContext | null>(null);

let friction: FrictionHandle | null = null;

/** `runId` is still being asked for. */
export function noteFailedRun(failed: FailedAiContext, runId?: Promise<string | undefined>): void {
  // Signing out stops a run, too.
  if (!session.get().user) return;
  failedAiContext.set(failed);
  void runId?.then((id) =>
    failedAiContext.update((now) => (id && now?.when === failed.when ? { ...now, runId: id } : now)),
  );
  friction = openFriction({
    kind: 'ai_failure',
    code: failed.stopped ? 'stopped' : failed.errorKind,
    hadAction: true,
  });
}

/** The run is dealt with, in the way that `resolution` names. */
export function takeFailedRun(resolution: string): FailedAiContext | null {
  const failed = failedAiContext.get();
  friction?.resolve(resolution);
  friction = null;
  failedAiContext.set(null);
  return failed;
}

/** What the run has left stays as it is. */
export function dismissFailedRun(): void {
  if (takeFailedRun('dismissed')) sendWindowEvent(CANCEL_AI_RETRY_EVENT);
}
