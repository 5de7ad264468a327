/*
 * Checks the rules behind the device screens without drawing them: how devices are grouped into
 * rows, which are offered for sign-out, how a series of sign-outs treats a failure, when a stated
 * kind contradicts the device, and how waiting ends. Grouping gets a fixed time handed in, and
 * waiting runs on fake timers, so no result depends on the real clock.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import type { TeammateDevice } from '#shared/teammate/records/people.ts';
import { TTL_MS, waitFor } from './chain/join-loops.ts';
import { kindMismatch } from './chain/kind-question.tsx';
import { devicesIn, groupDevices, groupOfDevice, olderTargets } from './device-groups.ts';
import { signOutEach } from './sign-out-each.ts';

const NOW = Date.parse('2026-03-31T12:00:00Z');
const DAY = 24 * 3600_000;

/** "phone 40": a phone's app that was last there 40 days ago. "mac on": a computer that is on. */
function device(id: string, words: string, more: Partial<TeammateDevice> = {}): TeammateDevice {
  const [what, when] = words.split(' ') as [string, string | undefined];
  // NaN both for "on" and for a missing second word; either way the device has no last visit, and
  // only "on" makes it online.
  const days = Number(when);
  return {
    id,
    userId: 'ada',
    name: id,
    kind: what === 'mac' ? 'agent' : 'client',
    platform: { mac: 'darwin', phone: 'ios' }[what] ?? 'web',
    publicKey: '',
    createdAt: '',
    confirmedBy: [],
    lastSeenAt: Number.isNaN(days) ? null : new Date(NOW - days * DAY).toISOString(),
    ...(when === 'on' && { online: true }),
    ...more,
  };
}

/**
 * Writes a grouping as one line: the shown rows, a bar, then the tucked ones, with the ids of a
 * shared row joined by a plus. "agent+app new old | " is three shown rows and none tucked.
 */
const said = (list: TeammateDevice[], here: string[] = []) => {
  const { shown, tucked } = groupDevices(list, here, NOW);
  const names = (groups: typeof shown) => groups.map(({ ids }) => ids.join('+')).join(' ');
  return `${names(shown)} | ${names(tucked)}`;
};

// In the case of the leftovers, names match without regard to capitals or outer spaces, so a, b
// and c share a row in the order 40, 50, 60 days. The web device d and the confirmed e have the
// same name but keep rows of their own.
test.each<[what: string, list: TeammateDevice[], here: string[], rows: string]>([
  [
    'this device comes first, under both of its ids; the newest others follow',
    [device('old', 'web 3'), device('agent', 'mac on'), device('new', 'phone 1'), device('app', 'web 2')],
    ['agent', 'app'],
    'agent+app new old | ',
  ],
  [
    'ten others in use: seven beside this one, then the rest and the old ones',
    [
      device('here', 'mac on'),
      ...'abcdefghij'.split('').map((id, at) => device(id, `web ${at}`)),
      device('z', 'web 90'),
    ],
    ['here'],
    'here a b c d e f g | h i j z',
  ],
  [
    'one row alone is never tucked away',
    [device('here', 'mac on'), device('old', 'web 30')],
    ['here'],
    'here old | ',
  ],
  [
    'leftovers of one name share a row, the last seen leading; one that a computer has confirmed stands alone',
    [
      device('a', 'phone 50', { name: 'Phone' }),
      device('b', 'phone 40', { name: ' phone ' }),
      device('c', 'phone 60', { name: 'PHONE' }),
      device('d', 'web 45', { name: 'Phone' }),
      device('e', 'phone 70', { name: 'Phone', confirmedBy: ['mac'] }),
    ],
    [],
    ' | b+a+c d e',
  ],
  [
    'on without ever having been seen is in use; off and never seen is not',
    [device('never', 'web'), device('gone', 'web'), device('on', 'mac on')],
    [],
    'on | gone never',
  ],
])('%s', (_, list, here, rows) => expect(said(list, here)).toBe(rows));

test('a row stands for all of its devices, and only leftovers are offered to be signed out', () => {
  const list = [
    device('a', 'phone 50', { name: 'Phone' }),
    device('b', 'phone 40', { name: 'Phone' }),
    device('mac', 'mac 90'),
    device('joined', 'web 90', { inChain: true }),
  ];
  const { tucked } = groupDevices(list, [], NOW);
  // Counts devices, not rows: two phones in one row, the computer and the joined browser make 4.
  expect(devicesIn(tucked)).toBe(4);
  // The computer and the device in the chain are just as old but are left out. The phone seen 40
  // days ago comes before the one seen 50 days ago.
  expect(olderTargets(tucked, NOW).map(({ id }) => id)).toEqual(['b', 'a']);
  // The group is found by any of its ids; a isn't the one that leads it.
  expect(groupOfDevice(list, [], NOW, 'a')?.count).toBe(2);
  expect(groupOfDevice(list, [], NOW, 'gone')).toBeUndefined();
});

test('one device that can’t be signed out doesn’t hold up the others', async () => {
  const refused = new Error('offline');
  const result = await signOutEach(['a', 'b', 'c'], async (id) => {
    if (id === 'a') throw refused;
  });
  // The first id fails, so this also shows that a failure at the very start doesn't end the
  // series.
  expect(result).toEqual({ done: ['b', 'c'], failed: ['a'], firstError: refused });
});

test('a phone that says it is one is none when the person adds a browser', () => {
  expect(kindMismatch({ kind: 'client', platform: 'ios' }, 'browser')).toBe('phone');
  expect(kindMismatch({ kind: 'client', platform: 'ios' }, 'phone')).toBeNull();
  // With nothing chosen yet there is nothing to contradict.
  expect(kindMismatch({ kind: 'agent', platform: 'linux' }, null)).toBeNull();
});

describe('waiting for another device', () => {
  beforeEach(() => void vi.useFakeTimers());
  afterEach(() => void vi.useRealTimers());

  test('ends with the first answer, with the time, or with whoever waits', async () => {
    let tries = 0;
    const third = waitFor(async () => (++tries === 3 ? 'here' : null), { pollMs: 1000, goesOn: () => true });
    // Five seconds leave room for more than three tries; the count of 3 shows that asking stops
    // with the answer.
    await vi.advanceTimersByTimeAsync(5000);
    expect([await third, tries]).toEqual([{ answer: 'here' }, 3]);

    const never = waitFor(async () => null, { pollMs: 1000, goesOn: () => true });
    // One poll beyond the limit, so that the check which notices the end has surely run.
    await vi.advanceTimersByTimeAsync(TTL_MS + 1000);
    expect(await never).toBe('expired');

    let isOpen = true;
    const left = waitFor(async () => null, { pollMs: 1000, goesOn: () => isOpen });
    // Changed after the waiting has begun: the condition is asked again on the way, not just at
    // the start.
    isOpen = false;
    await vi.advanceTimersByTimeAsync(1000);
    expect(await left).toBe('left');
  });
});
