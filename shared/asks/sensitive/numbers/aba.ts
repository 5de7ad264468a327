// Routing numbers of banks in the United States.

import { weighed } from './weighed.ts';

/** Nine digits, with nothing between them. */
export function abaValid(digits: string): boolean {
  if (!/^\d{9}$/.test(digits) || digits === '000000000') return false;
  const prefix = Number(digits.slice(0, 2));
  const isGiven =
    prefix <= 12 || (prefix >= 21 && prefix <= 32) || (prefix >= 61 && prefix <= 72) || prefix === 80;
  return isGiven && weighed(digits, [3, 7, 1, 3, 7, 1, 3, 7, 1]) % 10 === 0;
}
