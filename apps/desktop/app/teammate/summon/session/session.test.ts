import { expect, test, vi } from 'vitest';
import type { FindRow } from '#shared/asks/records/find-row.ts';
import type { TeammateDevice } from '#shared/teammate/records/people.ts';
import { cutView } from '../words/cut-view.ts';
import { MineSeq } from './keystrokes.ts';
import { loadDirectory } from './people-cache.ts';
import { selfReach } from './self-reach.ts';
import { selfRefusal } from './self-refusal.ts';
import { extras, type NewMine, settleMine } from './settle-answer.ts';

test('only the newest keystroke’s answer counts, and none once the text is empty', () => {
  // Starting at 7, the two keystrokes get 8 and 9. Only 9 is accepted, and `clear` moves on to 10,
  // so that even a late 9 is refused.
  const keys = new MineSeq(7);
  const first = keys.next(10);
  const second = keys.next(20);
  const answer = (seq: number, stage = 'instant') => keys.accept({ seq, stage });
  expect([answer(second, 'superseded'), answer(second), answer(first)]).toEqual([false, true, false]);
  expect([keys.showing, keys.startedAt(first), keys.startedAt(second)]).toEqual([second, undefined, 20]);
  keys.clear();
  expect([answer(second), keys.showing]).toEqual([false, -1]);
});

/**
 * The refs are the same for every count, so two answers built here look like the same files in the
 * same order.
 */
const rows = (count: number) =>
  Array.from({ length: count }, (_, at) => ({ ref: `r${at}`, name: '' }) as FindRow);
/**
 * `rows` can stay empty, as `settleMine` fills it from `all` and the cut.
 */
const found = (q: string, count: number, shown: number): NewMine => ({
  q,
  seq: 1,
  stage: 'refined',
  complete: true,
  ms: 1,
  all: rows(count),
  rows: [],
  cut: { shown, how: 'confident' },
});

test('a better answer to the same text takes nothing away that was on the screen', () => {
  const first = settleMine(null, found('lease', 9, 4));
  expect(first.rows).toHaveLength(4);
  // A cut at 2 would take away two of the four rows on the screen, so the old cut holds. The next
  // line has another text, and there the new cut of 2 counts at once.
  expect(settleMine(first, found('lease', 9, 2)).rows).toHaveLength(4);
  expect(settleMine(first, found('leases', 9, 2)).rows).toHaveLength(2);
  const opened = settleMine({ ...first, more: true }, found('lease', 9, 4));
  expect([opened.more, opened.rows.length]).toEqual([true, 9]);
  expect(settleMine(opened, found('offer', 9, 4)).more).toBe(false);
  // A null `help` is kept as an answer of its own, while `q`, `all` and `rows` are left out
  // because they aren't among the extras.
  expect(extras({ ...found('', 0, 0), help: null, spell: undefined } as never)).toEqual({
    cut: { shown: 0, how: 'confident' },
    help: null,
  });
});

// Columns: rows, cut, opened, wanted view. A cut at 0 still shows one of five rows and counts four
// more. Without a cut, 30 rows end at the limit of 20 and `more` stays 0.
test.each([
  [5, { shown: 0 }, false, { shown: 1, more: 4, closest: false }],
  [5, { shown: 0, how: 'closest' }, true, { shown: 5, more: 0, closest: false }],
  [
    5,
    { shown: 2, how: 'closest', missed: 'kind', missedKind: 'video' },
    true,
    { shown: 5, more: 0, closest: true },
  ],
  [0, { shown: 3, all: true }, false, { shown: 0, more: 0, closest: false, band: 0 }],
  [5, { shown: 2, all: true }, false, { shown: 5, more: 0, closest: false, band: 2 }],
  [30, undefined, false, { shown: 20, more: 0, closest: false }],
] as const)('%i rows cut at %o, opened: %s', (count, cut, expanded, wanted) => {
  const { rows: list, ...view } = cutView(rows(count), cut && { how: 'confident', ...cut }, expanded, 20);
  // `band` is compared only in the cases that name it.
  expect({ shown: list.length, ...view }).toMatchObject(wanted);
});

test('people are read once a minute for each host; a team that can’t be read has none until the next time', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const people = vi.fn(async (id: string) => {
    // A call is counted before its body runs. "down" is the second call in the first load and
    // fails, but the fourth in the next load and succeeds.
    if (id === 'down' && people.mock.calls.length < 3) throw new Error('down');
    return [{ userId: 'ben', displayName: 'Ben', avatarUrl: null, isMe: false, online: true, devices: [] }];
  });
  const host = {
    workspaces: async () =>
      [
        { id: 'firm', name: 'Firm', kind: 'STANDARD', enabled: true },
        { id: 'down', name: 'Down', kind: 'STANDARD', enabled: true },
        { id: 'off', name: 'Off', kind: 'STANDARD', enabled: false },
        { id: 'own', name: 'Own', kind: 'PERSONAL', enabled: true },
      ] as const as never,
    people,
  };
  const { selfWs, dir } = await loadDirectory(host);
  expect([selfWs, dir.people.length, dir.teams.length]).toEqual(['own', 1, 1]);
  // The first read had a gap and wasn't kept, so this one asks for both teams again, also for the
  // one that had worked. It is whole, and the next call gets the very same object.
  const whole = await loadDirectory(host);
  expect(whole.dir.teams).toHaveLength(2);
  expect(await loadDirectory(host)).toBe(whole);
  // "off" is disabled and "own" is personal, so neither is ever asked for people.
  expect(people.mock.calls.flat()).toEqual(['firm', 'down', 'firm', 'down']);
  expect(warn).toHaveBeenCalledOnce();
});

const device = (id: string, more: Partial<TeammateDevice> = {}) =>
  ({ id, name: id, kind: 'agent', platform: 'linux', confirmedBy: [], ...more }) as TeammateDevice;
const here = (more: Partial<TeammateDevice>) => device('here', { kind: 'client', platform: 'web', ...more });

// In the fifth case "lap" is on but hasn't confirmed this device, so it doesn't count; "desk"
// tells nothing, and the `online: true` passed below decides. In the last case the device's own
// false goes before it.
test.each([
  [null, 'unknown', undefined],
  [[here({})], 'noComputer', undefined],
  [[here({ confirmedBy: [] }), device('desk')], 'notConfirmed', undefined],
  [[here({ confirmedBy: ['desk'], inChain: false }), device('desk')], 'notConfirmed', undefined],
  [[here({ confirmedBy: ['desk'] }), device('desk'), device('lap', { online: true })], 'ready', true],
  [[here({ confirmedBy: ['desk'] }), device('desk', { online: false })], 'ready', false],
])('one’s own computers: %#', (devices, state, online) => {
  expect(selfReach({ devices, thisDevice: 'here', online: true })).toMatchObject({
    state,
    ...(online !== undefined && { online }),
  });
});

test.each([
  [{ data: { error: 'NoComputers' }, code: 'HTTP_409' }, 'noComputer'],
  [{ code: 'DeviceNotConfirmed' }, 'notConfirmed'],
  [{ status: 429 }, 'rate'],
  [new Error('down'), 'other'],
])('%o is a refusal of the kind "%s"', (error, kind) => expect(selfRefusal(error).kind).toBe(kind));
