/*
 * Checks the two helpers that shape visit figures, each with small lists whose sums can be
 * followed by hand. A fixed instant takes the place of the clock, so the expected days don't move.
 */
import { expect, test } from 'vitest';
import { fillDays, mergeRanked } from './series.ts';

/** Late in the evening west of Greenwich: the service's next day has begun. */
const NOW = Date.parse('2026-03-02T22:30:00-05:00');

test('there is a point for every day, and the last one is today as the service counts', () => {
  const daily = [
    { date: '2026-03-02T01:00:00Z', views: 2, unique: 1 },
    { date: '2026-03-02T23:00:00Z', views: 3, unique: 1 },
    { views: 99, unique: 99 },
  ];
  // 2.9 is floored to two days, and the two rows of 2 March add up to 2 + 3 views.
  expect(fillDays(daily, 2.9, NOW)).toEqual([
    { date: '2026-03-02', views: 5, unique: 2 },
    { date: '2026-03-03', views: 0, unique: 0 },
  ]);
  expect([0, 0.5, Number.NaN].map((range) => fillDays([], range, NOW).length)).toEqual([1, 1, 1]);
});

test('ranked lists become one', () => {
  const lists = [
    [
      { key: 'a', label: 'Ann', views: 2 },
      { key: 'b', views: 4 },
    ],
    [
      { key: 'a', label: 'Other', views: 2 },
      { key: 'c', views: 0 },
    ],
  ];
  expect(mergeRanked(lists).map(({ label, views }) => [label, views])).toEqual([
    ['Ann', 4],
    ['b', 4],
  ]);
  // Without the clamp to 0, slice(0, -1) would keep Ann.
  expect([mergeRanked(lists, 1).length, mergeRanked(lists, -1).length]).toEqual([1, 0]);
});
