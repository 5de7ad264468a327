import { expect, test } from 'vitest';
import type { GridModel } from './grid-model.ts';
import {
  distinctColumnValues,
  formatGridFilter,
  gridFilterHidden,
  gridSortOrder,
  parseGridFilter,
} from './sort-and-filter.ts';

const column = (...texts: string[]): GridModel => ({
  text: texts.map((text) => [text]),
  formula: texts.map(() => []),
  locale: { decimal: '.' },
});
const sorted = (model: GridModel, dir: 'asc' | 'desc', zones = {}) =>
  gridSortOrder(model, { col: 0, dir }, zones).map((row) => model.text[row]![0]);

test('rows are sorted by value, with blanks behind in both directions', () => {
  const model = column('Head', '', '10', 'item 10', '9', 'item 2');
  expect(sorted(model, 'asc')).toEqual(['Head', '9', '10', 'item 2', 'item 10', '']);
  expect(sorted(model, 'desc')).toEqual(['Head', 'item 10', 'item 2', '10', '9', '']);
  expect(sorted(column('H', 'b', 'Apple', 'apple'), 'desc')).toEqual(['H', 'b', 'Apple', 'apple']);
});

test('totals and what is no data stay below', () => {
  expect(sorted(column('H', '3', 'sum', '1', 'foot'), 'asc', { footerRows: 1, notData: new Set([2]) })).toEqual(
    ['H', '1', '3', 'sum', 'foot'],
  );
});

test.each([
  ['2:a, b', { col: 2, keep: ['a', 'b'] }],
  ['2:', { col: 2, keep: [] }],
  ['2:,', { col: 2, keep: [''] }],
  ['2:a,', { col: 2, keep: ['a', ''] }],
  [':a', null],
  ['-1:a', null],
  ['1.5:a', null],
  ['a', null],
])('the filter "%s"', (text, filter) => {
  expect(parseGridFilter(text)).toEqual(filter);
  if (filter) expect(parseGridFilter(formatGridFilter(filter))).toEqual(filter);
});

test('a filter hides the data that it doesn’t keep', () => {
  const model = column('H', 'a', ' b ', '', 'a');
  expect(distinctColumnValues(model, 0)).toEqual(['a', 'b', '']);
  expect([...gridFilterHidden(model, { col: 0, keep: ['b', ''] })]).toEqual([1, 4]);
});
