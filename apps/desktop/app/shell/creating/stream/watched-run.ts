// A run that the generation stream shows: from the request to whatever comes of it. Whoever closes the stream on the way is
// told of the end where they are then.
import { createStore } from '../../../core/store.ts';
import { forgetBuiltRequest } from '../../../create/composer/request-recall.ts';
import type { RunEnd } from '../../ai-runs/run-end.ts';
import { isAnotherRunning } from '../../ai-runs/run-steps.ts';
import { openFile } from '../../open-page/open-file.ts';
import { offerPage } from '../../open-page/open-when-made.ts';
import { showArrived } from '../arrived-page.ts';
import { releaseIdleChatRun } from '../chat-door.ts';
import { ensureCreateSession } from '../create-session.ts';
import { noteCreateEntry } from '../flow/create-entry.ts';
import { createFlow, rememberedBuild, type StreamRun, setFlow } from '../flow/flow-state.ts';
import { onRunEnded } from '../run-ended.ts';

export interface WatchedRun {
  isEdit: boolean;
  startedAt: number;
  /** Grows with each try. */
  tries: number;
  message: string | null;
  again(): void;
  /** Gives the request back, to be changed. */
  reword(): void;
}

export const watchedRun = createStore<WatchedRun | null>(null);

const WORDS = { done: 'done', stopped: 'cancelled', failed: 'error' } as const;

/**
 * Settles when the first try has ended. `work` hears whether it is done again; it answers null when others tell of the end,
 * and then so does this.
 */
export async function watchRun(
  run: StreamRun,
  about: Pick<WatchedRun, 'isEdit' | 'reword'>,
  work: (isAgain: boolean) => Promise<RunEnd | null>,
): Promise<RunEnd['outcome'] | null> {
  // A conversation that still asks its questions, or whose build has failed, would take this one for its own.
  releaseIdleChatRun('stream');
  noteCreateEntry();
  ensureCreateSession({ seed: 'panel' });
  const attempt = async (tries: number): Promise<RunEnd['outcome'] | null> => {
    const again = () => {
      if (!isAnotherRunning()) void attempt(tries + 1);
    };
    watchedRun.set({ ...about, startedAt: Date.now(), tries, message: null, again });
    setFlow({ run: createFlow.get().run ?? run, done: null });
    const end = await work(tries > 1);
    if (!end) return null;
    if (end.outcome === 'done') forgetBuiltRequest(run.prompt);
    watchedRun.update((now) => now && { ...now, message: end.message ?? null });
    await tellOf(end);
    return end.outcome;
  };
  return attempt(1);
}

/** Back to the stream that was closed while its run went on. */
export function watchAgain(): void {
  const build = rememberedBuild.get();
  rememberedBuild.set(null);
  noteCreateEntry();
  if (build) setFlow({ run: build.run });
}

async function tellOf({ outcome, openPath }: RunEnd): Promise<void> {
  const isShown = createFlow.get().run !== null;
  if (!isShown) rememberedBuild.set(null);
  await onRunEnded(isShown ? openPath : null, WORDS[outcome], null, outcome === 'stopped');
  if (isShown || outcome !== 'done' || !openPath || openFile.get()?.filePath === openPath) return;
  if (!(await showArrived(openPath))) offerPage(openPath);
}
