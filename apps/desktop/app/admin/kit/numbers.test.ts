/*
 * Pins the wording of amounts and of day distances at the values where it changes.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { ago, fmtMoney } from './numbers.ts';

test.each([
  [-12345, 'USD', '-$123.45'],
  [123456789, 'USD', '$1,234,567.89'],
  [-5, undefined, '-$0.05'],
  [0, undefined, '$0.00'],
  [500, 'EUR', '5.00 EUR'],
  [500, '', '5.00'],
])('%i cents of %s are %s', (cents, currency, text) => {
  expect(fmtMoney(cents, currency)).toBe(text);
});

afterEach(() => vi.useRealTimers());

test.each([
  [11, 'today'],
  [12, 'yesterday'],
  [36, '2d ago'],
  [-12, 'today'],
  [-13, 'tomorrow'],
  [-48, 'in 2d'],
])('%i hours ago is "%s"', (hours, text) => {
  // The clock stands still, so the test and `ago` read the same now.
  vi.useFakeTimers({ now: Date.UTC(2026, 5, 10) });
  expect(ago(new Date(Date.now() - hours * 3600_000).toISOString())).toBe(text);
});

test.each([null, undefined, '', 'soon'])('%j is no date', (date) => {
  expect(ago(date)).toBe('—');
});
