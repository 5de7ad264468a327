import { expect, test } from 'vitest';
import { fmtMoney } from './numbers.ts';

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
