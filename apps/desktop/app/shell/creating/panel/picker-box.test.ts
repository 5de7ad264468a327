/*
 * Checks that `pickerBox` stays within the window's width and opens towards the roomier side.
 */
import { expect, test } from 'vitest';
import { pickerBox } from './picker-box.ts';

const WINDOW = { innerWidth: 1000, innerHeight: 800 };

// First row: 1000 - 16 - (900 + 320) = -236, so left becomes 664.
test.each([
  ['near the right edge it moves in', { left: 900, top: 100, bottom: 130 }, { left: 664, top: 130 }],
  ['at the left edge it stays', { left: 0, top: 100, bottom: 130 }, { left: 0, top: 130 }],
  ['low in the window it opens upwards', { left: 0, top: 600, bottom: 630 }, { left: 0, bottom: 200 }],
])('%s', (_, anchor, box) => {
  expect(pickerBox(anchor, WINDOW)).toEqual(box);
});
