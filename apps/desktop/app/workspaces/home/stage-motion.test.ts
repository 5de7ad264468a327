import { expect, test } from 'vitest';
import { follow, headlinePieces, pointerIn, reelGlide, scrollAway, stagePose } from './stage-motion.ts';

test.each([
  [[0, 0, 0], { rx: 3, ry: 4, y: 0, gx: 0, gy: 0, sx: 0.5, sy: 0.5 }],
  [[0, 0, 0, true], { rx: 3, ry: -4, y: 0, gx: 0, gy: 0, sx: 0.5, sy: 0.5 }],
  [[1, 1, 1], { rx: 15.5, ry: -2, y: -28, gx: -22, gy: 2, sx: 1, sy: 1 }],
  [[5, Number.NaN, 0], { rx: 3, ry: -2, y: 0, gx: -22, gy: 0, sx: 1, sy: 0.5 }],
] as [Parameters<typeof stagePose>, object][])('the stage for %j', (given, pose) => {
  expect(stagePose(...given)).toEqual(pose);
});

test('the pointer has a place in every box', () => {
  const box = { left: 100, top: 0, width: 200, height: 100 };
  expect(pointerIn(0, 50, box)).toEqual({ px: -1, py: 0 });
  expect(pointerIn(250, 500, box)).toEqual({ px: 0.5, py: 1 });
  expect(pointerIn(250, 50, { ...box, width: 0 })).toEqual({ px: 0, py: 0 });
});

test('the reel glides as far as it has room, and the stage goes away with the scroll', () => {
  const glides = [reelGlide(100, 500), reelGlide(1000, 500), reelGlide(1000, 40), reelGlide(100, 500, -1)];
  expect([...glides, reelGlide(100, Number.NaN)]).toEqual([-30, -160, -40, 30, 0]);
  expect([scrollAway(210), scrollAway(1000), scrollAway(0, 0)]).toEqual([0.5, 1, 1]);
});

test('two short frames go as far as one long one', () => {
  const [short, long] = [follow(8), follow(16)];
  expect(1 - (1 - short) ** 2).toBeCloseTo(long, 10);
  expect([follow(0), follow(Number.NaN)]).toEqual([0, 0]);
  expect(follow(110)).toBeCloseTo(0.632, 3);
});

test('a headline lands in eight pieces at most', () => {
  expect(headlinePieces('  ')).toEqual([]);
  expect(headlinePieces(' Hello ')).toEqual(['Hello']);
  expect(headlinePieces('a b c d e f g h i j')).toEqual(['a', 'b', 'c', 'd', 'e', 'f', 'g', 'h i j']);
});
