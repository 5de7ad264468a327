import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createPlaceholderLoop } from './placeholder-loop.ts';
import { PLACEHOLDER_BEAT, placeholderAt, placeholderScript, sharedStart } from './placeholder-script.ts';
import { showcaseTimeline, TYPE_MS } from './showcase-timeline.ts';
import { BEAT, buildKindScript, DEMO_REST_MS, kindGhostAt, typeKeys } from './typed-asks.ts';

test('a request is typed character by character, and never takes long', () => {
  expect(typeKeys('')).toEqual([]);
  expect(typeKeys('👩 a')).toHaveLength(3);
  const long = typeKeys('An invitation to our summer party, with a map, a list of what to bring, and a form.');
  expect(long.at(-1)).toBe(BEAT.maxType);
  expect(long).toEqual(long.toSorted((one, other) => one - other));
});

test('an ask is typed, looked at and taken back; the next one follows', () => {
  const asks = ['ten chars!', ''];
  const script = buildKindScript(asks, [5000]);
  const [first, second] = script.beats;
  const at = (time: number) => kindGhostAt(script, asks, time);
  expect(first!.eraseFrom).toBe(first!.typeTo + 5000 + DEMO_REST_MS);
  expect(at(first!.typeFrom - 1)).toEqual({ text: '', resting: true });
  expect(at(first!.typeFrom + first!.keys[2]!)).toEqual({ text: 'ten', resting: false });
  expect(at(first!.typeTo)).toEqual({ text: 'ten chars!', resting: true });
  expect(at((first!.eraseFrom + first!.eraseTo) / 2)).toEqual({ text: 'ten c', resting: false });
  expect(at(first!.eraseTo)).toEqual({ text: '', resting: true });
  expect(second!.end - second!.start).toBe(Math.max(BEAT.lead + BEAT.rest, BEAT.watch) + BEAT.gap);
});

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
  expect(at(hold + 2 * eraseChar)).toBe('Write a po');
  expect(at(hold + 4 * eraseChar + gap - 1)).toBe('Write a ');
  expect(at(hold + 4 * eraseChar + gap + 2 * typeChar)).toBe('Write a pl');
  expect(at(script.total - 1)).toBe('Write a poe');
  expect([at(-1), at(2 * script.total)]).toEqual([at(script.total - 1), 'Write a poem']);
  expect(placeholderAt(placeholderScript([]), 5)).toEqual({ text: '', resting: true });
});

let frames: FrameRequestCallback[] = [];
let now = 0;
const pass = (ms: number): void => {
  now += ms;
  for (const frame of frames.splice(0)) frame(now);
};
beforeEach(() => {
  frames = [];
  vi.stubGlobal('requestAnimationFrame', (frame: FrameRequestCallback) => frames.push(frame));
  vi.stubGlobal('cancelAnimationFrame', () => void frames.splice(0));
});
afterEach(() => vi.unstubAllGlobals());

test('the placeholder keeps its place while nobody sees it, and stands whole while somebody looks at the field', () => {
  const loop = createPlaceholderLoop(['Write a poem', 'Write a plan'], false);
  const heard = vi.fn();
  loop.subscribe(heard);
  expect(frames).toEqual([]);
  loop.mount(true);
  while (loop.snapshot().ghost !== 'Write a pl') pass(16);
  loop.hold('offscreen', true);
  expect(frames).toEqual([]);
  loop.hold('offscreen', false);
  pass(60_000);
  expect(loop.snapshot().ghost).toBe('Write a pl');
  loop.hold('focus', true);
  expect(loop.snapshot()).toMatchObject({ ghost: 'Write a plan', resting: true, held: true });
  loop.hold('focus', false);
  expect(loop.snapshot()).toMatchObject({ ghost: 'Write a pl', resting: false, held: false });
  const calls = heard.mock.calls.length;
  while (!loop.snapshot().resting) pass(16);
  const moved = heard.mock.calls.length;
  pass(16);
  expect(moved).toBeGreaterThan(calls);
  expect(heard).toHaveBeenCalledTimes(moved);
});

test('for people who ask for less motion the first phrase stands there', () => {
  const loop = createPlaceholderLoop(['Write a poem', 'Write a plan'], true);
  loop.mount(true);
  expect(frames).toEqual([]);
  expect(loop.snapshot()).toMatchObject({ ghost: 'Write a poem', resting: true });
});

test.each([
  [0, false, 10_750 + TYPE_MS],
  [5, false, 10_750 + 5 * TYPE_MS],
  [5, true, 12_000 + 5 * TYPE_MS],
])('a showcase of %i typing steps, with a file: %s, takes %i ms', (steps, hasFile, duration) => {
  const { phases, duration: taken } = showcaseTimeline(steps, hasFile);
  expect(taken).toBe(duration);
  expect(phases.find(({ id }) => id === 'type-1')?.at).toBe(hasFile ? 1400 : 500);
});
