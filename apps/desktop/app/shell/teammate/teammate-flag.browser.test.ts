import { expect, onTestFinished, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { teammateFlag, useTeammateFlag } from './teammate-flag.ts';

test('a start over a poor line hides the teammate only until the service answers', async () => {
  const answer = vi.fn().mockRejectedValueOnce(new TypeError('Failed to fetch'));
  answer.mockImplementation(async () => Response.json({ teammate: true }));
  vi.stubGlobal('fetch', answer);
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => {
    vi.useRealTimers();
    vi.unstubAllGlobals();
  });
  const { result } = await renderHook(() => useTeammateFlag('anouk'));
  await vi.waitFor(() => expect(teammateFlag.get()).toEqual({ on: false, known: true }));
  vi.advanceTimersByTime(4000);
  await vi.waitFor(() => expect(result.current).toBe(true));
  expect(answer).toHaveBeenCalledTimes(2);
});
