// What a thread unpacks lies outside its heap, where `resourceLimits` doesn't count it: a small file can hold gigabytes of blanks.
import type { Worker } from 'node:worker_threads';

const LOOK_MS = 250;

/** Calls `refuse` as soon as the thread holds more than that outside its heap, unless the function that it answers is called before. */
export function limitHeldMemory(thread: Worker, mostMb: number, refuse: () => void): () => void {
  let isOver = false;
  let timer = setTimeout(look, LOOK_MS);

  async function look(): Promise<void> {
    const held = await thread.getHeapStatistics().catch(() => null);
    // Without an answer the thread has ended.
    if (isOver || !held) return;
    if (held.external_memory > mostMb * 2 ** 20) refuse();
    else timer = setTimeout(look, LOOK_MS);
  }

  return () => {
    isOver = true;
    clearTimeout(timer);
  };
}
