// Changes of a page that could take minutes. Where thousands of letters say that they stand at one place, the shared document compares
// each with all others, and answers nobody meanwhile: a thread tries such a change first.
import { once } from 'node:events';
import { Worker } from 'node:worker_threads';
import * as Y from 'yjs';
import type { TriedChange } from './tried-change-thread.ts';

/** In bytes. Shorter ones take a moment. */
const LONG = 20_000;
/**
 * A new column in a sheet of a hundred thousand rows takes a moment, too: one piece for each row. Whoever is refused that can save nothing
 * any more. What compares each piece with all others takes hundreds of times as long for its size.
 */
const MOST_WORK_MS = 500;
const MORE_WORK_MS_EACH_KB = 3;
/** A long page that many have written takes a busy service a while, too. */
const MOST_EVER_MS = 5000;
const LOOK_EVERY_MS = 50;

export function isToBeTried(change: Uint8Array): boolean {
  return change.length > LONG;
}

/** Rejects for a change that would keep everybody else waiting. `state` is the document as it is. */
export async function tryChange(
  state: Uint8Array,
  change: Uint8Array,
  most = Math.min(MOST_WORK_MS + (change.length / 1000) * MORE_WORK_MS_EACH_KB, MOST_EVER_MS),
): Promise<void> {
  const workerData: TriedChange = { state, change };
  const thread = new Worker(new URL('./tried-change-thread.ts', import.meta.url), { workerData });
  const ended = once(thread, 'exit');
  let looking: NodeJS.Timeout | undefined;
  let isTooMuch = false;
  // To take in the document is no work of the change's.
  thread.once('message', async () => {
    const before = await thread.cpuUsage().catch(() => undefined);
    looking = setInterval(async () => {
      const now = await thread.cpuUsage(before).catch(() => ({ user: 0, system: 0 }));
      if ((now.user + now.system) / 1000 < most) return;
      isTooMuch = true;
      await thread.terminate();
    }, LOOK_EVERY_MS);
  });
  try {
    await ended;
  } finally {
    clearInterval(looking);
  }
  if (isTooMuch) throw new Error('This change takes too long');
}

/** With fewer pieces than that, no order of them takes long. */
const MANY_PIECES = 5000;

/** The same for all that a page's people have ever written, which was kept. */
export async function tryHistory(history: Uint8Array): Promise<void> {
  if (history.length > MANY_PIECES && Y.decodeUpdate(history).structs.length > MANY_PIECES)
    await tryChange(Y.encodeStateAsUpdate(new Y.Doc()), history, MOST_EVER_MS);
}
