/*
 * Checks which months, quarters and years are read out of short asks, with the present fixed in
 * January 2026 so that relative phrases have one answer. A table joins the results of
 * detectPeriods and detectYears into one string for each ask. Two further tests cover where
 * periodMentions finds a period in the text, and how long repeated pieces of text may take.
 */
import { expect, test } from 'vitest';
import { workedMs } from '../../../scripts/worked-ms.ts';
import { detectPeriods, periodMentions } from './periods.ts';
import { detectYears } from './years.ts';

/**
 * The month argument counts from 0. January makes "last month" and "last quarter" wrap round to 12
 * and 4.
 */
const JANUARY = new Date(2026, 0, 15);

// The months, quarters and years that an ask names in January 2026.
test.each([
  ['scans from March', '3;;'],
  ['photos with April', ';;'],
  ['April Johnson photos', ';;'],
  ['April Bank Statement.pdf', '4;;'],
  ['this may help', ';;'],
  ['bills for may, june', '5 6;;'],
  ['send june please', '6;;'],
  ['invoices from last month', '12;;'],
  ['the budget of last quarter', ';4;'],
  ['Q3 2025 and second quarter', ';2 3;2025'],
  ['the report of 09/2024', '9;;2024'],
  ['2019 and 1985 reports, 2019', ';;2019'],
  ['FY25 and FY24', ';;2025 2024'],
  ["class of '31, '32", ';;2031'],
  ['a $2000 quote', ';;'],
  ['invoice 2024-118 and 2023-2025', ';;2023 2025'],
  ['the year before last', ';;2024'],
  ['hóa đơn tháng năm 2024', '5;;2024'],
  ['hóa đơn các tháng năm ngoái', ';;2025'],
  ['lương T12, quý IV', '12;4;'],
  ['my T4 slip', ';;'],
  ['thang muoi mot nam ngoai', '11;;2025'],
  ['tháng ba năm trước', '3;;2025'],
  ['ba năm trước', ';;'],
])('%s', (text, expected) => {
  const { months, quarters } = detectPeriods(text, JANUARY);
  // The parts are months, quarters and years in this order, so ";4;" is the fourth quarter alone.
  const read = [months, quarters, detectYears(text, JANUARY)].map((values) => values.join(' '));
  expect(read.join(';')).toBe(expected);
});

test('a month is mentioned once, whichever languages know it, and lies where it was typed', () => {
  const text = 'Rechnung März 2025, tháng 9, 10/2024, Q1';
  const mentions = periodMentions(text, ['de', 'vi', 'en']).map(
    ({ start, end, kind, value, year }) =>
      `${text.slice(start, end)}: ${kind} ${value}${year ? ` of ${year}` : ''}`,
  );
  // "März" is typed first but comes last: the periods of the given languages are added after those
  // of the module's own patterns.
  expect(mentions).toEqual(['tháng 9: month 9', '10/2024: month 10 of 2024', 'Q1: quarter 1', 'März: month 3']);
});

test('hostile text takes no longer than its length', () => {
  const began = workedMs();
  for (const piece of [' ', 'may ', 'năm ', '1 ', '9/', 'T1 ', "'", 'tháng ']) {
    const text = piece.repeat(40_000 / piece.length);
    detectPeriods(text, JANUARY);
    detectYears(text, JANUARY);
  }
  expect(workedMs() - began).toBeLessThan(4000);
});
