/*
 * Lets the first request for the flag fail and the second succeed, and watches both what the hook
 * returns and which states the shared store passes through.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { teammateFlag, useTeammateFlag } from './teammate-flag.ts';

test('a start over a poor line hides the teammate only until the service answers, and leads nobody away from it', async () => {
  const answer = vi.fn().mockRejectedValueOnce(new TypeError('Failed to fetch'));
  answer.mockImplementation(async () => Response.json({ teammate: true }));
  vi.stubGlobal('fetch', answer);
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => {
    vi.useRealTimers();
    vi.unstubAllGlobals();
  });
  const isLeft = vi.fn();
  onTestFinished(
    teammateFlag.subscribe(() => {
      const { on, known } = teammateFlag.get();
      // The first failure leaves `known` false, since its pause of 4000 is not above
      // FIRST_PAUSE_MS; a second would come with 8000 and count as known.
      if (known && !on) isLeft();
    }),
  );
  const { result } = await renderHook(() => useTeammateFlag('anouk'));
  // With faked timers, each check moves the clock on by 500 ms, so the retry's 4000 ms pass
  // without real waiting.
  await vi.waitFor(() => expect(result.current).toBe(true), { interval: 500 });
  expect(isLeft).not.toHaveBeenCalled();
  expect(answer).toHaveBeenCalledTimes(2);
});
