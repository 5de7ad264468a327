/*
 * Checks that whole numbers from 1 to 90 are read and everything else gives 7.
 */
import { expect, test } from 'vitest';
import { intCodec } from './url-state.ts';

test.each([
  ['30', 30],
  ['90', 90],
  ['91', 7],
  ['0', 7],
  ['1.5', 7],
  ['1e1', 7],
  [' 30', 7],
  ['', 7],
  [null, 7],
])('%j days are %i', (text, days) => {
  expect(intCodec(7, 1, 90).read(text)).toBe(days);
});
