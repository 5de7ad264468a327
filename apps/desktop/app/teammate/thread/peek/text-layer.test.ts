import { expect, test } from 'vitest';
import { boxesOf, shareAt } from './hit-boxes.ts';
import { logicalOrder, type TextLayer, type TextRun } from './text-layer.ts';

/** Pieces as they are drawn from left to right; those in capitals read from right to left. */
const read = (drawn: string) => {
  const items = drawn.split('|').map((str) => ({ str, dir: /[A-Z]/.test(str) ? 'rtl' : 'ltr' }));
  return logicalOrder(items)
    .map(({ str }) => str)
    .join('|');
};

test.each([
  ['one| |two', 'one| |two'],
  ['YAD| |DOOG', 'DOOG| |YAD'],
  // A number within keeps its own order.
  ['EGAP| |12|-|34| |EES', 'EES| |12|-|34| |EGAP'],
  ['see |YAD| |DOOG| now', 'see |DOOG| |YAD| now'],
  // As many letters of both kinds: a line that reads from right to left.
  ['abcd| |DCBA', 'DCBA| |abcd'],
  [' |ABC| ', ' |ABC| '],
])('%s reads %s', (drawn, logical) => {
  expect(read(drawn)).toBe(logical);
});

const run = (start: number, end: number, page: number, more: Partial<TextRun> = {}): TextRun => {
  const place = { ox: 0.1, oy: 0.5, ax: 0.4, ay: 0, ux: 0, uy: -0.1 };
  return { start, end, page, ...place, rtl: false, font: 'serif', ...more };
};
const LAYER: TextLayer = {
  text: 'abcdefgh\n\nabcd\n\n\n\n',
  runs: [run(0, 4, 1), run(4, 8, 1, { rtl: true }), run(10, 14, 2, { ax: 0, ay: -0.4, ux: -0.1, uy: 0 })],
  pageStart: [0, 10, 16],
  partial: false,
};

test.each<[start: number, end: number, page: number, boxes: [x: number, y: number, w: number, h: number][]]>([
  [1, 3, 1, [[0.2, 0.4, 0.2, 0.12]]],
  // Over two runs, the second of which reads the other way.
  [
    2,
    5,
    1,
    [
      [0.3, 0.4, 0.2, 0.12],
      [0.4, 0.4, 0.1, 0.12],
    ],
  ],
  // Written upwards.
  [10, 12, 2, [[0, 0.3, 0.12, 0.2]]],
  [8, 9, 1, []],
  [17, 18, 3, []],
])('the text from %i to %i lies on page %i at %j', (start, end, page, boxes) => {
  const found = boxesOf(LAYER, start, end);
  const rounded = found.boxes.map(({ x, y, w, h }) =>
    [x, y, w, h].map((share) => Math.round(share * 1000) / 1000),
  );
  expect({ page: found.page, boxes: rounded }).toEqual({ page, boxes });
});

test('without a canvas to measure on, characters are of one width', () => {
  expect([-1, 0, 1, 4, 9].map((index) => shareAt('abcd', index, 'serif'))).toEqual([0, 0, 0.25, 1, 1]);
});
