/*
 * Checks the order that sortRows gives and the shares and widths that steps works out. Both tests
 * build their ads with one helper that starts from zeros, so each names just the figures that
 * matter to it.
 */
import { expect, test } from 'vitest';
import { type AdRow, sortRows, steps } from './ad-rows.ts';

const ad = (name: string, about: Partial<AdRow> = {}): AdRow => ({
  campaign: 'c',
  ad: name,
  landings: 0,
  signups: 0,
  qualified: 0,
  returned: 0,
  returnBase: 0,
  perQualifiedCents: null,
  ...about,
});

test('ads without a cost, and those whose people can’t be judged yet, come last', () => {
  const ads = [
    ad('b'),
    ad('a'),
    ad('dear', { perQualifiedCents: 900, returnBase: 4 }),
    ad('busy', { signups: 3, returned: 1, returnBase: 2 }),
    ad('cheap', { perQualifiedCents: 4 }),
  ];
  // By cost, the three without one tie at infinity, and sign-ups then put “busy” first and the
  // name puts “a” before “b”. By return, “busy” has 1 of 2, “dear” has 0 of 4, and those with an
  // empty base count as -1, below a real zero.
  const order = (sort: 'cost' | 'returned') => sortRows(ads, sort).map((row) => row.ad);
  expect(order('cost')).toEqual(['cheap', 'dear', 'busy', 'a', 'b']);
  expect(order('returned')).toEqual(['busy', 'dear', 'a', 'b', 'cheap']);
  // The list that was given must keep its order.
  expect(ads[0]!.ad).toBe('b');
});

test('each step has its share of the right base, or none', () => {
  const said = (row: AdRow) => steps(row).map(({ share, width }) => [share, width]);
  expect(said(ad('a'))).toEqual([
    ['', 0],
    ['', 0],
    ['', 0],
    ['nobody past day 7 yet', 0],
  ]);
  // Widths are measured against the 200 landings: 29 is 14.5% and rounds up to 15, 1 is 0.5% and
  // gives 1, 3 is 1.5% and gives 2. The shares use the base of each step instead, so 1 of 29 reads
  // 3%.
  expect(said(ad('a', { landings: 200, signups: 29, qualified: 1, returned: 3, returnBase: 6 }))).toEqual([
    ['', 100],
    ['15% of landings', 15],
    ['3% of sign-ups', 1],
    ['50% of 6 past day 7', 2],
  ]);
});
