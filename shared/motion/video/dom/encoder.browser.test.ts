/*
 * Holds the two converters of the encoder against each other and against known values. Each case
 * fills a picture of 4 by 4 dots with one colour, converts it straight from red, green and blue,
 * then builds the planes a JPEG would have for it and converts those.
 */
import { expect, test } from 'vitest';
import { convertPlanes, limitedPlanes } from './encoder.ts';

/** Light, blue and red as players expect them of BT.709 in its limited range. */
test.each([
  ['white', [255, 255, 255], [235, 128, 128]],
  ['black', [0, 0, 0], [16, 128, 128]],
  ['red', [255, 0, 0], [63, 102, 240]],
  ['green', [0, 255, 0], [173, 42, 26]],
  ['blue', [0, 0, 255], [32, 240, 118]],
  ['a dark teal', [20, 82, 61], [74, 125, 102]],
] as const)('%s has the same colour by both ways', (_name, [r, g, b], expected) => {
  const dots = Uint8ClampedArray.from({ length: 4 * 16 }, (_, at) => [r, g, b, 255][at % 4]!);
  const direct = limitedPlanes(dots, 4, 4);
  expect([direct[0], direct[16], direct[20]]).toEqual(expected);

  // As a JPEG holds it.
  const light = 0.299 * r + 0.587 * g + 0.114 * b;
  const jpeg = new Uint8Array(24);
  jpeg.fill(Math.round(light), 0, 16);
  jpeg.fill(Math.min(255, Math.round(128 + (b - light) / 1.772)), 16, 20);
  jpeg.fill(Math.min(255, Math.round(128 + (r - light) / 1.402)), 20);
  const converted = convertPlanes(jpeg, 4, 4);
  // First and last light, first blue, last red; rounding twice may cost 2.
  for (const at of [0, 15, 16, 23]) expect(Math.abs(converted[at]! - direct[at]!)).toBeLessThanOrEqual(2);
});
