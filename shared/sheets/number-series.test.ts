import { expect, test } from 'vitest';
import { seriesOf } from './number-series.ts';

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
