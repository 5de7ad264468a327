/*
 * Holds the printed forms of dates, money and field values to exact results, mostly in tables with
 * one printed text per row. A row that expects undefined matters as much as one with a value: the
 * text must be refused, not half read. The later tests go on from the form to what is built on it:
 * keys that tell equal answers, checks of typed values, and the words that mark a name.
 */
import { expect, test } from 'vitest';
import { checkTyped, validateValue } from './checks.ts';
import { fieldDef } from './field-table.ts';
import { nameTokens } from './name-tokens.ts';
import { amountValue, normalizeValue, parseDate, parseMoney, valueKey, valueShape } from './value-forms.ts';

test.each([
  ['2024-3-5', '2024-03-05', '2024-03-05'],
  ['05/06/2024', '2024-05-06', '2024-06-05'],
  ['13/05/2024', '2024-05-13', '2024-05-13'],
  ['05.13-2024', '2024-05-13', '2024-05-13'],
  ['Sept 5, 2024', '2024-09-05', '2024-09-05'],
  ['March. 4 2024', '2024-03-04', '2024-03-04'],
  ['4  MAR. 2024', '2024-03-04', '2024-03-04'],
  ['ngày 15 tháng 3 năm 2024', '2024-03-15', '2024-03-15'],
  ['ngay 15 thang 3 nam 2024', undefined, undefined],
  ['31/02/2024', undefined, undefined],
  ['45/05/2024', undefined, undefined],
  ['29 Feb 2023', undefined, undefined],
  ['29 Feb 2024', '2024-02-29', '2024-02-29'],
])('"%s" is the day %s, or %s where days come first', (raw, mdy, dmy) => {
  // Each text is read in both orders. Only 05/06/2024 gives two days; in 13/05/2024 the 13 can't
  // be a month, so the order has no say.
  expect([parseDate(raw), parseDate(raw, 'dmy')]).toEqual([mdy, dmy]);
});

test.each([
  ['$1,234.50', 1234.5, 'USD'],
  ['1.234,56 €', 1234.56, 'EUR'],
  ['1,234.56', 1234.56, ''],
  ['1.234', 1234, ''],
  ['1,5', 1.5, ''],
  ['1.500.000 VNĐ', 1_500_000, 'VND'],
  ['1.500.000 đồng', 1_500_000, 'VND'],
  ['12.50$', 12.5, ''],
  ['$2024', 2024, 'USD'],
  ['2024', undefined, undefined],
  ['1.23.45', undefined, undefined],
  ['$0.00', undefined, undefined],
])('"%s" is %s %s', (raw, amount, currency) => {
  // "$" names a currency only at the start, so "12.50$" has an amount and no currency. "2024"
  // alone could be a year, while "$2024" can't.
  expect(parseMoney(raw)).toEqual(amount === undefined ? undefined : { amount, currency });
});

test.each([
  ['1,234.5', 123450],
  ['$1.234,50', 123450],
  ['1 234', 123400],
  ['1.500.000 đồng', 150_000_000],
  ['1.23.45', undefined],
  ['1.234,567', undefined],
  ['123456789012345678901', undefined],
  ['about 5', undefined],
])('"%s" has %s cents', (text, cents) => {
  // "1 234" ends in a group of three, so it is whole units and gets two zeros: 123400. "1.234,567"
  // mixes two separators between groups of three and is refused.
  expect(amountValue(text)).toBe(cents);
});

test.each([
  ['$12', 'amount'],
  ['1.234', 'amount'],
  ['12.05.2024', 'date'],
  ['5 tháng 3', 'date'],
  ['15 März', 'date'],
  ['C1234567', 'other'],
  ['123456789', 'other'],
])('"%s" looks like this: %s', (value, shape) => {
  // "12.05.2024" has the dots of an amount, but its groups aren't threes, so it falls through to
  // the date pattern.
  expect(valueShape(value)).toBe(shape);
});

test.each([
  ['us.ein', '12 3456789', '12-3456789'],
  ['us.ein', '12345678', undefined],
  ['vn.mst', '0312345678 001', '0312345678-001'],
  ['total', '1.500.000vnd', '1.500.000 VND'],
  ['due.date', '5 March 2024', '2024-03-05'],
  ['us.routing', 'no digits', undefined],
])('a %s printed "%s" is %s', (id, raw, value) => {
  expect(normalizeValue(fieldDef(id)!, raw)).toBe(value);
});

test('equal answers have one key, however they are written', () => {
  expect(valueKey('us.ein', '12-3456789')).toBe(valueKey('us.ein', '123456789'));
  expect(valueKey('total', '$1,234.50')).toBe(valueKey('total', 'USD 1234.5'));
  expect(valueKey('passport.number', 'c 123-4567')).toBe(valueKey('passport.number', 'C1234567'));
  // The currency is part of the key, so equal figures alone don't make equal answers.
  expect(valueKey('total', '$12.50')).not.toBe(valueKey('total', '€12.50'));
});

test('what an owner typed is held against the check of its field', () => {
  expect(checkTyped('us.routing', ' 021 000 021\u200b ')).toEqual({ value: '021000021', valid: true });
  // Differs from the number above in its last digit only, so counting digits is not enough to
  // pass.
  expect(checkTyped('us.routing', '021000022')).toEqual({ value: '021000022', valid: false });
  // A value that fails its check still comes back in the form of its field.
  expect(checkTyped('us.ein', '07-1234567')).toEqual({ value: '07-1234567', valid: false });
  expect(checkTyped('due.date', '5/3/2024', 'dmy')).toEqual({ value: '2024-03-05', valid: true });
  expect(checkTyped('no.such', 'x')).toEqual({ value: 'x', valid: false });
  expect(validateValue(fieldDef('vn.cccd')!, '079203001234')).toBe(true);
  expect(validateValue(fieldDef('vn.cccd')!, '099203001234')).toBe(false);
});

test('a name is told by the words that are its own', () => {
  expect(nameTokens('The Acme Widgets Co., L.L.C.')).toEqual(['acme', 'widgets']);
  // Order and repeats are kept: "mai" stands twice.
  expect(nameTokens('Công ty TNHH Thương mại Sao Mai')).toEqual(['thuong', 'mai', 'sao', 'mai']);
  expect(nameTokens('Company, Inc.')).toEqual([]);
});
