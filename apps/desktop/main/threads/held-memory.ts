// What a thread unpacks lies outside its heap, where `resourceLimits` doesn't count it: a small file can hold gigabytes of blanks.
import type { Worker } from 'node:worker_threads';

const LOOK_MS = 250;

/** Calls `refuse` as soon as the thread holds more than that outside its heap, unless the function that it answers is called before. */
export function limitHeldMemory(
  thread: Pick<Worker, 'getHeapStatistics' | 'once' | 'off'>,
  mostMb: number,
  refuse: () => void,
): () => void {
  let isOver = false;
  let timer = setTimeout(look, LOOK_MS);
  thread.once('exit', stop);
  return stop;

  async function look(): Promise<void> {
    // On a busy computer, a thread takes its time to begin, and gives no answer until then.
    const held = await thread.getHeapStatistics().catch(() => null);
    if (isOver) return;
    if (held && held.external_memory > mostMb * 2 ** 20) refuse();
    else timer = setTimeout(look, LOOK_MS);
  }

  function stop(): void {
    isOver = true;
    clearTimeout(timer);
    thread.off('exit', stop);
  }
}
