import { expect, test } from 'vitest';
import { memberOf, seriesOf } from './number-series.ts';

test.each([
  ['10 20 30', { first: 10, step: 10, decimals: 0 }],
  ['1.5 2 2.5', { first: 1.5, step: 0.5, decimals: 1 }],
  ['0.1 0.2 0.3', { first: 0.1, step: 0.1, decimals: 1 }],
  ['5 5', { first: 5, step: 0, decimals: 0 }],
  ['3 1 -1', { first: 3, step: -2, decimals: 0 }],
  ['1 2 4', null],
  ['7', null],
  ['1 two', null],
  ['1,5 2', null],
])('%s', (texts, series) => {
  expect(seriesOf(texts.split(' '))).toEqual(series);
});

test.each([
  ['1.5 2', '2.5'],
  ['2 1', '0'],
  ['1 -1', '-3'],
  ['001 002', '003'],
  ['098 099', '100'],
  ['01712345678 01712345678', '01712345678'],
  ['+4930100 +4930101', '+4930102'],
])('%s goes on with %s', (texts, next) => {
  expect(memberOf(seriesOf(texts.split(' '))!, 2)).toBe(next);
});

test('numbers of cards and accounts are too long to be counted on', () => {
  expect(seriesOf(['4000123412341234', '4000123412341234'])).toBeNull();
});
