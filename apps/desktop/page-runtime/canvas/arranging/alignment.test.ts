/*
 * Checks the geometry with plain rectangles and no page. The helpers build boxes and turn each
 * answer into a pair of numbers, so a test reads as input boxes against the way each must go, in
 * the order they were given.
 */
import { expect, test } from 'vitest';
import { alignDeltas, distributeDeltas, flipScale } from './alignment.ts';

const slide = { x: 0, y: 0, w: 1000, h: 500 };
const box = (x: number, y: number, w = 100, h = 50) => ({ x, y, w, h });
const ways = (deltas: { dx: number; dy: number }[]) => deltas.map(({ dx, dy }) => [dx, dy]);

test('one box is lined up with the slide, several with each other', () => {
  expect(ways(alignDeltas([box(10, 10)], 'center', slide))).toEqual([[440, 0]]);
  const three = [box(100, 0), box(300, 40, 200), box(200, 20)];
  // Together the three reach from x 100 to 500, so the first goes 500 - 100 - 100 = 300.
  expect(ways(alignDeltas(three, 'right', slide))).toEqual([
    [300, 0],
    [0, 0],
    [200, 0],
  ]);
  // The common height is 90, so a box of 50 belongs at (90 - 50) / 2 = 20.
  expect(ways(alignDeltas(three, 'middle', slide))).toEqual([
    [0, 20],
    [0, -20],
    [0, 0],
  ]);
  expect(alignDeltas([], 'left', slide)).toEqual([]);
});

test('boxes between the first and the last get equal gaps, whatever order they are given in', () => {
  // 1000 less 300 of boxes leaves two gaps of 350; the box at 100 goes to 450.
  expect(ways(distributeDeltas([box(900, 0), box(0, 0), box(100, 0)], 'h'))).toEqual([
    [0, 0],
    [0, 0],
    [350, 0],
  ]);
  // The wide one in the middle has to cover a little of both.
  expect(ways(distributeDeltas([box(0, 0), box(110, 0, 400), box(200, 0)], 'h'))[1]).toEqual([-160, 0]);
  // Fewer than three boxes have nothing between them to spread.
  expect(ways(distributeDeltas([box(0, 0), box(0, 400)], 'v'))).toEqual([
    [0, 0],
    [0, 0],
  ]);
});

// Mirroring back to 1 on both axes leaves the empty text.
test.each([
  ['', 'h', '-1 1'],
  ['2', 'v', '2 -2'],
  ['-1 1', 'h', ''],
  ['1 -0.5', 'v', '1 0.5'],
  ['none', 'v', '1 -1'],
] as const)('a scale of "%s" mirrored on %s is "%s"', (scale, axis, mirrored) => {
  expect(flipScale(scale, axis)).toBe(mirrored);
});
