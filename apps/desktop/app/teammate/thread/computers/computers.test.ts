/*
 * Tests the plain functions behind the list of computers: the rows of devices, the line that says
 * since when one is off, and the phase and reach of a repeated search. They take the time as an
 * argument, so a case can sit one millisecond past a limit. The phase tests start from the usual
 * facts and change only what a case is about.
 */
import { expect, test } from 'vitest';
import { ago, device, person, receivedAsk } from '../scripted/records.ts';
import { computerLine, relTime } from './computer-line.ts';
import { deviceRows } from './computer-rows.ts';
import { againPhase, LOOK_SLOW_MS, lookReach } from './look-again.ts';

test('this device stands first, and once', () => {
  const list = [device('phone', 'Phone'), device('mac', 'Mac'), device('tab', 'Chrome', { kind: 'client' })];
  const rows = (here: string[]) =>
    deviceRows(list, here).map(
      (row) => `${row.ids.join('/')}${row.both ? ' both' : ''}${row.here ? ' here' : ''}`,
    );
  expect(rows(['mac', 'tab'])).toEqual(['mac/tab both here', 'phone']);
  // The ids keep the order of the list, but the client device stands for the row: mac comes first,
  // yet tab is taken.
  expect(deviceRows(list, ['mac', 'tab'])[0]!.device.id).toBe('tab');
  // Where no id matches there is no leading row, and the list keeps its order.
  expect(rows(['', 'other'])).toEqual(['phone', 'mac', 'tab']);
});

test('a computer is on, off, or off for some time', () => {
  const now = Date.parse('2026-03-02T12:00Z');
  const line = (more: object) => computerLine({ name: 'Mac', online: false, lastSeenAt: null, ...more }, now);
  expect(line({ online: true }).key).toMatch(/on$/);
  expect(line({}).key).toMatch(/off$/);
  expect(line({ lastSeenAt: '2026-03-02T10:00Z' })).toMatchObject({ ago: 7_200_000 });
  // Seen 22 hours after `now`, as clocks may differ: the negative distance is raised to 0.
  expect(line({ lastSeenAt: '2026-03-03T10:00Z' })).toMatchObject({ ago: 0 });
  // The size is rounded before the sign returns: 36 hours are 1.5 days and give -2, where
  // Math.round(-1.5) would give -1. Half a minute fits no unit, is divided by Infinity and becomes
  // 0 minutes.
  const hours = (count: number) => relTime(count * 3_600_000, 'en');
  expect([hours(-36), hours(-24), hours(-1.5), hours(-1 / 120)]).toEqual([
    '2 days ago',
    'yesterday',
    '2 hours ago',
    'this minute',
  ]);
});

/**
 * The table below reads this while the module loads, so it has to stand above it. `at` may follow,
 * because it is called only once a test runs.
 */
const ASKED = 1_800_000_000_000;

test.each<[phase: string, facts: Partial<Parameters<typeof againPhase>[0]>, landed?: number]>([
  ['looking', {}],
  ['slow', { now: ASKED + LOOK_SLOW_MS + 1 }],
  ['idle', { now: ASKED + LOOK_SLOW_MS + 1 }, 1],
  ['looking', {}, -1],
  ['reading', { reading: true }],
  ['idle', { localAt: null }],
  ['reading', { localAt: null, reading: true }],
  ['waiting', { mine: false }],
  ['looking', { mine: false, searchesHere: true }],
  ['waiting', { paused: true, searchesHere: true }],
])('a look is %s with %j', (phase, facts, landed) => {
  // `landed` is the distance in milliseconds from the request to the search that found the offer.
  // At 1 the look is over, even after the slow limit; at -1 the offer is older and doesn't count.
  const offers = landed
    ? [{ agentDeviceId: 'a', agentName: '', offer: {}, searchedAt: at(ASKED + landed) }]
    : [];
  const r = receivedAsk('a', 'x', { target: { status: 'SEARCHED', offers } });
  const usual = { localAt: ASKED, reading: false, searchesHere: false, paused: false, now: ASKED + 1 };
  expect(againPhase({ r, ...usual, ...facts })).toBe(phase);
});

const at = (time: number) => new Date(time).toISOString();

test('a decided ask looks for nothing, and another device may have asked for the look', () => {
  const usual = { localAt: null, reading: false, searchesHere: false, paused: false, now: Date.now() };
  const ask = (status: 'SENT' | 'OFFERED') =>
    receivedAsk('a', 'x', { target: { status, lookAgain: { at: ago(0) } } });
  // With `localAt` null, the moment comes from the ask's own `lookAgain`. SENT is turned away
  // before that moment is read.
  expect(againPhase({ ...usual, r: ask('OFFERED') })).toBe('looking');
  expect(againPhase({ ...usual, r: ask('SENT') })).toBe('idle');
});

test('one’s own computers can look again where one of them says so', () => {
  const computers = (...caps: (string[] | undefined)[]) => [
    person('ada', 'Ada', {
      isMe: true,
      devices: caps.map((list, id) => ({
        id: `${id}`,
        kind: 'agent',
        platform: 'darwin',
        name: id === 2 ? '' : 'Mac',
        publicKey: '',
        ...(list && { caps: list }),
      })),
    }),
  ];
  // Both named computers are called Mac and are told once; the third has an empty name and is
  // dropped.
  expect(lookReach(computers(undefined, [], undefined), false)).toEqual({ able: false, outdated: ['Mac'] });
  // One able computer is enough, and then the outdated one isn't mentioned.
  expect(lookReach(computers(undefined, ['look']), false)).toEqual({ able: true, outdated: [] });
  expect(lookReach([], true).able).toBe(true);
});
