/*
 * Drives the turning and landing of sheets without rendering anything: the state of a sheet is
 * built by hand, and the callbacks write down what would be shown. Fake timers also move Date.now,
 * so moments can be checked to the millisecond. Sheets that land together share one gate, whose
 * slugs must be filled before the landing starts, since the helper reads each sheet's design from
 * there.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { REEL_LAND_DRAW_CAP_MS, REEL_LAND_STAGGER_MS, REEL_START_MS } from './pacing.ts';
import { advanceSheet, freshGate, freshSheet, landSheet, type SheetLive } from './sheet.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

const START = REEL_START_MS[0]!;

/** "a b! c-": "!" is drawn, "-" has failed; the others are only loaded. */
function sheetOf(faces: string, gate = freshGate()): SheetLive {
  const live = freshSheet(gate);
  live.order = faces.split(' ').map((face) => face[0]!);
  for (const face of faces.split(' ')) {
    live.ready.add(face[0]!);
    if (face.endsWith('!')) live.drawn.add(face[0]!);
    if (face.endsWith('-')) live.failed.add(face[0]!);
  }
  return live;
}

function run(live: SheetLive, index = 0) {
  const shown: string[] = [];
  const prime = vi.fn();
  advanceSheet(live, Date.now(), { index, prime, show: (slug) => shown.push(slug) });
  return { shown, prime };
}

test('a sheet turns through the designs that can be seen, and passes over one that doesn’t draw', async () => {
  const live = sheetOf('a! b- c d!');
  const { shown, prime } = run(live);
  await vi.advanceTimersByTimeAsync(START - 1);
  expect(shown).toEqual([]);
  await vi.advanceTimersByTimeAsync(1);
  expect(shown).toEqual(['a']);
  // The next design to be prepared is c: b has failed and is passed over.
  expect(prime).toHaveBeenLastCalledWith('c');
  await vi.advanceTimersByTimeAsync(1500);
  expect(shown).toEqual(['a']);
  await vi.advanceTimersByTimeAsync(1500);
  // At 2200 ms the sheet still held a, since c was loaded but not drawn; by 3700 ms it has gone
  // past c to d. Once c is drawn it takes its turn between a and d.
  expect(shown).toEqual(['a', 'd']);
  live.drawn.add('c');
  await vi.advanceTimersByTimeAsync(6000);
  expect(shown.slice(0, 5)).toEqual(['a', 'd', 'a', 'c', 'd']);
});

test('a lone design stays, one that the sheet will land on is left out, and nothing turns once it lands', async () => {
  const live = sheetOf('a! b!');
  // With b kept for the landing, a is the only one left to turn to, so it is shown once and stays.
  live.landing = 'b';
  const { shown } = run(live);
  await vi.advanceTimersByTimeAsync(8000);
  expect(shown).toEqual(['a']);
  live.landing = null;
  // Now b would be free again, but a gate with a time to go stops the turning.
  live.gate.goAt = 1;
  await vi.advanceTimersByTimeAsync(8000);
  expect(shown).toEqual(['a']);
});

function land(sheets: SheetLive[], isStill = false) {
  const since = Date.now();
  const events: string[] = [];
  // Notes the event with the milliseconds since the start, such as "a@60".
  const note = (what: string) => events.push(`${what}@${Date.now() - since}`);
  sheets.forEach((live, index) => {
    const slug = live.gate.slugs[index]!;
    landSheet(live, slug, {
      index,
      isStill,
      show: (shown) => note(shown),
      landed: () => note(`${live.cur} landed`),
    });
  });
  return events;
}

test.each([
  // The last sheet is off screen, and the second can't have its design.
  ['a! b- c', false, ['a@60', 'b@240', 'c@420', 'a landed@451', 'b landed@631', 'c landed@811']],
  ['a! b! c!', true, ['a@60', 'a landed@60', 'b@240', 'b landed@240', 'c@420', 'c landed@420']],
])('%s land one after the other', async (faces, isStill, expected) => {
  const gate = freshGate();
  const sheets = faces.split(' ').map((face) => sheetOf(face, gate));
  gate.slugs = ['a', 'b', 'c'];
  sheets[2]!.onScreen = false;
  const events = land(sheets, isStill);
  await vi.advanceTimersByTimeAsync(1500);
  expect(events).toEqual(expected);
});

test('a design that never draws holds the others back only for a while, and a change of face is not cut off', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const gate = freshGate();
  const sheets = [sheetOf('a!', gate), sheetOf('b', gate)];
  gate.slugs = ['a', 'b', null];
  // The first sheet is in the middle of a change until 300 ms after the cap, 2500 ms in all. So at
  // 2499 ms nothing has landed, although the wait for b is already over.
  sheets[0]!.busyUntil = Date.now() + REEL_LAND_DRAW_CAP_MS + 300;
  const events = land(sheets);
  await vi.advanceTimersByTimeAsync(REEL_LAND_DRAW_CAP_MS + 299);
  expect(events).toEqual([]);
  // 220 ms more are enough for both designs to be shown, one stagger apart, but not for either to
  // report that it has landed.
  await vi.advanceTimersByTimeAsync(40 + REEL_LAND_STAGGER_MS);
  expect(events.map((event) => event[0])).toEqual(['a', 'b']);
  // The first argument is left out of the comparison. Of the two designs only a was drawn, hence
  // the 1.
  expect(warn.mock.calls[0]?.slice(1)).toEqual([
    '[design-reel] landing without every direction drawn',
    { waited: expect.any(Number), drawn: 1 },
  ]);
});
