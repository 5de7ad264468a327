/*
 * Follows one stored record through made-up times, each call building on what the calls before it
 * kept.
 */
import { afterEach, expect, test } from 'vitest';
import { newKindsOf } from './new-kinds.ts';

const DAY = 24 * 60 * 60_000;
afterEach(() => localStorage.clear());

test('what becomes possible is new for two weeks, and nothing is to somebody who has just come', () => {
  expect(newKindsOf(['doc', 'page'], 100 * DAY)).toEqual([]);
  expect(newKindsOf(['doc', 'page', 'video'], 100 * DAY + 900)).toEqual([]);
  // Image is dated day 101, so it is new on day 110 but not on day 116, 15 days later.
  expect(newKindsOf(['doc', 'page', 'image'], 101 * DAY)).toEqual(['image']);
  expect(newKindsOf(['doc', 'image'], 110 * DAY)).toEqual(['image']);
  expect(newKindsOf(['doc', 'image'], 116 * DAY)).toEqual([]);
});
