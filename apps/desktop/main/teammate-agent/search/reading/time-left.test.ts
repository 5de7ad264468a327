/*
 * One estimator gets successive counts and clock values, so the result of a call depends on those
 * before it.
 */
import { expect, test } from 'vitest';
import { TimeLeft } from './time-left.ts';

test('the rest takes as long as what was read, once that tells something, and all begins anew with other files', () => {
  const left = new TimeLeft();
  expect(left.of(100, 400, 0)).toBeUndefined();
  expect(left.of(110, 400, 1000)).toBeUndefined();
  // 100 were read in 10,000 ms, so the remaining 200 take 20,000.
  expect(left.of(200, 400, 10_000)).toBe(20_000);
  expect(left.of(400, 400, 20_000)).toBeUndefined();
  expect(left.of(400, 500, 60_000)).toBeUndefined();
  expect(left.of(450, 500, 70_000)).toBe(10_000);
  expect(left.of(0, 500, 80_000)).toBeUndefined();
});
