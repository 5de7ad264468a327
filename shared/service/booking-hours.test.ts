/*
 * Checks how weekly rules become bookable slots and capacities, with times as minutes after
 * midnight. One table runs single slots through `cellCapacity`; the other tests build whole slot
 * lists and print them as clock times, so that a wrong boundary is readable.
 */
import { expect, test } from 'vitest';
import {
  cellCapacity,
  clockTime,
  dayDefaultCapacity,
  slotsOfDay,
  slotsWithin,
  type WeeklyRule,
} from './booking-hours.ts';

const rule = (start: string, end: string, capacity: number, practitionerId?: string): WeeklyRule => ({
  dayOfWeek: 1,
  start,
  end,
  capacity,
  ...(practitionerId && { practitionerId }),
});
const WEEK = [rule('09:00', '17:00', 4), rule('09:00', '12:00', 1, 'mara')];

// Minutes count from midnight: 990 to 1050 is 16:30 to 17:30, past the 17:00 closing at 1020, so
// no rule covers it whole.
test.each<[what: string, rules: WeeklyRule[], day: number, start: number, end: number, capacity: number]>([
  ['a practitioner goes before the business', WEEK, 1, 600, 630, 1],
  ['the business after the practitioner has gone', WEEK, 1, 780, 810, 4],
  ['a slot that ends after closing', WEEK, 1, 990, 1050, 0],
  ['another day', WEEK, 2, 600, 630, 0],
  ['practitioners together', [rule('09:00', '12:00', 2, 'a'), rule('09:00', '12:00', 3, 'b')], 1, 600, 630, 5],
  ['the larger of two rules', [rule('09:00', '12:00', 2), rule('08:00', '12:00', 3)], 1, 600, 630, 3],
])('%s', (_what, rules, day, start, end, capacity) => {
  expect(cellCapacity(rules, day, { start, end })).toBe(capacity);
});

test('a week has the slots that fit between its first opening and its last closing', () => {
  const times = (rules: WeeklyRule[], minutes: number) =>
    slotsWithin(rules, minutes).map(({ start, end }) => `${clockTime(start)}-${clockTime(end)}`);
  // Both rules make one span of 110 minutes, which holds two slots of 45; the last 20 stay unused.
  expect(times([rule('09:00', '10:40', 1), rule('10:00', '10:50', 1)], 45)).toEqual([
    '09:00-09:45',
    '09:45-10:30',
  ]);
  expect(times(WEEK, 1440)).toEqual(['09:00-17:00']);
  // "late" parses to NaN, which fails the start-before-end comparison, so that rule drops out.
  expect([times([], 30), times([rule('late', '10:00', 1)], 30), times(WEEK, 0)]).toEqual([[], [], []]);
  expect([dayDefaultCapacity(WEEK, 1), dayDefaultCapacity(WEEK, 2)]).toEqual([4, 0]);
});

test('a day that opens later than the others begins with its opening, and what fits nowhere has no slot', () => {
  const saturday = { ...rule('10:00', '13:10', 1), dayOfWeek: 6 };
  const starts = (minutes: number) =>
    slotsOfDay([...WEEK, saturday], 6, minutes).map(
      ({ start, end }) => `${clockTime(start)}-${clockTime(end)}`,
    );
  expect(starts(90)).toEqual(['10:00-11:30', '11:30-13:00']);
  // Saturday has 190 minutes open: 240 gets nothing, while 1440 counts as a whole day and takes
  // them all.
  expect([starts(240), starts(1440)]).toEqual([[], ['10:00-13:10']]);
});
