/*
 * Checks how dates are grouped, sorted and written out, and that the real list of updates fits
 * those rules.
 */
import { expect, test } from 'vitest';
import { formatDay, orderedDays } from './dated-entries.ts';
import { UPDATES } from './updates.ts';

test('entries stand by day, the newest first; what has no such date is left out', () => {
  const dates = [
    '2026-11',
    '2026-12-01',
    '2026',
    '2026/12/02',
    '2026-11-30',
    '2026-1',
    '2026-12-01',
    '2026-12',
  ];
  // `place` is the index in the list above, so the result shows that 1 and 6 share a day in their
  // old order. A bare month sorts below its own days, being a prefix of them.
  const days = orderedDays(dates.map((date, place) => ({ date, place })));
  expect(days.map(({ date, entries }) => [date, ...entries.map(({ place }) => place)])).toEqual([
    ['2026-12-01', 1, 6],
    ['2026-12', 7],
    ['2026-11-30', 4],
    ['2026-11', 0],
  ]);
});

// Underscores make `Intl` throw, so the last case gets the date back unchanged.
test.each([
  ['2026-12-01', 'en', 'December 1, 2026'],
  ['2026-12', 'en', 'December 2026'],
  ['2026-12-01', 'de', '1. Dezember 2026'],
  ['2026-12-01', 'no_such_language', '2026-12-01'],
])('%s in %s is %s', (date, locale, text) => expect(formatDay(date, locale)).toBe(text));

test('every update has a day of its own to stand under', () => {
  // Fails as soon as an update has a date of another shape, which the page would drop without a
  // word.
  expect(orderedDays(UPDATES).flatMap(({ entries }) => entries).length).toBe(UPDATES.length);
});
