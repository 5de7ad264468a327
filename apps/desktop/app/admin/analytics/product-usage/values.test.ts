/*
 * Pins down the edges of the sheet's figures: where rounding tips a duration into the next unit,
 * and how a missing value differs from 0.
 */
import { expect, test } from 'vitest';
import { filledPart, fmtMs, num } from './values.ts';

// 59_500 ms round to 60 seconds, which are no longer below 60 and so read as a minute.
test.each([
  [59_499, '59s'],
  [59_500, '1m'],
  [90_000, '2m'],
  [3_570_000, '1h 0m'],
  [null, '—'],
  [Number.NaN, '—'],
])('%s ms is %s', (ms, text) => expect(fmtMs(ms)).toBe(text));

test('what is missing is no 0, and what is 0 is still on the scale', () => {
  expect([num(undefined, '%'), num(0, '%'), num(3)]).toEqual(['—', '0%', '3']);
  expect([filledPart(0, 50), filledPart(0, 0), filledPart(25, 50)]).toEqual([1, 0, 50]);
});
