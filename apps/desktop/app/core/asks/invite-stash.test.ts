/*
 * Checks that an invitation code moves from the address into the tab's storage and can be read
 * from there for a limited time. Capturing runs on a made-up window, while the age limits are
 * tried with a fixed clock and handwritten records.
 */
import { expect, test, vi } from 'vitest';
import { captureMainAppInvite, pendingInvite } from './invite-stash.ts';

const CODE = 'a1_b2-c3_d4-e5_f6-g7_h8';

/** A window at that address, with a tab's storage of its own. */
function windowAt(address: string) {
  const kept = new Map<string, string>();
  const sessionStorage = {
    getItem: (key: string) => kept.get(key) ?? null,
    setItem: (key: string, value: string) => void kept.set(key, value),
  };
  const replaceState = vi.fn();
  const history = { state: { steps: 2 }, replaceState };
  return {
    location: new URL(address, 'http://a.test'),
    history,
    sessionStorage,
    replaceState,
  } as unknown as Window & {
    replaceState: typeof replaceState;
  };
}

test('the code leaves the address, and waits in the tab', () => {
  const opened = windowAt(`/i?lang=de#${CODE}`);
  expect(captureMainAppInvite(opened)).toBe(true);
  // The query survives the move to the app's path, and the history state is passed on unchanged.
  expect(opened.replaceState).toHaveBeenCalledWith({ steps: 2 }, '', '/app/?lang=de');
  expect(pendingInvite(opened.sessionStorage)).toBe(CODE);
});

// No code, one under 22 characters, and a good code on a path that doesn't end in /i.
test.each(['/i', '/i#short', `/app/#${CODE}`])('%s holds no invitation', (address) => {
  const opened = windowAt(address);
  expect(captureMainAppInvite(opened)).toBe(false);
  expect(opened.replaceState).not.toHaveBeenCalled();
});

test('it waits for a day, and whatever else lies there is nothing', () => {
  const now = 1e12;
  const stashed = (text: string) => pendingInvite({ getItem: () => text }, now);
  const at = (when: number, code = CODE) => stashed(JSON.stringify({ c: code, at: when }));
  // Both limits are inclusive: exactly 24 hours old or 60 seconds ahead still counts, one
  // millisecond older doesn't.
  expect([at(now), at(now + 60_000), at(now - 86_400_000)]).toEqual([CODE, CODE, CODE]);
  const others = [at(now + 61_000), at(now - 86_400_001), at(now, 'a b'), stashed('{'), stashed('null')];
  expect(others).toEqual([null, null, null, null, null]);
});
