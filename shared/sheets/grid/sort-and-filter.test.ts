import { expect, test } from 'vitest';
import { gridLocaleForLang } from './grid-locale.ts';
import type { GridModel } from './grid-model.ts';
import {
  blockToSort,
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

test.each([
  [
    'with points',
    ['01.02.2026', '31.12.25', '15.01.2026 9:30', '15.01.2026 14:00', 'open', '2. 2. 2026', ''],
    [1, 2, 3, 0, 5, 4, 6],
  ],
  ['with the month first', ['12/31/2025', '1/2/2026', '1/15/2025'], [2, 0, 1]],
  ['with the day first', ['31/12/2025', '1/2/2026', '2/1/2026'], [0, 2, 1]],
  [
    'with the day of the week',
    ['Sunday, March 22, 2026', 'Monday, April 6, 2026', 'Friday, May 1, 2026'],
    [0, 1, 2],
  ],
  ['by the name of the month', ['5 April 2026', 'Mar 7, 2026', '20-Jan-2026'], [2, 1, 0]],
  ['from a workbook, too', ['05.01.2026', '46026', '46028'], [1, 0, 2]],
  [
    'with the year first, beside others',
    ['31.12.2025', '2026-01-03', '01/04/2026', '2026-01-02 9:30', '2/1/2026'],
    [0, 3, 1, 2, 4],
  ],
  ['typed below those of a workbook', ['2026-01-05', '46026', '46028', '2026-01-06'], [1, 0, 2, 3]],
  ['with hyphens', ['03-02-2026', '15-01-2026', '01-03-2026'], [1, 0, 2]],
  [
    'but not numbers that only look like days',
    ['2026-07-32', '2026-07-04', '46026', '2026-07-33'],
    [2, 1, 0, 3],
  ],
  ['with points and short years', ['23.10.27', '3.5.27', 'open', '1.4.27', '1.8.27'], [3, 1, 4, 0, 2]],
  ['but not sections', ['1.2.10', '1.2.3', '1.10.1'], [1, 0, 2]],
  ['but not sections that end with a point', ['2.1.', '1.2.', '1.10.'], [1, 2, 0]],
  ['with short years', ['31-03-26', '01-04-26', '02-02-26'], [2, 0, 1]],
  ['no days, but shelves,', ['10-02-03', '20-01-01', '02-12-01', '10-01-05'], [2, 3, 0, 1]],
  ['with short years in front', ['26-04-01', '26-03-31', '25-12-02'], [2, 1, 0]],
  ['without a year', ['12. März', '5. März', '20. Februar'], [2, 1, 0]],
  ['in another language', ['5 Mai 2026', '12. März 2026', '20. Februar 2027'], [1, 0, 2]],
])('days go by the calendar: %s', (_how, texts, order) => {
  const model = { ...column('Day', ...texts), locale: gridLocaleForLang('de') };
  expect(sorted(model, 'asc').slice(1)).toEqual(order.map((at) => texts[at]));
});

test('totals and what is no data stay below', () => {
  expect(sorted(column('H', '3', 'sum', '1', 'foot'), 'asc', { footerRows: 1, notData: new Set([2]) })).toEqual(
    ['H', '1', '3', 'sum', 'foot'],
  );
});

test.each([
  ['in the list', 1, ['H', '1', '2', '3', 'sum', '', 'note', 'also', 'pad']],
  ['in its head', 0, ['H', '1', '2', '3', 'sum', '', 'note', 'also', 'pad']],
  ['in the total', 4, ['H', '1', '2', '3', 'sum', '', 'note', 'also', 'pad']],
  ['below the total', 6, ['H', '3', '1', '2', 'sum', 'also', 'note', '', 'pad']],
  ['in a spare row', 8, ['H', '3', '1', '2', 'sum', 'also', 'note', '', 'pad']],
])('a total keeps the rows that it adds up, also with others below it: sorted %s', (_, row, wanted) => {
  const model = column('H', '3', '1', '2', 'sum', '', 'note', 'also', 'pad');
  const zones = blockToSort({ notData: new Set([4, 8]) }, row, model.text.length);
  expect(sorted(model, 'asc', zones)).toEqual(wanted);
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

test('amounts with commas can be chosen, too: a filter knows them by their numbers', () => {
  const model = column('H', '12,50', '1,200', 'Rome, Oslo', '12.5', '9');
  expect(distinctColumnValues(model, 0)).toEqual(['12.5', '1200', 'Rome, Oslo', '9']);
  expect([...gridFilterHidden(model, parseGridFilter('0:12.5,9')!)]).toEqual([2, 3]);
});
