/*
 * Runs limitHeldMemory on fake timers, with a plain event emitter in the thread's place. While
 * held is null the statistics reject, as for a worker that hasn't begun, and the watch has to go
 * on; 2 ** 30 bytes are 1024 MB, above the 100 allowed.
 */
import { EventEmitter } from 'node:events';
import type { HeapInfo } from 'node:v8';
import { expect, test, vi } from 'vitest';
import { limitHeldMemory } from './held-memory.ts';

test('a thread that begins late is looked at all the same, until it ends', async () => {
  vi.useFakeTimers();
  let held: number | null = null;
  const getHeapStatistics = vi.fn(async () => {
    if (held === null) throw new Error('The worker is not running');
    return { external_memory: held } as HeapInfo;
  });
  const thread = Object.assign(new EventEmitter(), { getHeapStatistics });
  const refuse = vi.fn();
  // The types of a thread's events are its own.
  const limit = () => limitHeldMemory(thread as unknown as Parameters<typeof limitHeldMemory>[0], 100, refuse);
  limit();
  await vi.advanceTimersByTimeAsync(1000);
  held = 2 ** 30;
  await vi.advanceTimersByTimeAsync(1000);
  expect(refuse).toHaveBeenCalledOnce();

  limit();
  // Refusing ended the first watch's looks but left its exit listener, so this one event has to
  // clear both.
  thread.emit('exit', 0);
  getHeapStatistics.mockClear();
  await vi.advanceTimersByTimeAsync(1000);
  expect(getHeapStatistics).not.toHaveBeenCalled();
  expect(thread.listenerCount('exit')).toBe(0);
  vi.useRealTimers();
});
