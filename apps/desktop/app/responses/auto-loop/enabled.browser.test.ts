/*
 * Checks the order in which `autoLoopEnabled` asks its sources: a boolean flag wins over the
 * address, and the address over the stored setting.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { autoLoopEnabled } from './enabled.ts';

afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
  localStorage.removeItem('lx.responsesAutoLoop');
  history.replaceState(null, '', location.pathname);
});

// Null leaves a source unset. The last row shows that a flag which isn't boolean is passed over.
test.each([
  [undefined, null, null, true],
  [undefined, null, '0', false],
  [undefined, '0', '1', false],
  [undefined, '1', '0', true],
  [false, '1', '1', false],
  [true, '0', '0', true],
  ['no', null, '0', false],
])('with the flag %j, the address %j and the setting %j it is offered: %j', (flag, asked, kept, isOffered) => {
  vi.stubGlobal('__RESPONSES_AUTO_LOOP__', flag);
  if (asked) history.replaceState(null, '', `?autoLoop=${asked}`);
  if (kept) localStorage.setItem('lx.responsesAutoLoop', kept);
  expect(autoLoopEnabled()).toBe(isOffered);
});

test('a window without storage offers it', () => {
  // Replaced on the prototype, where `localStorage` finds its methods.
  vi.spyOn(Storage.prototype, 'getItem').mockImplementation(() => {
    throw new DOMException('No', 'SecurityError');
  });
  expect(autoLoopEnabled()).toBe(true);
});
