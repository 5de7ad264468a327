/*
 * Replaces `fetch` with one that stays pending until a test settles it, so each test decides when
 * answers come and in which order. Every request is recorded in `asked` as it is made, and a test
 * answers one by its index there. What the hook shows is read from `result.current` after each
 * step.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { cleanup, renderHook } from 'vitest-browser-react';
import { usePolledFetch } from './polled-fetch.ts';

const asked: { url: string; answer(said: Response | Error): Promise<void> }[] = [];
const news = (value: unknown) => Response.json({ value });

beforeEach(() => {
  asked.length = 0;
  vi.spyOn(window, 'fetch').mockImplementation(
    (url) =>
      new Promise((resolve, reject) => {
        const answer = async (said: Response | Error) => {
          if (said instanceof Error) reject(said);
          else resolve(said);
          // Settling the promise only queues the hook's own work; these 10 ms let it read the body
          // and render before `act` ends.
          await new Promise((done) => setTimeout(done, 10));
        };
        asked.push({ url: String(url), answer });
      }),
  );
});
afterEach(() => {
  cleanup();
  vi.restoreAllMocks();
});

const nextRequest = (number: number) => expect.poll(() => asked.length).toBe(number);

test('it goes on after failures, also after a first one, and keeps the last good answer meanwhile', async () => {
  const { result, act } = await renderHook(() => usePolledFetch<{ value: number }>('/api/v1/a', 5));
  const seen = () => [result.current.data?.value, result.current.error, result.current.loading];
  expect([...seen(), result.current.ageMs]).toEqual([undefined, null, true, null]);
  // The rows build on each other: the 502 leaves the data undefined, and the failed third request
  // keeps the 1 of the second.
  const answers: [Response | Error, ReturnType<typeof seen>][] = [
    [new Response('', { status: 502 }), [undefined, 'HTTP 502', false]],
    [news(1), [1, null, false]],
    [new TypeError('Failed to fetch'), [1, 'the service can’t be reached', false]],
    [news(2), [2, null, false]],
  ];
  for (const [at, [said, shown]] of answers.entries()) {
    await nextRequest(at + 1);
    await act(() => asked[at]!.answer(said));
    expect(seen()).toEqual(shown);
  }
});

test('one request is on its way at a time, and what was wanted meanwhile is asked right after it', async () => {
  const { result, act } = await renderHook(() => usePolledFetch('/api/v1/a', 60_000));
  result.current.refresh();
  // Two wishes during one request make one further request, not two; with 60 seconds between
  // polls, the second can't come from the timer.
  result.current.refresh();
  expect(asked).toHaveLength(1);
  await act(() => asked[0]!.answer(news(1)));
  await nextRequest(2);
  await act(() => asked[1]!.answer(news(2)));
  expect(asked).toHaveLength(2);
});

test('another address begins anew, and a late answer to the last one changes nothing', async () => {
  const hook = await renderHook((url?: string) => usePolledFetch(url ?? '/api/v1/a', 5000));
  await hook.act(() => asked[0]!.answer(news('a')));
  await hook.rerender('/api/v1/b');
  expect([hook.result.current.data, hook.result.current.loading]).toEqual([undefined, true]);
  await hook.rerender('/api/v1/c');
  await hook.act(() => asked[2]!.answer(news('c')));
  // The request for b is answered after the one for c, and must not replace it.
  await hook.act(() => asked[1]!.answer(news('b')));
  expect(hook.result.current.data).toEqual({ value: 'c' });
});
