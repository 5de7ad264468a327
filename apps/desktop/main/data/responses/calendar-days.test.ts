/*
 * Checks where days begin in different time zones, and how the figures drawn from answers depend
 * on them. The last test turns to amounts, which have to be read alike for the figures and for
 * sorting. Times are fixed, so nothing here depends on the current date.
 */
import { expect, test } from 'vitest';
import type { ResponseColumn } from '#shared/responses/columns.ts';
import { analyticsFromRows } from './analytics.ts';
import { calendarDays } from './calendar-days.ts';
import { placesOf } from './row-order.ts';

test('a day begins at its own first moment, also where the clocks change that night', () => {
  const begins = (timeZone: string, day: string) => new Date(calendarDays(timeZone).beginOf(day)).toISOString();
  expect(begins('UTC', '2026-03-01')).toBe('2026-03-01T00:00:00.000Z');
  expect(begins('Pacific/Kiritimati', '2026-03-01')).toBe('2026-02-28T10:00:00.000Z');
  expect(begins('Pacific/Pago_Pago', '2026-03-01')).toBe('2026-03-01T11:00:00.000Z');
  // An offset of 5:45 is found only because the search goes by quarters of an hour.
  expect(begins('Asia/Kathmandu', '2026-03-01')).toBe('2026-02-28T18:15:00.000Z');
  // There is no midnight on that day.
  expect(begins('Africa/Cairo', '2026-04-24')).toBe('2026-04-23T22:00:00.000Z');
  expect(calendarDays('No/Where').dayAt(0)).toBe(calendarDays().dayAt(0));
});

// At 23:30 UTC it is already 08:30 on the 25th in Tokyo. There, the answer from 16:00 UTC on the
// 18th falls on the 19th, and the week of seven days reaches back only to the 19th, which leaves 3
// of the 4 answers.
test('answers stand on the day that it was for whoever looks at them', () => {
  const now = Date.parse('2026-12-24T23:30Z');
  const rows = ['2026-12-24T23:20Z', '2026-12-24T10:00Z', '2026-12-18T16:00Z', '2026-12-18T10:00Z'].map(
    (at) => ({
      data: {},
      createdAt: new Date(at),
    }),
  );
  const figures = (timeZone: string) => {
    const { today, thisWeek, daily } = analyticsFromRows(rows, [], now, [], calendarDays(timeZone));
    return [today, thisWeek, ...daily.map(({ date, count }) => `${date}: ${count}`)];
  };
  expect(figures('UTC')).toEqual([2, 4, '2026-12-18: 2', '2026-12-24: 2']);
  expect(figures('Asia/Tokyo')).toEqual([
    1,
    3,
    '2026-12-18: 1',
    '2026-12-19: 1',
    '2026-12-24: 1',
    '2026-12-25: 1',
  ]);
});

test('amounts count as people write them', () => {
  const figuresOf = (...sums: string[]) => {
    const rows = sums.map((sum) => ({ data: { sum }, createdAt: new Date(0) }));
    const column = { name: 'sum', label: 'Sum', type: 'number' } as ResponseColumn;
    return analyticsFromRows(rows, [column], 0).fields[0];
  };
  // "none" is left out of the average: 336.5 over 5 amounts is 67.3. In "1.200 €" the point groups
  // thousands, while the comma in "850,50 €" is decimal.
  expect(figuresOf('7', '8', '9', '12,5', '300 €', 'none')).toMatchObject({ min: 7, max: 300, avg: 67.3 });
  expect(figuresOf('1.200 €', '850,50 €')).toMatchObject({ min: 850.5, max: 1200, avg: 1025.25 });
  // The list is in the expected order and goes in reversed; what is no amount comes last.
  const written = ['5', '7,5', '12,50 €', '1.200', '1.300,00', 'none'];
  expect(
    [...placesOf(written.toReversed(), 'asc')].sort(([, a], [, b]) => a - b).map(([value]) => value),
  ).toEqual(written);
});
