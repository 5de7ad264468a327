/*
 * Calls leave and back by hand under fake timers and checks whether a fresh chat begins. Mounting
 * the hook hands its options to module state, which both functions read. The bridge is claimed
 * once, since the claim lasts for the page.
 */
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { cleanup, renderHook } from 'vitest-browser-react';
import { noteDeepLink } from './app-path.ts';
import { back, leave, SETTLE_MS, useAppResume } from './app-resume.ts';
import { claimNativeBridge } from './bridge.ts';
import { readLeft } from './left-record.ts';

const HOUR = 3_600_000;
const startFreshChat = vi.fn();
const options = { workspaceId: 'w1', isSignedIn: true, threadOf: (id: string) => `t-${id}`, startFreshChat };

beforeAll(async () => {
  await renderHook(() => useAppResume(options));
  // Nothing follows the page yet: without a claimed bridge the hook adds no listeners.
  document.dispatchEvent(new Event('visibilitychange'));
  await cleanup();
  // With no capabilities the event loop stays off; a call that answers null at once would keep it
  // spinning.
  const view = {
    LXNative: { info: { caps: [] }, claim: () => ({ call: async () => null }) },
    top: null as unknown,
  };
  // The claim succeeds only where top is the view itself.
  view.top = view;
  expect(claimNativeBridge(view as unknown as Window)).toBe(true);
});
beforeEach(() => {
  vi.useFakeTimers();
  startFreshChat.mockClear();
});
afterEach(async () => {
  vi.useRealTimers();
  await cleanup();
  history.replaceState(null, '', location.pathname);
});

test('whoever comes back after a while finds one fresh chat, soon after what they left', async () => {
  await renderHook(() => useAppResume(options));
  leave();
  expect(readLeft()).toEqual({ at: Date.now(), ws: 'w1', thread: 't-w1' });
  vi.advanceTimersByTime(60_000);
  back();
  vi.advanceTimersByTime(SETTLE_MS);
  expect(startFreshChat).not.toHaveBeenCalled();

  leave();
  // An hour exceeds the 30 minutes of resumeKind. Were the second leave recorded, the time away
  // would count as zero.
  vi.advanceTimersByTime(HOUR);
  // The page and the phone program both tell of it.
  leave();
  back();
  back();
  vi.advanceTimersByTime(SETTLE_MS);
  expect(startFreshChat).toHaveBeenCalledOnce();
});

test.each(['signed out', 'with a link'])('nothing is begun for somebody who comes back %s', async (how) => {
  await renderHook(() => useAppResume({ ...options, isSignedIn: how !== 'signed out' }));
  leave();
  vi.advanceTimersByTime(HOUR);
  back();
  // The link arrives after back but before the timer ends, which is when its freshness is checked.
  if (how === 'with a link') noteDeepLink();
  vi.advanceTimersByTime(SETTLE_MS);
  expect(startFreshChat).not.toHaveBeenCalled();
});
