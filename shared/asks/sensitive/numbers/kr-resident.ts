// Resident registration numbers of Korea.

import { weighed } from './weighed.ts';

const WEIGHTS = [2, 3, 4, 5, 6, 7, 8, 9, 2, 3, 4, 5];

/** Six digits for the day of birth, and behind a hyphen one for the century, five others and a check digit. */
export function krResidentValid(text: string): boolean {
  const found = /^\d{2}(\d{2})(\d{2})-([1-8])\d{6}$/.exec(text);
  if (!found) return false;
  const [month, day, kind] = found.slice(1).map(Number);
  if (month! < 1 || month! > 12 || day! < 1 || day! > 31) return false;
  const digits = text.replace('-', '');
  // Those of foreigners have another check digit.
  const check = (kind! > 4 ? 13 : 11) - (weighed(digits, WEIGHTS) % 11);
  return check % 10 === Number(digits[12]);
}
