/*
 * Pins the wording of amounts, ages and country lists, and the funnel figures that build on the
 * same percentages. Most cases are tables of input and exact output, with the edges of each
 * rounding step side by side. Ages are measured from a fixed moment, so they don't depend on when
 * the tests run.
 */
import { expect, test } from 'vitest';
import { ago, countryList, money, pct } from './formats.ts';
import { funnelSteps } from './funnel.ts';

// 99.999 rounds to 100.00 and so loses its cents, while "no money" is no currency code and takes
// the fallback.
test.each<[Parameters<typeof money>, string]>([
  [[12.5], '$12.50'],
  [[12], '$12'],
  [[150.25], '$150'],
  [[99.999], '$100'],
  [[-12.5], '-$12.50'],
  [[12.5, 'USD', { cents: false }], '$13'],
  [[1500, 'USD', { cents: true }], '$1,500.00'],
  [[5, 'EUR'], '€5'],
  [[12.5, 'no money'], '12.50 no money'],
])('money %j is %s', (given, written) => {
  expect(money(...given)).toBe(written);
});

const NOW = Date.parse('2026-03-05T12:00:00Z');

test.each<[number, string]>([
  [-600, 'just now'],
  [29, 'just now'],
  [30, '1 min ago'],
  [59 * 60, '59 min ago'],
  [89 * 60, '1 h ago'],
  [90 * 60, '2 h ago'],
  [(23 * 60 + 29) * 60, '23 h ago'],
  [(23 * 60 + 30) * 60, 'Mar 4'],
])('%d seconds ago is “%s”', (seconds, words) => {
  expect(ago(new Date(NOW - seconds * 1000).toISOString(), NOW)).toBe(words);
});

test.each([null, undefined, '', 'yesterday'])('the time %j never was', (time) => {
  expect(ago(time, NOW)).toBe('never');
});

test.each<[string[], string]>([
  [[], ''],
  [['DE'], 'Germany'],
  [['DE', 'FR'], 'Germany or France'],
  [['DE', 'FR', 'IT'], 'Germany, France or Italy'],
  [['DE', 'nowhere'], 'Germany or nowhere'],
])('countries %j', (codes, words) => {
  expect(countryList(codes)).toBe(words);
});

test('each step of the funnel is compared with the one before, and the last with those who came early enough', () => {
  // The scale is 200, so 1 saved would be 0.005 wide and is raised to 0.015. Week two is 10 of 40
  // eligible, 25%, but its bar is 10 of 200.
  const steps = funnelSteps({ visited: 200, started: 50, saved: 1, week2: 10, week2Eligible: 40 });
  expect(steps.map(({ width, fromPrev }) => [width, fromPrev])).toEqual([
    [1, null],
    [0.25, '25%'],
    [0.015, '2%'],
    [0.05, '25%'],
  ]);
  expect(steps.at(-1)!.note).toBe('of 40 old enough');
});

test('what nobody has done has no bar and no rate', () => {
  // The counts left out read as 0, and a rate over 0 is null.
  const [, started] = funnelSteps({ visited: 0 } as never);
  expect(started).toMatchObject({ value: 0, width: 0, fromPrev: null });
  expect(pct(3, 0)).toBeNull();
});
