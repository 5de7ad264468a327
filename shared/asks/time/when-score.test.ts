/*
 * Checks the time readers of an ask on fixed dates: scoring a date against readings, joining
 * bounds, giving months a year, finding approximate words and placing holidays. Two helpers supply
 * a reading and a context, so each case states only what matters to it. Windows are half-open,
 * which is why an expected end is often the first day after the period.
 */
import { expect, test } from 'vitest';
import type { TimeContext, TimeReading } from '../records/time-reading.ts';
import { bothEnds, resolveMonths } from './bounds.ts';
import { holidayIn } from './holidays.ts';
import { roughAfter, roughBefore } from './rough.ts';
import { askTokens } from './tokens.ts';
import { OUTSIDE, whenScore } from './when-score.ts';
import { DAY, isoMs, OPEN_FROM, OPEN_TO, type TimeWindow, ymd } from './windows.ts';

const reading = (given: Partial<TimeReading>): TimeReading => ({
  kind: 'range',
  span: [0, 1],
  margin: 1,
  ...given,
});
/**
 * Today is pinned to 15 October 2026, so an unyeared month resolves alike whenever the tests run.
 */
const contextOf = (text: string): TimeContext => ({
  t: askTokens(text),
  today: { y: 2026, m: 10, d: 15, ms: ymd(2026, 10, 15) },
  weekStart: 1,
  langs: () => [],
});

test('a date counts most inside the time of an ask, and less with each day outside', () => {
  const may = [reading({ from: ymd(2026, 5, 1), to: ymd(2026, 6, 1), margin: 1 })];
  // One day out with a margin of 1 gives 0.9 × e^-1, or 0.331 after the same rounding to three
  // places that whenScore does.
  const near = Math.round(OUTSIDE * Math.exp(-1) * 1000) / 1000;
  expect(whenScore(ymd(2026, 5, 31), may)).toBe(1);
  expect(whenScore(ymd(2026, 6, 1) + DAY, may)).toBe(near);
  // A margin of 0 allows no falloff: the score drops straight to 0, and the division by the margin
  // is never reached.
  expect(whenScore(ymd(2026, 6, 2), [{ ...may[0]!, margin: 0 }])).toBe(0);
  // The next January is nearer than that of the same year.
  expect(whenScore(ymd(2026, 12, 31), [reading({ months: [1] })])).toBe(near);
  expect(whenScore(ymd(2026, 1, 31), [reading({ months: [1] })])).toBe(1);
  // No usable time or no readings gives undefined, which stays distinct from a score of 0.
  expect([whenScore(undefined, may), whenScore(Number.NaN, may), whenScore(0, [])]).toEqual([
    undefined,
    undefined,
    undefined,
  ]);
});

test('a lower and an upper bound become one range where the first of them stood', () => {
  const after = reading({ span: [0, 3], from: ymd(2026, 3, 1), to: OPEN_TO, bound: 'after' });
  const before = reading({ span: [4, 7], from: OPEN_FROM, to: ymd(2026, 6, 1), bound: 'before', margin: 3 });
  const month = reading({ span: [8, 10], kind: 'month', months: [5] });
  expect(bothEnds([after, before, month])).toEqual([
    { span: [0, 7], kind: 'range', from: ymd(2026, 3, 1), to: ymd(2026, 6, 1), margin: 1, bound: 'between' },
    month,
  ]);
  const crossed = [
    { ...after, from: ymd(2026, 6, 1) },
    { ...before, to: ymd(2026, 3, 1) },
  ];
  // From June to March would be an empty range, so both bounds stay as they were.
  expect(bothEnds(crossed)).toEqual(crossed);
});

test('a month at one end of a range takes its year from the other end', () => {
  const month = (m: number): TimeWindow => ({ kind: 'month', months: [m], margin: 7 });
  const days = (range: [number, number] | undefined) => range?.map(isoMs);
  const context = contextOf('');
  // February 2025 would lie before the other end, November 2025, so the range runs on into 2026.
  expect(days(resolveMonths(month(2), context, true, 2025, ymd(2025, 11, 1)))).toEqual([
    '2026-02-01',
    '2026-03-01',
  ]);
  expect(days(resolveMonths(month(11), context, false, 2026, ymd(2026, 2, 1)))).toEqual([
    '2025-11-01',
    '2025-12-01',
  ]);
  // With no other end, November 2026 is still ahead of today, so the last one counts.
  expect(days(resolveMonths(month(11), context, false))).toEqual(['2025-11-01', '2025-12-01']);
});

test('several approximate words are as weak as the strongest of them', () => {
  // roughBefore gives the index of the first approximate word, roughAfter the number of tokens
  // taken; both give -1 for none.
  expect(roughBefore(contextOf('photos about may'), 2)).toEqual({ at: 1, weak: true });
  expect(roughBefore(contextOf('photos around about may'), 3)).toEqual({ at: 1, weak: false });
  expect(roughBefore(contextOf('photos around the beach may'), 4).at).toBe(-1);
  expect(roughAfter(contextOf('photos may time'), 2, 'month')).toBe(1);
  expect(roughAfter(contextOf('photos may time capsule'), 2, 'month')).toBe(-1);
  expect(roughAfter(contextOf('photos 2019 or so'), 2, 'year')).toBe(2);
});

test.each([
  ['easter', 2026, '2026-04-03', '2026-04-06'],
  ['easter', 2038, '2038-04-23', '2038-04-26'],
  ['thanksgiving', 2026, '2026-11-26', '2026-11-26'],
  ['memorialday', 2026, '2026-05-25', '2026-05-25'],
  ['cny', 2030, '2030-02-02', '2030-02-09'],
  ['tet', 2030, '2030-02-01', '2030-02-08'],
  ['eid', 2025, '2025-03-30', '2025-04-01'],
] as const)('%s of %i', (key, year, first, last) => {
  // The end is exclusive, so one millisecond less falls on the last day.
  const [from, to] = holidayIn(key, year)!;
  expect([isoMs(from), isoMs(to - 1)]).toEqual([first, last]);
});
