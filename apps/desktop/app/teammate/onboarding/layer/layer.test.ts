/*
 * Checks the layer's small decisions without a page: which land notes are believed, how a failed
 * redemption is classed, when the key tip is offered and how a shortcut clash is read. The notes
 * go through a stubbed session storage backed by `kept`, which is emptied before each test. The
 * other functions are called with plain values.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { putLandNote, takeLandNote } from './invite/land-note.ts';
import { redeemFailure, refusalCode } from './invite/redeem-failure.ts';
import { type KeyTipFacts, shouldOfferKeyTip } from './summon-key/key-tip.ts';
import { readShortcutClash } from './summon-key/shortcut-clash.ts';

const kept = new Map<string, string>();
/**
 * Has to equal the key inside `land-note.ts`, which isn't exported, or the notes written here
 * would not be found.
 */
const KEY = 'lx.tm.landed';

beforeEach(() => {
  kept.clear();
  vi.stubGlobal('sessionStorage', {
    // A map gives undefined for a missing key, where the real storage gives null.
    getItem: (key: string) => kept.get(key) ?? null,
    setItem: (key: string, value: string) => void kept.set(key, value),
    removeItem: (key: string) => void kept.delete(key),
  });
});

const note = {
  ws: 'harbour',
  key: 'person:ben',
  status: 'joined',
  name: 'Ben',
  team: 'Harbour Studio',
} as const;

// Reading with false leaves the note in place, so the next read still finds it. Reading with true
// takes it away.
test('where an invitation has led is told once, and only after the reload that it was kept for', () => {
  putLandNote(note);
  expect(takeLandNote(false)).toMatchObject(note);
  expect(takeLandNote(true)).toMatchObject(note);
  expect(takeLandNote(true)).toBeNull();
});

// The first note is 121 seconds old against a limit of 120. A wrong team, or a time that isn't a
// number, voids the whole note, while a foreign thread costs only its key and a name of 90 letters
// is cut to 80.
test.each<[string, object, object | null]>([
  ['two minutes ago', { at: Date.now() - 121_000 }, null],
  ['no team', { ws: '../x' }, null],
  ['no time', { at: 'now' }, null],
  ['another thread', { key: 'team:<x>' }, { key: null }],
  ['a long name', { name: 'B'.repeat(90) }, { name: 'B'.repeat(80) }],
])('a note of %s', (_, change, read) => {
  kept.set(KEY, JSON.stringify({ ...note, at: Date.now(), ...change }));
  const taken = takeLandNote(true);
  if (read) expect(taken).toMatchObject(read);
  else expect(taken).toBeNull();
  // Even a note that was turned down is gone, so it can't be read again at the next start.
  expect(kept.size).toBe(0);
});

// The service's own word comes before the status. Without one, 404 becomes `HTTP_404`, and status
// 0 counts as no answer at all.
test.each<[unknown, string]>([
  [{ status: 410, data: { error: 'InviteUsedUp' } }, 'expired'],
  [{ status: 404, data: null }, 'expired'],
  [{ status: 429, data: null }, 'busy'],
  [{ status: 0, data: null }, 'offline'],
  [{ status: 500, data: { error: 'Oops' } }, 'refused'],
])('an invitation that fails with %j is %s', (error, reason) => {
  expect(redeemFailure(refusalCode(error))).toBe(reason);
});

test('the tip about the key waits for five searches, or for the next day', () => {
  const now = new Date(2026, 4, 12, 9).getTime();
  const facts: KeyTipFacts = { mac: true, declinedElsewhere: false, keyOn: true, keyState: 'needs-permission' };
  const offered = (more: Partial<KeyTipFacts>) => shouldOfferKeyTip({ ...facts, ...more }, now);
  // Ten hours before `now`, but on the day before: the calendar day counts, not 24 hours.
  const yesterday = new Date(2026, 4, 11, 23).getTime();
  expect([offered({ searches: 5 }), offered({ searches: 4, firstUseAt: yesterday })]).toEqual([true, true]);
  const never = [
    {},
    { mac: false },
    { keyOn: false },
    { keyState: 'ok' },
    { keyTipDone: true },
    { declinedElsewhere: true },
  ];
  // The first case has no obstacle but stops at 4 searches. The others have 9, so their one
  // changed fact alone must hold the tip back.
  expect(never.map((more) => offered({ searches: more === never[0] ? 4 : 9, ...more }))).toEqual(
    Array(6).fill(false),
  );
});

test('a shortcut that is taken names up to three others', () => {
  // The taken shortcut itself and the bare F5 are passed over. Of the four that remain, the first
  // three are kept in their order.
  const free = [
    'Alt+Space',
    'Control+Shift+K',
    'F5',
    'Control+Shift+Space',
    'Command+Shift+K',
    'Command+Shift+Space',
  ];
  expect(readShortcutClash({ accel: 'Alt+Space', by: 'mac', free })).toEqual({
    accel: 'Alt+Space',
    by: 'mac',
    free: ['Control+Shift+K', 'Control+Shift+Space', 'Command+Shift+K'],
  });
  expect(readShortcutClash({ accel: 'Alt+Space', by: 'app' })).toMatchObject({ free: [] });
  const none = [
    null,
    [],
    { accel: '', by: 'app' },
    { accel: 'A'.repeat(61), by: 'app' },
    { accel: 'A', by: 'me' },
  ];
  expect(none.map(readShortcutClash)).toEqual(Array(5).fill(null));
});
