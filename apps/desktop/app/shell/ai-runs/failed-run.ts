// A build that failed or was stopped, as long as the person hasn't decided what becomes of it.
import { loadAhead } from '../../core/boot/deploy-resilience.ts';
import type { FrictionHandle } from '../../core/engagement/friction.ts';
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

/** Tells the measures how the failure ended. They are loaded with the first one: the drive knows this file, too. */
let tellEnd: ((resolution: string) => void) | null = null;

/** `runId` is still being asked for. */
export function noteFailedRun(failed: FailedAiContext, runId?: Promise<string | undefined>): void {
  // Signing out stops a run, too.
  if (!session.get().user) return;
  failedAiContext.set(failed);
  void runId?.then((id) =>
    failedAiContext.update((now) => (id && now?.when === failed.when ? { ...now, runId: id } : now)),
  );
  const point = { kind: 'ai_failure', code: failed.stopped ? 'stopped' : failed.errorKind, hadAction: true };
  let friction: FrictionHandle | undefined;
  const opened = loadAhead(async () => {
    friction = (await import('../../core/engagement/friction.ts')).openFriction(point);
  });
  tellEnd = (resolution) => void opened.then(() => friction?.resolve(resolution));
}

/** The run is dealt with, in the way that `resolution` names. */
export function takeFailedRun(resolution: string): FailedAiContext | null {
  const failed = failedAiContext.get();
  tellEnd?.(resolution);
  tellEnd = null;
  failedAiContext.set(null);
  return failed;
}

/** What the run has left stays as it is. */
export function dismissFailedRun(): void {
  if (takeFailedRun('dismissed')) sendWindowEvent(CANCEL_AI_RETRY_EVENT);
}
