/*
 * Checks the logic behind the phone's first run without rendering it: where a device stands in
 * setup, which first ask is found, which steps are left and how a device reports itself. Bridges
 * and searches are mostly small fakes passed as arguments. The last test instead claims a bridge
 * that later calls find by themselves, so whatever expects a plain browser has to run before that
 * claim.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { claimNativeBridge } from '../../../core/phone/bridge.ts';
import type { PhoneBridge } from '../native/capabilities.ts';
import { findFirstAsk, monthAsk, pickSeen } from './first-ask.ts';
import { stepsFor } from './phone-steps.ts';
import { type FirstRunFacts, setupStepHere, surfaceHere } from './setup-here.ts';

// The stubbed Notification would otherwise stay granted, and the last test's browser would stand
// at 'notify' instead of 'signed-in'.
afterEach(() => vi.unstubAllGlobals());

// The steps build on each other: in the last row photos are authorized, yet without notifications
// the phone still stands at 'signed-in'. Provisional and limited count as allowed.
test.each<[permission: string, access: string, step: string]>([
  ['provisional', 'limited', 'photos'],
  ['granted', 'denied', 'notify'],
  ['denied', 'authorized', 'signed-in'],
])('with notifications %s and photos %s a phone stands at %s', async (permission, access, step) => {
  const answers: Record<string, object> = { 'push.status': { permission }, 'photos.status': { access } };
  const bridge = {
    has: (name: string) => name in answers,
    call: async (name: string) => answers[name],
  } as unknown as PhoneBridge;
  expect(await setupStepHere(true, bridge)).toBe(step);
});

test('in a browser, its own notifications count', async () => {
  vi.stubGlobal('Notification', { permission: 'granted' });
  expect(await setupStepHere(false)).toBe('notify');
});

const NOW = Date.UTC(2026, 10, 20);
/**
 * Hits that count as seen, with ids '0', '1' and so on; the second argument overrides fields on
 * each of them.
 */
const seen = (count: number, more: object = {}) =>
  Array.from({ length: count }, (_, at) => ({ id: `${at}`, takenAt: NOW, score: 1, why: ['seen'], ...more }));

test('the search ends with a word of which enough is seen; of two alike the first is taken', async () => {
  // 'a' has 2 seen hits, too few to stop at; 'b' has 4, which is enough, so 'c' is not searched
  // although it would have 9. Four hits also fill the limit of 4 passed below, hence more is true.
  const search = vi.fn(async (text: string) => seen({ a: 2, b: 4, c: 9 }[text] ?? 0));
  expect(await findFirstAsk(search, NOW, ['a', 'b', 'c'], 4)).toEqual({
    text: 'b',
    kind: 'seen',
    found: 4,
    more: true,
    ids: ['0', '1', '2'],
  });
  expect(search).toHaveBeenCalledTimes(2);
  // A later word replaces the best one only with strictly more seen hits, so at 2 against 2 'x'
  // stays.
  expect(pickSeen(['x', 'y'].map((word) => ({ word, hits: seen(2) })))?.text).toBe('x');
});

test('where nothing is seen, a month is tried that has photos', async () => {
  // Its reason is 'text', so it doesn't count as seen, but its date still matters: May 2025 is the
  // newest time among the hits and is tried first. It lies outside the three months up to NOW, so
  // the month can come only from this hit.
  const written = seen(1, { why: ['text'], takenAt: Date.UTC(2025, 4, 8) });
  const month = monthAsk(Date.UTC(2025, 4, 8), 'en');
  const search = async (text: string) => {
    if (text === 'a') return written;
    // A search that fails counts as one without hits, and the next try goes on.
    if (text === 'b') throw new Error('busy');
    // Three hits come back, but the one with score 0 doesn't fit, so 2 are found.
    return text === month ? [...seen(2), ...seen(1, { score: 0 })] : [];
  };
  expect(await findFirstAsk(search, NOW, ['a', 'b'])).toMatchObject({ text: month, kind: 'month', found: 2 });
  expect(await findFirstAsk(async () => [], NOW)).toBeNull();
});

test('a first run asks only for what is still open', () => {
  const all: FirstRunFacts = {
    photos: true,
    photosAccess: 'notDetermined',
    push: true,
    pushPermission: 'default',
    hasComputer: true,
    friends: true,
    answered: false,
  };
  expect(stepsFor(all)).toEqual(['notify', 'photos', 'friends', 'first-ask']);
  // No friends step, and both permissions refused: the first ask goes too, though nothing was
  // answered yet, as it needs the photos.
  expect(stepsFor({ ...all, pushPermission: 'denied', photosAccess: 'denied', friends: false })).toEqual([]);
  expect(stepsFor({ ...all, answered: true })).not.toContain('first-ask');
});

test('a day is reported as a browser’s, or as that of a phone with its system and version', async () => {
  expect(await surfaceHere()).toEqual({ surface: 'browser', setup: 'signed-in' });
  const info = { platform: 'android', shell: '2.4.0' };
  // The window is its own top, as that of a page in no frame is. Each call is answered with null,
  // so no permission is known and setup stays at 'signed-in'.
  const view = { LXNative: { info, claim: () => ({ call: async () => null }) } } as unknown as Window;
  claimNativeBridge(Object.assign(view, { top: view }));
  const phone = { surface: 'phone', os: 'android', version: '2.4.0', setup: 'signed-in' };
  expect(await surfaceHere()).toEqual(phone);
});
