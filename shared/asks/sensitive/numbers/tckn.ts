// Identity numbers of Turkey (T.C. kimlik no).

import { digitsOf } from '../../fields/value-forms.ts';
import { weighed } from './weighed.ts';

export function tcknValid(text: string): boolean {
  const digits = digitsOf(text);
  if (!/^[1-9]\d{10}$/.test(digits)) return false;
  // A weight of 9 takes the digit away, for only the last digit of the sum counts.
  const first = weighed(digits, [7, 9, 7, 9, 7, 9, 7, 9, 7]) % 10;
  const second = weighed(digits, [1, 1, 1, 1, 1, 1, 1, 1, 1, 1]) % 10;
  return first === Number(digits[9]) && second === Number(digits[10]);
}
