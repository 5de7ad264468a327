// Aadhaar numbers of India: twelve digits, the last a check digit after Verhoeff.

import { digitsOf } from '../../fields/value-forms.ts';

/** Row i, column j: what i and j give in the symmetries of a pentagon. */
const PRODUCT = [
  '0123456789',
  '1234067895',
  '2340178956',
  '3401289567',
  '4012395678',
  '5987604321',
  '6598710432',
  '7659821043',
  '8765932104',
  '9876543210',
];
const SHUFFLE = [
  '0123456789',
  '1576283094',
  '5803796142',
  '8916043527',
  '9453126870',
  '4286573901',
  '2793806415',
  '7046913258',
];

export function aadhaarValid(text: string): boolean {
  const digits = digitsOf(text);
  if (!/^[2-9]\d{11}$/.test(digits) || [...digits].every((digit, at) => digit === digits[11 - at]))
    return false;
  let check = 0;
  for (let place = 0; place < 12; place++) {
    const shuffled = Number(SHUFFLE[place % 8]![Number(digits[11 - place])]);
    check = Number(PRODUCT[check]![shuffled]);
  }
  return check === 0;
}
