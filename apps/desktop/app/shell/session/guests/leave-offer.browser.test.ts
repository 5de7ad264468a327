/*
 * Drives the hook with a set clock and made-up `mouseleave` events. Each leave before the last two
 * breaks one condition: not armed, armed too briefly, busy, or not at the top edge.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { SETTLE_MS } from '../../../core/account/guest-save.ts';
import { useLeaveOffer } from './leave-offer.ts';

beforeEach(() => {
  sessionStorage.clear();
  // Only `Date` is faked, so timers that rendering may need still run.
  vi.useFakeTimers({ toFake: ['Date'] });
});
afterEach(() => vi.useRealTimers());

const leaveAt = (clientY: number) =>
  document.documentElement.dispatchEvent(new MouseEvent('mouseleave', { clientY }));

test('a guest who reaches for the edge of the window is offered to keep their work, once', async () => {
  const offer = vi.fn();
  let isBusy = true;
  const { rerender } = await renderHook((props?: { armed: boolean }) =>
    useLeaveOffer({ armed: props?.armed ?? false, busy: () => isBusy, offer }),
  );
  vi.setSystemTime(Date.now() + SETTLE_MS);
  leaveAt(-1);
  // The wait above doesn't count: `armedAt` is set on arming.
  await rerender({ armed: true });
  leaveAt(-1);
  vi.setSystemTime(Date.now() + SETTLE_MS);
  leaveAt(-1);
  isBusy = false;
  leaveAt(300);
  expect(offer).not.toHaveBeenCalled();
  leaveAt(-1);
  leaveAt(-1);
  expect(offer).toHaveBeenCalledOnce();
});
