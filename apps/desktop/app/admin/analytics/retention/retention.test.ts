/*
 * Pins the arithmetic and the wording behind the retention sheet by calling its plain functions,
 * with nothing rendered. Where weeks are counted, the time is passed in as a fixed instant, so the
 * results don't depend on the day of the run.
 */
import { expect, test } from 'vitest';
import { readRate } from './confidence.ts';
import { differenceOf } from './experiments.tsx';
import { weeksObservable, weightedCurve } from './weighted-curve.tsx';

// Without a count, one is worked out from the rate: 12.5% of 16 is 2. The second row passes 3,
// which wins over the 2.375 that 12.5% of 19 would give.
test.each([
  [12.5, 16, undefined, 'raw', '2 of 16'],
  [12.5, 19, 3, 'raw', '3 of 19'],
  [12.55, 20, undefined, 'indicative', '12.6%'],
  [50, 1200, undefined, 'solid', '50%'],
  [50, 0, undefined, 'none', '—'],
  [null, 40, undefined, 'unmeasurable', '—'],
])('%s per cent of %i reads as %s %s', (pct, n, retained, kind, value) => {
  expect(readRate(pct, n, retained)).toMatchObject({ kind, value });
});

test('what can’t be measured still has its base', () => {
  expect(readRate(null, 40).counts).toBe('— of 40');
  expect(readRate(50, 1200).counts).toBe('600 of 1,200');
});

/** A Wednesday. */
const now = Date.UTC(2026, 2, 25, 12);

test('a cohort counts for a week once that is over, with its weight', () => {
  const rows = [
    { cohortWeek: '2026-03-02', cohortSize: 100, retainedPctByWeek: [100, 50, 20, 7] },
    { cohortWeek: '2026-03-09', cohortSize: 300, retainedPctByWeek: [100, 10, 90, null] },
  ];
  expect(rows.map(({ cohortWeek }) => weeksObservable(cohortWeek, now))).toEqual([3, 2]);
  // Week 1 is 50 + 30 of 400, so 20%, where a plain mean of 50 and 10 would be 30. The 90 is left
  // out because week 2 isn't over for the second cohort.
  expect(weightedCurve({ rows, weeksTracked: 12 }, now)).toEqual([
    { w: 0, users: 400, retained: 400, cohorts: 2, pct: 100 },
    { w: 1, users: 400, retained: 80, cohorts: 2, pct: 20 },
    { w: 2, users: 100, retained: 20, cohorts: 1, pct: 20 },
  ]);
  const old = [{ cohortWeek: '2025-12-01', cohortSize: 10, retainedPctByWeek: Array(12).fill(10) }];
  expect(weightedCurve({ rows: old, weeksTracked: 12 }, now).map(({ w }) => w)).toEqual([
    0, 1, 2, 3, 4, 5, 6, 7,
  ]);
  expect(weightedCurve({ rows, weeksTracked: 0 }, now)).toEqual([]);
});

test('sides of an experiment differ only where chance alone hardly makes such a difference', () => {
  const side = (returned: number, eligible: number) => ({ returned, eligible });
  // About 57.8% against 52.8%: 5 points apart with a standard error near 3.5, so less than 1.96
  // errors.
  expect(differenceOf(side(244, 422), side(214, 405))).toMatch(/don’t differ/);
  expect(differenceOf(side(300, 422), side(214, 405))).toMatch(/^The first side/);
  expect(differenceOf(side(49, 49), side(0, 400))).toMatch(/^Too few/);
  expect(differenceOf(side(60, 60), side(60, 60))).toMatch(/don’t differ/);
});
