/*
 * Checks that a picture's adjustment is read from its attribute with bad parts ignored and numbers
 * clamped, turned into a filter, and written back.
 */
import { expect, test } from 'vitest';
import { AS_IT_IS, adjustAttr, adjustFilter, parseAdjust } from './picture-adjust.ts';

test.each([
  ['o:150;b:-300;r:neon', { ...AS_IT_IS, b: -100 }, 'brightness(0)'],
  [' b : 20 ; r : sepia ;x:1', { ...AS_IT_IS, b: 20, r: 'sepia' }, 'brightness(1.2) sepia(.85)'],
  ['o:Infinity;b:;c:ten', AS_IT_IS, ''],
  ['o:0;c:-50;r:dark', { o: 0, b: 0, c: -50, r: 'dark' }, 'contrast(0.5) brightness(.6) saturate(.8)'],
])('"%s"', (written, read, filter) => {
  const adjustment = parseAdjust(written);
  expect(adjustment).toEqual(read);
  expect(adjustFilter(adjustment)).toBe(filter);
  // The attribute leaves out default values, so reading it again has to fill them in.
  expect(parseAdjust(adjustAttr(adjustment))).toEqual(adjustment);
});

test('a picture that is shown as it is needs no attribute', () => expect(adjustAttr(AS_IT_IS)).toBe(''));
