/*
 * Checks how strokes become path data and how a drawing is scaled and placed in the signature
 * frame.
 */
import { expect, test } from 'vitest';
import { SIGN_H, SIGN_W } from '../documents/signature-line.ts';
import { fitStrokes, strokePath } from './pen-strokes.ts';

const points = (...pairs: [number, number][]) => pairs.map(([x, y]) => ({ x, y }));

test.each([
  [points([10, 20]), 'M10 20 L10.6 20.6'],
  [points([0, 0], [10, 0], [20, 10]), 'M0 0 Q10 0 15 5 L20 10'],
  [[], ''],
])('a stroke becomes a line', (stroke, path) => {
  expect(strokePath(stroke)).toBe(path);
});

test('a drawing fits its frame and rests on the line', () => {
  const wide = fitStrokes([points([100, 300], [5000, 300])]).flat();
  expect(wide).toEqual(points([8, SIGN_H - 8], [SIGN_W - 8, SIGN_H - 8]));
  // A reach of 10 is enlarged only up to MAX_FIT_SCALE, which is 2, so it becomes 20: from 8 to
  // 28.
  expect(fitStrokes([points([0, 0], [10, 10])]).flat()).toEqual(points([8, SIGN_H - 28], [28, SIGN_H - 8]));
});
