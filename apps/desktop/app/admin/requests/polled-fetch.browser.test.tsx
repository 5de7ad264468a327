import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { usePolledFetch } from './polled-fetch.ts';

const asked: { url: string; answer(said: Response | Error): Promise<void> }[] = [];
const news = (value: unknown) => Response.json({ value });

beforeEach(() => {
  asked.length = 0;
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  vi.spyOn(window, 'fetch').mockImplementation(
    (url) =>
      new Promise((resolve, reject) => {
        const answer = async (said: Response | Error) => {
          if (said instanceof Error) reject(said);
          else resolve(said);
          await new Promise((done) => setTimeout(done, 10));
        };
        asked.push({ url: String(url), answer });
      }),
  );
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test('it goes on after failures, and keeps the last good answer meanwhile', async () => {
  const { result, act } = await renderHook(() => usePolledFetch<{ value: number }>('/api/v1/a', 5000));
  expect([result.current.loading, result.current.ageMs]).toEqual([true, null]);
  await act(() => asked[0]!.answer(news(1)));
  for (const failure of [new Response('', { status: 502 }), new TypeError('Failed to fetch')]) {
    await act(() => void vi.advanceTimersByTime(5000));
    await act(() => asked.at(-1)!.answer(failure));
    expect(result.current.data).toEqual({ value: 1 });
    expect(result.current.error).toBe(failure instanceof Error ? 'Failed to fetch' : 'HTTP 502');
  }
  await act(() => void vi.advanceTimersByTime(5000));
  await act(() => asked.at(-1)!.answer(news(2)));
  expect([result.current.data, result.current.error, asked.length]).toEqual([{ value: 2 }, null, 4]);
});

test('one request is on its way at a time, and what was wanted meanwhile is asked right after it', async () => {
  const { result, act } = await renderHook(() => usePolledFetch('/api/v1/a', 5000));
  await act(() => void vi.advanceTimersByTime(20_000));
  result.current.refresh();
  result.current.refresh();
  expect(asked).toHaveLength(1);
  await act(() => asked[0]!.answer(news(1)));
  expect(asked).toHaveLength(2);
});

test('another address begins anew, and a late answer to the last one changes nothing', async () => {
  const hook = await renderHook((url?: string) => usePolledFetch(url ?? '/api/v1/a', 5000));
  await hook.act(() => asked[0]!.answer(news('a')));
  await hook.rerender('/api/v1/b');
  expect([hook.result.current.data, hook.result.current.loading]).toEqual([undefined, true]);
  await hook.rerender('/api/v1/c');
  await hook.act(() => asked[2]!.answer(news('c')));
  await hook.act(() => asked[1]!.answer(news('b')));
  expect(hook.result.current.data).toEqual({ value: 'c' });
});
