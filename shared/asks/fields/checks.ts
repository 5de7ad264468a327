// Whether a value can be what its field says: by its check digits, where its scheme has any.

import type { DateOrder } from '../records/doc-record.ts';
import { abaValid } from '../sensitive/numbers/aba.ts';
import { vnMstValid } from '../sensitive/numbers/vn-mst.ts';
import { type FieldDef, fieldDef } from './field-table.ts';
import { digitsOf, normalizeValue, parseDate, parseMoney, squash } from './value-forms.ts';

/** Prefixes of employer identification numbers that were never given out. */
export const EIN_PREFIX_INVALID: ReadonlySet<number> = new Set([
  0, 7, 8, 9, 17, 18, 19, 28, 29, 49, 69, 70, 78, 79, 89, 96, 97,
]);

/** Whether the digits begin as an employer identification number can. */
export function einPrefixOk(digits: string): boolean {
  return /^\d{2}/.test(digits) && !EIN_PREFIX_INVALID.has(Number(digits.slice(0, 2)));
}

/** The provinces of Vietnam, by the codes in its citizens' numbers. */
const PROVINCES = new Set(
  (
    '001 002 004 006 008 010 011 012 014 015 017 019 020 022 024 025 026 027 030 031 033 034 035 036 037 038 040 042 ' +
    '044 045 046 048 049 051 052 054 056 058 060 062 064 066 067 068 070 072 074 075 077 079 080 082 083 084 086 087 ' +
    '089 091 092 093 094 095 096'
  ).split(' '),
);

/** A Vietnamese citizen's number: the province, a digit for century and sex, the year of birth and six digits. */
export function cccdValid(digits: string): boolean {
  return /^\d{3}[0-3]\d{8}$/.test(digits) && PROVINCES.has(digits.slice(0, 3)) && !/^(\d)\1+$/.test(digits);
}

/** Whether the field's values prove themselves. Amounts and dates only have a form. */
export function hasCheck({ value }: FieldDef): boolean {
  return ['ein', 'vn-mst', 'aba', 'cccd'].includes(value.validate);
}

export function validateValue(def: FieldDef, value: string): boolean {
  if (!value || value.length > def.maxLen) return false;
  switch (def.value.validate) {
    case 'ein':
      return einPrefixOk(digitsOf(value));
    case 'vn-mst':
      return vnMstValid(value);
    case 'aba':
      return abaValid(digitsOf(value));
    case 'cccd':
      return cccdValid(digitsOf(value));
    case 'money':
      return parseMoney(value) !== undefined;
    case 'date':
      return /^\d{4}-\d{2}-\d{2}$/.test(value) || parseDate(value) !== undefined;
    default:
      return true;
  }
}

/** What the owner typed over an answer, in the field's form where it has one. */
export function checkTyped(
  id: string,
  typed: string,
  order: DateOrder = 'mdy',
): { value: string; valid: boolean } {
  const def = fieldDef(id);
  const text = cleanEdited(typed);
  const value = def && text ? normalizeValue(def, text, order) : undefined;
  return def && value !== undefined && validateValue(def, value)
    ? { value, valid: true }
    : { value: text, valid: false };
}

/** Without the invisible characters that come along when a value is pasted. */
export function cleanEdited(typed: string): string {
  return squash(
    String(typed ?? '').replace(/[\p{Cc}\p{Cf}]/gu, (character) => (/\s/.test(character) ? ' ' : '')),
  ).normalize('NFC');
}
