// Numbers of citizens that prove themselves by their check digits.

import { aadhaarValid } from '../numbers/aadhaar.ts';
import { cnResidentValid } from '../numbers/cn-resident.ts';
import { cpfValid } from '../numbers/cpf.ts';
import { dniValid } from '../numbers/dni.ts';
import { nricValid } from '../numbers/nric.ts';
import { tcknValid } from '../numbers/tckn.ts';
import { NOT_A_PERSON } from './identity-layouts.ts';

/** In longer texts, too many numbers pass a check by chance. */
const CARD_TEXT = 1500;

const ALONE = '(?<![A-Za-z\\d]|\\d[.,-])';
const END = '(?![A-Za-z\\d]|[.,-]\\d)';
const CN_RESIDENT_RE = new RegExp(`${ALONE}\\d{17}[\\dXx]${END}`, 'g');
const CPF_RE = new RegExp(`${ALONE}\\d{3}\\.\\d{3}\\.\\d{3}-\\d{2}${END}`, 'g');
const AADHAAR_RE = new RegExp(`${ALONE}\\d{4}([ -])\\d{4}\\1\\d{4}(?![ -]?\\d)${END}`, 'g');
/** Not the number of an order, a parcel or a telephone. */
const BARE_11_12_RE = new RegExp(
  `(?<!(?<!\\p{L})(?:${NOT_A_PERSON})(?!\\p{L})[^\\n]{0,16})(?<!\\+)${ALONE}\\d{11,12}${END}`,
  'giu',
);
const NRIC_RE = new RegExp(`${ALONE}[STFGM]\\d{7}[A-Z]${END}`, 'g');
const DNI_RE = new RegExp(`${ALONE}(?:\\d{8}|[XYZ]-?\\d{7})[ -]?[A-Z]${END}`, 'g');

export function hasCheckedNationalNumber(text: string): boolean {
  const has = (pattern: RegExp, isValid: (number: string) => boolean): boolean =>
    text.matchAll(pattern).some(([number]) => isValid(number));
  if (has(CN_RESIDENT_RE, cnResidentValid) || has(CPF_RE, cpfValid)) return true;
  if (text.length > CARD_TEXT) return false;
  return (
    has(AADHAAR_RE, aadhaarValid) ||
    has(BARE_11_12_RE, (digits) =>
      digits.length === 11 ? tcknValid(digits) || cpfValid(digits) : aadhaarValid(digits),
    ) ||
    has(NRIC_RE, nricValid) ||
    has(DNI_RE, dniValid)
  );
}
