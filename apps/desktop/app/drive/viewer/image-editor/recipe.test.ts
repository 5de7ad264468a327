/*
 * Checks the arithmetic behind cropping, colouring and resizing with plain numbers, without
 * decoding a picture. Tables pin exact results for single cases, and one sweep over handles and
 * distances checks the rules that a locked frame must keep. Crops are fractions of the picture,
 * from 0 to 1, until `cropPixels` or `outputSize` turns them into pixels.
 */
import { expect, test } from 'vitest';
import type { CropRect, FilterId } from '#shared/service/image-routes.ts';
import { applyColorMatrix, colorMatrixFor } from './color-matrix.ts';
import { CROP_HANDLES, type CropHandle, cropForAspect, cropPixels, dragCrop, WHOLE_PICTURE } from './crop.ts';
import { emptyRecipe, isDirty, outputSize, turned, withCrop, withSide } from './recipe.ts';

const rect = (x: number, y: number, w: number, h: number): CropRect => ({ x, y, w, h });
/**
 * Four decimals hide floating-point noise and let a sixth be written as 0.1667.
 */
const rounded = (crop: CropRect): number[] => [crop.x, crop.y, crop.w, crop.h].map((n) => Number(n.toFixed(4)));
const FRAME = rect(0.2, 0.2, 0.4, 0.4);

// The first crop runs past the right edge, so its width is cut from 50 to 25. The second starts on
// the edge and is moved back to 99 to keep one pixel.
test.each([
  [rect(0.75, 0, 0.5, 1), { left: 75, top: 0, width: 25, height: 50 }],
  [rect(1, 0.51, 0.001, 0.1), { left: 99, top: 26, width: 1, height: 5 }],
])('the pixels of %o lie inside the picture', (crop, pixels) => {
  expect(cropPixels(100, 50, crop)).toEqual(pixels);
});

// For a square, 3000 / 4000 gives the width 0.75, centred with 0.125 on either side. An aspect
// that isn't a positive number gives the whole picture.
test.each([
  [1, [0.125, 0, 0.75, 1]],
  [2, [0, 0.1667, 1, 0.6667]],
  [Number.NaN, [0, 0, 1, 1]],
  [-1, [0, 0, 1, 1]],
])('the largest frame of the aspect %d', (aspect, frame) => {
  expect(rounded(cropForAspect(4000, 3000, aspect))).toEqual(frame);
});

test.each<[CropHandle, number, number, number | null, number[]]>([
  ['move', 0.9, -0.9, null, [0.6, 0, 0.4, 0.4]],
  ['w', 0.9, 0.3, null, [0.56, 0.2, 0.04, 0.4]],
  ['ne', 0.9, -0.1, null, [0.2, 0.1, 0.8, 0.5]],
  ['se', 0.9, 0, 0.5, [0.2, 0.2, 0.4, 0.8]],
  ['nw', -0.1, 0, 1, [0.1, 0.1, 0.5, 0.5]],
  ['s', 0, 0.2, 1, [0.1, 0.2, 0.6, 0.6]],
  ['e', 0.9, 0, 0.5, [0.2, 0, 0.4, 0.8]],
])('%s dragged by %d, %d with the aspect %o', (handle, dx, dy, aspect, frame) => {
  expect(rounded(dragCrop(FRAME, handle, dx, dy, { aspect }))).toEqual(frame);
});

test('however a locked frame is dragged, it keeps its aspect and stays on the picture', () => {
  const ways = [-2, -0.3, 0, 0.15, 2];
  for (const handle of CROP_HANDLES) {
    for (const [dx, dy] of ways.flatMap((across) => ways.map((down) => [across, down] as const))) {
      const { x, y, w, h } = dragCrop(FRAME, handle, dx, dy, { aspect: 16 / 9, pictureAspect: 3 / 4 });
      // The fractions are scaled by the picture's 3:4 to get the aspect in pixels.
      expect((w * 3) / (h * 4), `${handle} ${dx} ${dy}`).toBeCloseTo(16 / 9);
      // The smallest of the four margins; the tolerance allows for rounding errors.
      expect(Math.min(x, y, 1 - x - w, 1 - y - h), `${handle} ${dx} ${dy}`).toBeGreaterThan(-1e-9);
    }
  }
});

// The fourth value, alpha, must come through untouched. Results stop at 0 and 255.
test.each<[object, FilterId, number[]]>([
  [{}, 'none', [200, 100, 20, 77]],
  [{ brightness: 500 }, 'none', [255, 150, 30, 77]],
  [{ contrast: 100 }, 'none', [250, 80, 0, 77]],
  [{ saturation: -100 }, 'none', [115, 115, 115, 77]],
  [{ warmth: -100 }, 'cool', [167, 98, 24, 77]],
  // The look comes last: no warmth is left in it.
  [{ warmth: 50 }, 'mono', [117, 117, 117, 77]],
])('%o with the look %s', (sliders, filter, result) => {
  const pixel = new Uint8ClampedArray([200, 100, 20, 77]);
  applyColorMatrix(pixel, colorMatrixFor({ ...emptyRecipe().adjust, ...sliders }, filter));
  expect([...pixel]).toEqual(result);
});

test('a size follows its link and the turns, and gives way to a new crop', () => {
  const natural = { width: 400, height: 200 };
  const half = withSide(emptyRecipe(), natural, 'width', 200, true);
  expect(outputSize(natural, turned(half, 90))).toEqual({ width: 100, height: 200 });
  expect(outputSize(natural, withSide(half, natural, 'height', 30, false))).toEqual({ width: 200, height: 30 });
  // Linked sides share one scale, capped here at 16,000 / 400 = 40.
  expect(outputSize(natural, withSide(half, natural, 'height', 1e9, true))).toEqual({
    width: 16_000,
    height: 8000,
  });
  expect(outputSize(natural, withCrop(half, FRAME))).toEqual({ width: 160, height: 80 });
  // Both ways back, the picture's own width and the whole frame, must leave the size null, or the
  // recipe would still count as dirty.
  const undone = [withSide(half, natural, 'width', 400, true), withCrop(half, WHOLE_PICTURE)];
  expect([half, ...undone].map(isDirty)).toEqual([true, false, false]);
});
