/*
 * Pins down the text that a number gets from a format in several languages: thousands, money, days
 * and hours. The language is turned into a locale first, and that locale goes to formatGridDisplay
 * with the number. Amounts are read back as well, and must give the number they came from.
 */
import { expect, test } from 'vitest';
import { parseNumericText } from '../formula/numeric-text.ts';
import { gridLocaleForLang } from '../grid/grid-locale.ts';
import { formatGridDisplay } from './format-display.ts';
import { ADDED_HOURS } from './grid-format.ts';

test.each([
  ['en', '1,234,567.50'],
  ['de', '1.234.567,50'],
  ['fr', '1\u00a0234\u00a0567,50'],
  ['pl', '1\u00a0234\u00a0567,50'],
  ['de-CH', '1’234’567.50'],
  ['hi', '12,34,567.50'],
  ['ar', '1,234,567.50'],
  ['', '1,234,567.50'],
])('thousands are parted as "%s" does it, and read back', (lang, text) => {
  const locale = gridLocaleForLang(lang);
  expect(formatGridDisplay(1234567.5, { kind: 'thousands', decimals: 2 }, locale)).toBe(text);
  expect(parseNumericText(text)).toBe(1234567.5);
});

test.each([
  ['en', -12.5, '-€12.50'],
  ['de', -12.5, '-12,50\u00a0€'],
  ['nl', 12.5, '€12,50'],
  ['ja', 12.5, '€12.50'],
])('money is written as "%s" does it', (lang, number, text) => {
  const format = { kind: 'currency', currency: 'EUR' } as const;
  expect(formatGridDisplay(number, format, gridLocaleForLang(lang))).toBe(text);
  expect(parseNumericText(text)).toBe(number);
});

test.each([
  ['en', 'Mar 5, 2026 09:05'],
  ['de', '05.03.2026 09:05'],
  ['fr', '05/03/2026 09:05'],
  ['ja', '2026/03/05 09:05'],
  ['ar', '05/03/2026 09:05'],
])('a day is written as "%s" does it', (lang, text) => {
  // 46086 is March 5, 2026; the fraction is 545 of a day's 1440 minutes, so 09:05.
  const serial = 46086 + (9 * 60 + 5) / 1440;
  expect(formatGridDisplay(serial, { kind: 'datetime' }, gridLocaleForLang(lang))).toBe(text);
});

// A time keeps only what lies above the whole day below it: -1.5/24 is 0.9375 above -1, so 22:30.
// Added hours keep whole days and the sign: 5 times 7.7 is 38.5 hours, so 38:30.
test.each([
  [9.5 / 24, '09:30', '09:30'],
  [30 / 24, '06:00', '30:00'],
  [5 * (7.7 / 24), '14:30', '38:30'],
  [-1.5 / 24, '22:30', '-01:30'],
  [0, '00:00', '00:00'],
])('%s is the time %s, or so many hours that were added up: %s', (serial, time, hours) => {
  const locale = gridLocaleForLang('de');
  expect(formatGridDisplay(serial, { kind: 'time' }, locale)).toBe(time);
  expect(formatGridDisplay(serial, ADDED_HOURS, locale)).toBe(hours);
});
