/*
 * Drives the module with a faked document.hidden and faked timers: each change of visibility is
 * dispatched by hand, and the holder's presence in the body tells whether a frame waits.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { localFamilyOf } from '#shared/shell/local-hosts.ts';
import { keepFrameWaiting } from './waiting-frame.ts';

vi.mock('#shared/shell/local-hosts.ts', { spy: true });

const isWaiting = () => document.querySelector('body > div[hidden]') !== null;
const isHidden = vi.spyOn(document, 'hidden', 'get');

function look(isSeen: boolean): void {
  isHidden.mockReturnValue(!isSeen);
  document.dispatchEvent(new Event('visibilitychange'));
}

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  // Without a family of hosts keepFrameWaiting returns at once, and no frame would ever come.
  vi.mocked(localFamilyOf).mockReturnValue('lxservice');
});
afterEach(() => vi.useRealTimers());

test('a frame waits only in a window that somebody looks at, or has just looked at', async () => {
  look(false);
  await keepFrameWaiting();
  expect(isWaiting()).toBe(false);
  look(true);
  vi.advanceTimersByTime(5000);
  expect(isWaiting()).toBe(true);

  // Looking again after 30 seconds clears the 60-second timer, so the frame outlives the next
  // minute.
  look(false);
  vi.advanceTimersByTime(30_000);
  look(true);
  vi.advanceTimersByTime(60_000);
  expect(isWaiting()).toBe(true);

  look(false);
  vi.advanceTimersByTime(60_000);
  expect(isWaiting()).toBe(false);
});
