import { expect, test } from 'vitest';
import { memberOf, plainText, seriesOf, writtenLike } from './number-series.ts';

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

test.each([
  ['1,50 1,75', '2,00'],
  ['1,200 1,300', '1,400'],
  ['0,125 0,250', '0,375'],
  ['١ ٢', '٣'],
  ["1'200 1'300", "1'400"],
  ['1.5 2', '2.5'],
  ['007 008', '009'],
])('what begins with %s goes on as it is written: %s', (texts, next) => {
  const begun = texts.split(' ').map((shown) => ({ shown, plain: plainText(shown) }));
  const series = seriesOf(begun.map(({ plain }) => plain))!;
  expect(writtenLike(begun, memberOf(series, 2))).toBe(next);
});
