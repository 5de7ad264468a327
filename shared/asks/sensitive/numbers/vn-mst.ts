// Tax codes of Vietnam (mã số thuế): ten digits, and three more for a branch.

import { digitsOf } from '../../fields/value-forms.ts';
import { weighed } from './weighed.ts';

const MST_WEIGHTS = [31, 29, 23, 19, 17, 13, 7, 5, 3];

export function vnMstValid(text: string): boolean {
  const digits = digitsOf(text);
  if (!/^(?:\d{10}|\d{13})$/.test(digits) || /^(?:00|(\d)\1{9})/.test(digits)) return false;
  return 10 - (weighed(digits, MST_WEIGHTS) % 11) === Number(digits[9]) && digits.slice(10) !== '000';
}
