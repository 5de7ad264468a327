// Numbers of citizens that prove themselves by their check digits.

import { aadhaarValid } from '../numbers/aadhaar.ts';
import { cnResidentValid } from '../numbers/cn-resident.ts';
import { cpfValid } from '../numbers/cpf.ts';
import { dniValid } from '../numbers/dni.ts';
import { krResidentValid } from '../numbers/kr-resident.ts';
import { nricValid } from '../numbers/nric.ts';
import { tcknValid } from '../numbers/tckn.ts';
import { NOT_A_PERSON } from './identity-layouts.ts';

/** In longer texts, too many numbers pass a check by chance. */
export const CARD_TEXT = 1500;

const ALONE = '(?<![A-Za-z\\d]|\\d[.,-])';
const END = '(?![A-Za-z\\d]|[.,-]\\d)';
const CN_RESIDENT_RE = new RegExp(`${ALONE}\\d{17}[\\dXx]${END}`, 'g');
const CPF_RE = new RegExp(`${ALONE}\\d{3}\\.\\d{3}\\.\\d{3}-\\d{2}${END}`, 'g');
const AADHAAR_RE = new RegExp(`${ALONE}\\d{4}([ -])\\d{4}\\1\\d{4}(?![ -]?\\d)${END}`, 'g');
/** Not the number of an order, a parcel or a telephone. */
const OF_PERSON = `(?<!(?<!\\p{L})(?:${NOT_A_PERSON})(?!\\p{L})[^\\n]{0,16})(?<!\\+)`;
const BARE_11_12_RE = new RegExp(`${OF_PERSON}${ALONE}\\d{11,12}${END}`, 'giu');
const KR_RESIDENT_RE = new RegExp(`${OF_PERSON}(?<!주문[^\\n]{0,16})${ALONE}\\d{6}-[1-8]\\d{6}${END}`, 'giu');
const NRIC_RE = new RegExp(`${ALONE}[STFGM]\\d{7}[A-Z]${END}`, 'g');
const DNI_RE = new RegExp(`${ALONE}(?:\\d{8}|[XYZ]-?\\d{7})[ -]?[A-Z]${END}`, 'g');

type Check = [pattern: RegExp, isValid: (number: string) => boolean];

const SURE: readonly Check[] = [
  [CN_RESIDENT_RE, cnResidentValid],
  [CPF_RE, cpfValid],
];
const IN_SHORT_TEXTS: readonly Check[] = [
  [AADHAAR_RE, aadhaarValid],
  [
    BARE_11_12_RE,
    (digits) => (digits.length === 11 ? tcknValid(digits) || cpfValid(digits) : aadhaarValid(digits)),
  ],
  [KR_RESIDENT_RE, krResidentValid],
  [NRIC_RE, nricValid],
  [DNI_RE, dniValid],
];

export function hasCheckedNationalNumber(text: string): boolean {
  return !nationalNumbersIn(text, text.length <= CARD_TEXT).next().done;
}

/** Where they stand, scheme by scheme. `isShort` says that the text, or the paper that it is a line of, is no longer one. */
export function* nationalNumbersIn(text: string, isShort: boolean): Generator<[start: number, end: number]> {
  for (const [pattern, isValid] of isShort ? [...SURE, ...IN_SHORT_TEXTS] : SURE) {
    for (const { 0: number, index } of text.matchAll(pattern)) {
      if (isValid(number)) yield [index, index + number.length];
    }
  }
}
