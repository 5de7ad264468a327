/*
 * Pins how the sheets write counts, dollars, shares, changes and days, mostly at the values where
 * the form changes.
 */
import { expect, test } from 'vitest';
import { labelFor } from './labels.ts';
import { fmtCompact, fmtUsd, roundHalfUp, shortDay } from './numbers.ts';
import { delta, rate } from './rates.ts';
import { filledOf } from './track.tsx';

// 9999 is below ten thousand and so keeps one decimal, which rounds to 10.0K; from 10,000 on there
// is none.
test.each([
  [999, '999'],
  [1000, '1.0K'],
  [9999, '10.0K'],
  [10_000, '10K'],
  [15_000_000, '15M'],
  [Number.NaN, '—'],
  [undefined, '—'],
])('%s is written %s', (count, text) => expect(fmtCompact(count)).toBe(text));

// Decimals follow the size: 0.0123 gets three and 0.005 four, so two digits remain. 1.005 times
// 100 falls just short of 100.5 in binary, which roundHalfUp evens out before it rounds.
test.each([
  [0, '$0'],
  [0.000_05, '<$0.0001'],
  [0.0123, '$0.012'],
  [0.005, '$0.0050'],
  [0.5, '$0.50'],
  [1.005, '$1.01'],
  [3.456, '$3.46'],
  [1234.5, '$1,235'],
  [null, '—'],
])('%s dollars are written %s', (dollars, text) => expect(fmtUsd(dollars)).toBe(text));

test.each([
  [29, 200, '15%'],
  [1, 300, '<1%'],
  [0, 7, '0%'],
  [3, 0, null],
])('%i of %i is %s', (k, n, pct) => expect(rate(k, n).pct).toBe(pct));

test.each([
  [0, undefined, 'nothing in either period'],
  [5, 0, 'new — none the period before'],
  [102, 100, 'about the same as the period before'],
  [103, 100, 'up 3% on the period before'],
  [50, 100, 'down 50% on the period before'],
])('%s after %s: %s', (now, before, text) => expect(delta(now, before).text).toBe(text));

test('halves go up, days are the same everywhere, and a stranger’s word is no word of ours', () => {
  // -2.5 goes to -2, since up means towards the larger number, not away from zero.
  expect([roundHalfUp(0.145, 2), roundHalfUp(-2.5)]).toEqual([0.15, -2]);
  expect([shortDay('2026-03-01'), shortDay('2026-03-01T23:59:59Z'), shortDay('?')]).toEqual([
    '1 Mar',
    '1 Mar',
    '?',
  ]);
  expect(labelFor({ doc: 'Docs' }, 'constructor')).toBe('constructor');
  // A count above 0 gets at least the minimum of 2; a count of 0 or a whole of 0 gets nothing.
  expect([filledOf(1, 1000, 2), filledOf(0, 1000, 2), filledOf(1, 0, 2)]).toEqual([2, 0, 0]);
});
