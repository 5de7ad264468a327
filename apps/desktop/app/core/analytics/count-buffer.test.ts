/*
 * Checks the buffer that adds up rows by key and sends them in batches, using fake timers and a
 * send function under the test's control. Every batch handed to send is recorded, so the tests can
 * compare what left with what pending still holds. They follow rows from add through a timer, a
 * full batch or flush, and on to success, retry or loss.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { type CountBufferDeps, createCountBuffer } from './count-buffer.ts';

interface Row {
  key: string;
  n: number;
}

const row = (key: string, n = 1): Row => ({ key, n });

function buffer(deps: Partial<CountBufferDeps>) {
  const sent: Row[][] = [];
  const send = deps.send ?? (async () => true);
  const counts = createCountBuffer<Row>(
    { tag: 'test', keyOf: ({ key }) => key, maxRows: 3 },
    {
      canSend: () => true,
      setTimer: (run, ms) => setTimeout(run, ms),
      clearTimer: (timer) => clearTimeout(timer as NodeJS.Timeout),
      ...deps,
      // This comes after the spread of deps, or a send given by the test would replace the
      // recording.
      send: (body, keepalive) => {
        sent.push((JSON.parse(body) as { counts: Row[] }).counts);
        return send(body, keepalive);
      },
    },
  );
  return { ...counts, sent };
}

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it('adds up what is counted and sends it after a while, or at once when there is enough', async () => {
  const { add, sent } = buffer({});
  add([row('a'), row('b', 2)]);
  add([row('a', 4)]);
  expect(sent).toEqual([]);
  await vi.advanceTimersByTimeAsync(60_000);
  // Four keys exceed maxRows, so three leave at once and d waits for the timer.
  add([row('a'), row('b'), row('c'), row('d')]);
  expect(sent).toEqual([
    [row('a', 5), row('b', 2)],
    [row('a'), row('b'), row('c')],
  ]);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(sent[2]).toEqual([row('d')]);
});

it('brings a lost batch together with what was counted meanwhile, and gives up in the end', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  let answer = (_isDone: boolean) => {};
  const { add, flush, pending, sent } = buffer({ send: () => new Promise((resolve) => (answer = resolve)) });
  add([row('a')]);
  void flush();
  add([row('a'), row('b')]);
  // A flush during an unanswered request starts no second one.
  await flush();
  expect(sent.length).toBe(1);
  answer(false);
  await vi.advanceTimersByTimeAsync(0);
  // The lost a and the one counted meanwhile add up to 2.
  expect(pending()).toEqual([row('a', 2), row('b')]);
  // These three failures follow the first one; after four sends in all, both rows are dropped.
  for (let tries = 0; tries < 3; tries++) {
    await vi.advanceTimersByTimeAsync(30_000);
    answer(false);
  }
  await vi.advanceTimersByTimeAsync(300_000);
  expect(sent.length).toBe(4);
  expect(pending()).toEqual([]);
  expect(warn).toHaveBeenCalledWith('[test]', '[test] dropped after retries', { rows: 2 });
});

// Rows that may not be sent aren't kept for later either: nothing is pending after the flush.
it('drops what may not be sent', async () => {
  const { add, flush, pending, sent } = buffer({ canSend: () => false });
  add([row('a')]);
  await flush(true);
  expect([sent, pending()]).toEqual([[], []]);
});
