import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { editedAgo, formatDate, formatRelativeTime, relTimeShort } from './dates.ts';
import { countPlan, formatCountable, parseCountable } from './figures.ts';
import { listParts } from './lists.ts';

const NOW = Date.UTC(2026, 5, 15, 12);
const DAY = 86_400_000;

beforeEach(() => vi.useFakeTimers({ now: NOW }));
afterEach(() => vi.useRealTimers());

test.each([
  [-59_600, '60 seconds ago'],
  [-90_000, '1 minute ago'],
  [90_000, 'in 2 minutes'],
  [-DAY, 'yesterday'],
  [-3.5 * DAY, '3 days ago'],
  [3.5 * DAY, 'in 4 days'],
  [-6.6 * DAY, '7 days ago'],
  [7 * DAY, 'next week'],
  [-29 * DAY, '4 weeks ago'],
  [-364 * DAY, '12 months ago'],
  [-1.5 * 365 * DAY, 'last year'],
])('%i ms from now is "%s"', (distance, text) => {
  expect(formatRelativeTime(NOW + distance, 'en')).toBe(text);
});

test('an edit is never in the future and never counted in seconds', () => {
  const ago = [600_000, -30_000, -61_000, Number.NaN].map((distance) =>
    editedAgo(NOW + distance, 'en', 'long', NOW),
  );
  expect(ago).toEqual(['now', 'now', '1 minute ago', '']);
  expect(formatDate('no date', 'en')).toBe('no date');
  expect(formatDate(NOW, 'de')).toBe('15.06.2026');
});

test.each([
  [59.4, '59 sec. ago'],
  [59.6, '1 min. ago'],
  [23.4 * 3600, '23 hr. ago'],
  [24 * 3600, 'yesterday'],
  [45 * 86_400, '2 mo. ago'],
  [400 * 86_400, 'last yr.'],
  [-500, 'in 500 sec.'],
])('%d seconds ago is "%s" in short', (seconds, text) => {
  expect(relTimeShort(NOW - seconds * 1000, 'en', NOW)).toBe(text);
  expect([undefined, 0, -1].map((time) => relTimeShort(time))).toEqual(['', '', '']);
});

test('months in short are no metres', () => {
  const then = NOW - 60 * DAY;
  expect(relTimeShort(then, 'es', NOW)).toBe('hace 2 meses');
  expect(editedAgo(then, 'fr', 'short', NOW)).toBe('il y a 2 mois');
  expect(editedAgo(then, 'en', 'short', NOW)).toBe('2 mo. ago');
});

test.each(['$1,234.5', '12ms', '+40%', '7', '0.25×'])('the figure %s is written as it was read', (text) => {
  const figure = parseCountable(text)!;
  expect(formatCountable(figure, figure.value)).toBe(text);
});

test('what is no figure is left alone', () => {
  expect(['1,23', '-5', '12.345', '1 000', '9'.repeat(400)].map(parseCountable)).toEqual(
    Array(5).fill(undefined),
  );
  expect([parseCountable(0.12345)?.decimals, parseCountable(7)?.decimals]).toEqual([2, 0]);
});

test('figures count up from what is shown', () => {
  expect([countPlan(true, 0, 12, false).from, countPlan(true, 0, 0, false).durationMs]).toEqual([0, 0]);
  expect([countPlan(false, 5, 12, false).from, countPlan(false, 5, 12, true).from]).toEqual([5, 12]);
});

test('lists are cut into items and the words between them', () => {
  expect(listParts(['a', 'b', 'c'], 'en').map((part) => part.value)).toEqual(['a', ', ', 'b', ', and ', 'c']);
  expect(listParts(['a'], '')).toEqual([{ type: 'element', value: 'a', index: 0 }]);
});
