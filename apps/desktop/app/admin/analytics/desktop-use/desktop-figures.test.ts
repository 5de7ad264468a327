/*
 * Pins how a change between two periods is worded and how countries are gathered into series.
 */
import { expect, test } from 'vitest';
import { changeVsPrev, countrySeries } from './desktop-figures.ts';

// Small numbers are told as a difference, larger ones in per cent. From 0 there is no percentage,
// and 0 after 0 says nothing.
test.each([
  [15, 10, '+5 vs the 30 days before'],
  [30, 20, '+50% vs the 30 days before'],
  [18, 20, '−10% vs the 30 days before'],
  [20, 20, 'same as the 30 days before'],
  [5, 0, 'all new vs the 30 days before'],
  [0, 0, null],
])('%i after %i', (now, before, text) => expect(changeVsPrev(now, before, 30)).toBe(text));

test('the largest countries are named, and all others add up', () => {
  const buckets: Record<string, number>[] = [
    { DE: 3, FR: 1, '?': 2, SE: 0 },
    { FR: 2, BR: 2, AT: 1 },
  ];
  // With two places, DE and FR are named, each with 3 in all. BR and AT add up to 3 on the second
  // day, and "?" stays apart from the others.
  const series = countrySeries(buckets, (code) => code.toLowerCase(), 2);
  expect(series.map(({ label, values }) => [label, ...values])).toEqual([
    ['de', 3, 0],
    ['fr', 1, 2],
    ['Other', 0, 3],
    ['Not recorded', 2, 0],
  ]);
  expect(countrySeries([{ '?': 1 }], String).map(({ label }) => label)).toEqual(['Not recorded']);
});
