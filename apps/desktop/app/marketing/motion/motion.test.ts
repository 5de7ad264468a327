/*
 * Two layers are tested here. The scripts are pure functions of time, so their tests ask for the
 * state at a computed millisecond. The loops need a clock: timers and `performance` are faked and
 * a frame becomes a 16 ms timeout, so `pass` alone moves time on and every wait is exact. The
 * hooks below give each test fresh timers and a cleared frame count.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createKindLoop } from './hero-kinds.ts';
import { takeTurns } from './loop-clock.ts';
import { createPlaceholderLoop } from './placeholder-loop.ts';
import { PLACEHOLDER_BEAT, placeholderAt, placeholderScript, sharedStart } from './placeholder-script.ts';
import { showcaseTimeline, TYPE_MS } from './showcase-timeline.ts';
import { BEAT, buildKindScript, DEMO_REST_MS, kindGhostAt, typeKeys } from './typed-asks.ts';

test('a request is typed character by character, and never takes long', () => {
  expect(typeKeys('')).toEqual([]);
  // Characters are counted by code point: the emoji takes two units of the string but gets one
  // key.
  expect(typeKeys('👩 a')).toHaveLength(3);
  const long = typeKeys('An invitation to our summer party, with a map, a list of what to bring, and a form.');
  // The 83 characters would need at least 38 ms each, over 3100 in all, so every key is scaled
  // down and the last lands exactly on the limit.
  expect(long.at(-1)).toBe(BEAT.maxType);
  expect(long).toEqual(long.toSorted((one, other) => one - other));
});

test('an ask is typed, looked at and taken back; the next one follows', () => {
  const asks = ['ten chars!', ''];
  const script = buildKindScript(asks, [5000]);
  const [first, second] = script.beats;
  const at = (time: number) => kindGhostAt(script, asks, time);
  // The ten keys end at 496 ms, so typing runs from 500 to 996. The 5000 ms of play and the rest
  // of 1600 put the erasing at 7596.
  expect(first!.eraseFrom).toBe(first!.typeTo + 5000 + DEMO_REST_MS);
  expect(at(first!.typeFrom - 1)).toEqual({ text: '', resting: true });
  expect(at(first!.typeFrom + first!.keys[2]!)).toEqual({ text: 'ten', resting: false });
  expect(at(first!.typeTo)).toEqual({ text: 'ten chars!', resting: true });
  // Ten characters take 180 ms to erase; halfway, five are left.
  expect(at((first!.eraseFrom + first!.eraseTo) / 2)).toEqual({ text: 'ten c', resting: false });
  expect(at(first!.eraseTo)).toEqual({ text: '', resting: true });
  // The empty ask has no play time and nothing to type or erase, so the minimum of 4200 ms
  // decides, and the gap of 350 follows.
  expect(second!.end - second!.start).toBe(Math.max(BEAT.lead + BEAT.rest, BEAT.watch) + BEAT.gap);
});

// A shared start that ends inside a word goes back to the last space. It stays whole where the
// longer phrase goes on with a space, and where no phrase has spaces, as in the Japanese pair.
test.each([
  [['Write a poem', 'Write a plan'], 'Write a '],
  [['Make a quiz', 'Make a quilt'], 'Make a '],
  [['Make a quiz', 'Make a quiz for children'], 'Make a quiz'],
  [['俳句を書く', '俳句を読む'], '俳句を'],
  [['Poem', 'Quiz'], ''],
  [[], ''],
])('%j begin alike: %j', (phrases, start) => expect(sharedStart(phrases)).toBe(start));

test('a phrase goes back to what it shares with the next, in a circle without a seam', () => {
  const script = placeholderScript(['Write a poem', 'Write a plan']);
  const { hold, eraseChar, gap, typeChar } = PLACEHOLDER_BEAT;
  const at = (time: number) => placeholderAt(script, time).text;
  // Both phrases keep the 8 characters of "Write a ", so 4 are erased and 4 typed. A beat lasts
  // 3200 + 64 + 220 + 168 = 3652 ms, and the script 7304.
  expect(at(hold + 2 * eraseChar)).toBe('Write a po');
  expect(at(hold + 4 * eraseChar + gap - 1)).toBe('Write a ');
  expect(at(hold + 4 * eraseChar + gap + 2 * typeChar)).toBe('Write a pl');
  // The last letter of the first phrase comes only with the wrap to time 0, where the phrase
  // stands whole.
  expect(at(script.total - 1)).toBe('Write a poe');
  expect([at(-1), at(2 * script.total)]).toEqual([at(script.total - 1), 'Write a poem']);
  expect(placeholderAt(placeholderScript([]), 5)).toEqual({ text: '', resting: true });
});

const frames = vi.fn((frame: FrameRequestCallback) => setTimeout(() => frame(performance.now()), 16));
const pass = (ms: number): void => void vi.advanceTimersByTime(ms);
const POEMS = ['Write a poem', 'Write a plan'];

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] });
  vi.stubGlobal('requestAnimationFrame', frames);
  // This has to come after useFakeTimers: `clearTimeout` is read here, and the real one couldn't
  // cancel a frame that the faked setTimeout made.
  vi.stubGlobal('cancelAnimationFrame', clearTimeout);
  frames.mockClear();
});
afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

test('the placeholder keeps its place while nobody sees it, and stands whole while somebody looks at the field', () => {
  const loop = createPlaceholderLoop(POEMS, false);
  const heard = vi.fn();
  loop.subscribe(heard);
  loop.mount(true);
  pass(PLACEHOLDER_BEAT.hold - 10);
  // A rest is waited out with a single timeout, so no frame is asked for until the hold is over.
  expect([frames.mock.calls.length, heard.mock.calls.length]).toEqual([0, 0]);
  while (loop.snapshot().ghost !== 'Write a pl') pass(16);
  loop.hold('offscreen', true);
  pass(60_000);
  loop.hold('offscreen', false);
  // The first frame after a pause counts as 16 ms, however long the pause was. A letter takes 42,
  // so the text can't have changed yet.
  pass(16);
  expect(loop.snapshot().ghost).toBe('Write a pl');
  loop.hold('focus', true);
  // Focus changes only what is shown: the phrase being typed appears whole, while the time stays
  // put, so letting go brings the half-typed text back.
  expect(loop.snapshot()).toMatchObject({ ghost: 'Write a plan', resting: true, held: true });
  loop.hold('focus', false);
  expect(loop.snapshot()).toMatchObject({ ghost: 'Write a pl', resting: false, held: false });
  while (!loop.snapshot().resting) pass(16);
  const told = heard.mock.calls.length;
  pass(1000);
  // A rest that is interrupted goes on where it was.
  loop.hold('hidden', true);
  loop.hold('hidden', false);
  // The 1000 ms before the interruption count, which leaves about 2190 of the rest. So 2100 bring
  // no change, and the next 200 reach the erasing. A rest begun anew would still be standing then.
  pass(PLACEHOLDER_BEAT.hold - 1100);
  expect(heard).toHaveBeenCalledTimes(told);
  pass(200);
  expect(loop.snapshot().ghost).not.toBe('Write a plan');
});

test('for people who ask for less motion the first phrase stands there', () => {
  const loop = createPlaceholderLoop(POEMS, true);
  loop.mount(true);
  pass(60_000);
  expect(loop.snapshot()).toMatchObject({ ghost: 'Write a poem', resting: true });
});

test('of the typed asks and the placeholder one moves at a time, and both go on', () => {
  const asks = createKindLoop(['A report', 'A quiz'], false);
  const loop = createPlaceholderLoop(POEMS, false);
  // Joined before either is mounted: both rest at time 0, so neither starts out held for its turn.
  takeTurns(asks, loop);
  const seen = new Set<string>();
  let together = 0;
  for (const one of [asks, loop]) one.mount(true);
  for (let time = 0; time < 60_000; time += 16) {
    pass(16);
    if (!asks.snapshot().resting && !loop.snapshot().resting) together++;
    seen.add(asks.snapshot().text).add(loop.snapshot().ghost);
  }
  expect(together).toBe(0);
  expect([...seen]).toEqual(expect.arrayContaining(['A report', 'A quiz', ...POEMS]));
  // A focused placeholder counts as resting, which leaves the asks free to move. After the
  // release, the two must find back into turns.
  loop.hold('focus', true);
  pass(BEAT.watch);
  loop.hold('focus', false);
  const before = asks.snapshot().index;
  // The limit of 30 seconds makes a pair that blocks each other fail the test instead of running
  // on forever.
  for (let time = 0; time < 30_000 && asks.snapshot().index === before; time += 16) pass(16);
  expect(asks.snapshot().index).not.toBe(before);
});

// Without a file, everything but the typing adds up to 10,750 ms. A file starts the typing 900
// later and adds 350 of reading, which makes 12,000. Zero steps still count as one.
test.each([
  [0, false, 10_750 + TYPE_MS],
  [5, false, 10_750 + 5 * TYPE_MS],
  [5, true, 12_000 + 5 * TYPE_MS],
])('a showcase of %i typing steps, with a file: %s, takes %i ms', (steps, hasFile, duration) => {
  const { phases, duration: taken } = showcaseTimeline(steps, hasFile);
  expect(taken).toBe(duration);
  expect(phases.find(({ id }) => id === 'type-1')?.at).toBe(hasFile ? 1400 : 500);
});
