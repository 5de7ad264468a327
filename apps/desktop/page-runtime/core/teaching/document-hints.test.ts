import { expect, test, vi } from 'vitest';
import { createDocHintPlayer, HINT_PACE, type HintPace, typedAt } from './document-hints.ts';

const pace: HintPace = { startMs: 400, titleCharMs: 30, bodyCharMs: 10, pauseMs: 200 };
const words = { title: 'Hello you🇩🇪', lines: ['ab', '', 'c', ''] };

test.each([
  [400, '', '', false],
  [401, 'H', '', false],
  [430, 'He', '', false],
  [669, 'Hello you', '', false],
  [670, 'Hello you🇩🇪', '', false],
  [900, 'Hello you🇩🇪', '', false],
  [901, 'Hello you🇩🇪', 'a', false],
  [1320, 'Hello you🇩🇪', 'ab', false],
  [1321, 'Hello you🇩🇪', 'ab\n\nc', true],
])('after %i ms', (elapsed, title, body, done) => {
  expect(typedAt(words, elapsed, pace)).toEqual({ title, body, done });
});

/** A player on a clock and a screen that the test moves. */
function player({ reduced = false, blank = true } = {}) {
  let time = 0;
  let frames: (() => void)[] = [];
  const painted: string[] = [];
  const onDone = vi.fn();
  const hints = createDocHintPlayer({
    now: () => time,
    frame: (run) => frames.push(run),
    paint: (css) => painted.push([...css.matchAll(/content: "(.*?)"/g)].map(([, text]) => text).join('|')),
    reduced: () => reduced,
    blank: () => blank,
    onDone,
  });
  const wait = (ms: number) => {
    time += ms;
    const due = frames;
    frames = [];
    for (const run of due) run();
    return painted.at(-1);
  };
  return { hints, wait, painted, onDone };
}

const plan = { title: 'Plan', lines: ['one', 'two'] };
const WHOLE = 'Plan|one\\a two';

test('the same words again go on, others begin anew, and writing shows them all', () => {
  const { hints, wait, painted, onDone } = player();
  hints.hold();
  expect(painted).toEqual(['|']);
  hints.words(plan);
  expect(wait(HINT_PACE.startMs + 1)).toBe('P|');
  hints.words({ ...plan });
  expect(wait(HINT_PACE.titleCharMs)).toBe('Pl|');
  hints.words({ ...plan, title: 'Idea' });
  expect(wait(HINT_PACE.startMs + 1)).toBe('I|');
  hints.words(plan);
  hints.finish();
  expect(painted.at(-1)).toBe(WHOLE);
  const count = painted.length;
  wait(10_000);
  expect([painted.length, hints.done, onDone.mock.calls.length]).toEqual([count, true, 1]);
});

test('the typing ends by itself', () => {
  const { hints, wait, onDone } = player();
  hints.words(plan);
  expect(wait(60_000)).toBe(WHOLE);
  wait(10);
  expect([hints.done, onDone.mock.calls.length]).toEqual([true, 1]);
});

test.each([{ reduced: true }, { blank: false }])('%o: the words are there at once', (state) => {
  const { hints, painted, onDone } = player(state);
  hints.hold();
  hints.words(plan);
  expect([painted, onDone.mock.calls.length]).toEqual([[WHOLE], 1]);
});

test('words that come after the person began to write are there at once', () => {
  const { hints, painted } = player();
  hints.finish();
  expect(painted).toEqual([]);
  hints.words({ title: 'a "b" \\', lines: [] });
  expect(painted).toHaveLength(1);
});
