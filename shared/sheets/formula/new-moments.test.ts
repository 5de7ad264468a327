import { expect, test } from 'vitest';
import type { GridNumberFormat } from '../../page/format/document-values.ts';
import { dateSerial } from './date-serials.ts';
import { newMoment } from './new-moments.ts';
import type { ShownCell } from './written-days.ts';

const MARCH_22 = 46_103;

/** Written into a column; those with a number come from a workbook. */
test.each<[text: string, near: ShownCell[], number: number | null, kind?: GridNumberFormat]>([
  ['22/03/2026', [['20/03/2026', 46_101]], MARCH_22],
  ['22.3.26', [['20.3.26', 46_101]], MARCH_22],
  ['3/22/2026', [['Friday, March 20, 2026', 46_101]], MARCH_22],
  ['2026-03-22', [['20-Mar', 46_101]], MARCH_22],
  // Where days are texts, they stay so.
  ['22/03/2026', [['20/03/2026'], ['Date']], null],
  [
    '22/03/2026',
    [
      ['12,50 €', 12.5],
      ['1.250', 1250],
    ],
    null,
  ],
  ['22/03/2026 in Rome', [['20/03/2026', 46_101]], null],
  ['9:30', [['20/03/2026', 46_101]], null],
  ['9:30', [['8:15', 0.34375]], 9.5 / 24],
  ['102:30', [['8:15', 0.34375]], 102.5 / 24],
  ['22/03/2026', [], MARCH_22, 'date'],
  ['22/03/2026 12:00', [], MARCH_22 + 0.5, 'datetime'],
  ['9:30', [], 9.5 / 24, 'time'],
  ['9:30', [], null, 'date'],
  ['22/03/2026', [], null, 'time'],
  ['22/03/2026', [['20/03/2026', 46_101]], null, 'currency'],
  ['22/03/2026', [['20/03/2026', 46_101]], null, 'text'],
])('"%s" below %j counts as %s where the format is %s', (text, near, number, kind) => {
  expect(newMoment(text, { near, kind, order: 'month' })).toBe(number);
});

test.each(['5/3', '5.3.', '5-Mar', '5 March', 'March 5'])('among days, "%s" is one of this year', (text) => {
  const thisYear = dateSerial(new Date().getFullYear(), 3, 5);
  expect(newMoment(text, { near: [], kind: 'date', order: 'day' })).toBe(thisYear);
  expect(newMoment(text, { near: [['20/03/2026', 46_101]], order: 'month' })).toBe(thisYear);
  // It may be a fraction, or a name.
  expect(newMoment(text, { near: [['1/2', 0.5]], hadNumber: true, order: 'day' })).toBeNull();
});

test.each(['1/2', '24/7', '1.2.26', '10-11-12', '3 May'])(
  '"%s" may be something else, and is no day below amounts that have one above them',
  (text) => {
    const invoice: ShownCell[] = [['950'], ['open'], ['20/03/2026', 46_101]];
    expect(newMoment(text, { near: invoice, order: 'day' })).toBeNull();
    expect(newMoment(text, { near: invoice.slice(1), order: 'day' })).not.toBeNull();
  },
);

test.each(['Mark 5', '5 Marble', 'Decent 10'])('"%s" is no day anywhere', (text) => {
  expect(newMoment(text, { near: [], kind: 'date', order: 'day' })).toBeNull();
});

test.each([
  ['22/03/2026', MARCH_22],
  ['22.3.26', null],
  ['22-3-26', null],
])('"%s" that takes the place of an amount counts as %s', (text, number) => {
  expect(newMoment(text, { near: [['12,50', 12.5]], hadNumber: true, order: 'day' })).toBe(number);
});

test('where a text comes from tells more of its days than the column that it comes into', () => {
  const near: ShownCell[] = [['3/20/2026', 46_101]];
  expect(newMoment('5/3/2026', { near, order: 'month' })).toBe(46_145);
  expect(newMoment('5/3/2026', { near, order: 'month', from: 'day' })).toBe(46_086);
});
