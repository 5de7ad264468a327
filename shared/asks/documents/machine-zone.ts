// The machine-readable zone of passports, visas and identity cards (ICAO Doc 9303). Its fields carry check digits, so
// that it proves what it says, and a letter that was read for a digit can be put right.

import { isoDate } from '../fields/value-forms.ts';
import type { CheckedValue, MrzReading } from '../records/doc-record.ts';

/** Letters that are taken for digits. */
export const TO_DIGIT: Readonly<Record<string, string>> = {
  O: '0',
  Q: '0',
  D: '0',
  I: '1',
  L: '1',
  Z: '2',
  A: '4',
  S: '5',
  G: '6',
  T: '7',
  B: '8',
};

/** Characters with the one that each is most often taken for. */
export const SWAP: Readonly<Record<string, string>> = {
  0: 'O',
  O: '0',
  D: '0',
  Q: '0',
  1: 'I',
  I: '1',
  L: '1',
  2: 'Z',
  Z: '2',
  5: 'S',
  S: '5',
  6: 'G',
  G: '6',
  8: 'B',
  B: '8',
};

const LONGEST_LINE = 120;
const FIRST_LINE = /^([PV])[A-Z<][A-Z0-9<]{3}(?=[A-Z<]*<<)[A-Z0-9<]{25,39}$/;
const SECOND_LINE = /^[A-Z0-9<]{28,46}$/;
const CARD_FIRST = /^([ACI])[A-Z0-9<]([A-Z0-9<]{3})([A-Z0-9<]{9})([A-Z0-9<])([A-Z0-9<]{13,16})$/;
const CARD_SECOND =
  /^([A-Z0-9<]{6})([A-Z0-9<])([A-Z<])([A-Z0-9<]{6})([A-Z0-9<])([A-Z0-9<]{3})[A-Z0-9<]{10,14}$/;
const CARD_TYPE = /^([ACI])[A-Z0-9<]{4}(?=[A-Z<]*<<)[A-Z0-9<]{25,39}$/;

/** The zone that stands in a document's lines. */
export function parseMrz(lines: readonly string[], year: number): MrzReading | null {
  for (let at = 0; at + 1 < lines.length; at++) {
    const first = zoneLine(lines[at]!);
    if (!first) continue;
    const second = zoneLine(lines[at + 1]!);
    const reading = second && (threeLines(first, second, year) ?? twoLines(first, second, year));
    if (reading) return { ...reading, line: at };
  }
  return null;
}

/** The second line of a passport's, a visa's or a larger card's zone. */
export function readLine2(
  line: string,
  year: number,
): Pick<MrzReading, 'number' | 'nationality' | 'birth' | 'sex' | 'expiry'> {
  const number = checked(line.slice(0, 9), line[9] ?? '', false);
  return {
    number: { value: withoutFillers(number.value), valid: number.valid },
    nationality: line.slice(10, 13).replaceAll('<', ''),
    birth: checkedDate(line.slice(13, 19), line[19] ?? '', 'birth', year),
    sex: sexOf(line[20]),
    expiry: checkedDate(line.slice(21, 27), line[27] ?? '', 'expiry', year),
  };
}

/** A field held against its check digit. One misread character is put right where only one repair fits. */
export function checked(raw: string, check: string, numeric: boolean): CheckedValue {
  const value = numeric ? digitsOnly(raw) : raw;
  const wanted = TO_DIGIT[check] ?? check;
  const hasDigit = /^\d$/.test(wanted);
  if (hasDigit && mrzDigit(value) === +wanted) return { value, valid: true };
  if (numeric || !hasDigit) return { value, valid: false };
  const repaired = [...value].flatMap((character, at) => {
    const other = SWAP[character];
    const repair = other && value.slice(0, at) + other + value.slice(at + 1);
    return repair && mrzDigit(repair) === +wanted ? [repair] : [];
  });
  return repaired.length === 1 ? { value: repaired[0]!, valid: true } : { value, valid: false };
}

/** A date of the zone, YYMMDD. Nobody was born after this year. */
export function mrzDate(digits: string, kind: 'birth' | 'expiry', year: number): string | undefined {
  if (!/^\d{6}$/.test(digits)) return undefined;
  const short = 2000 + +digits.slice(0, 2);
  const full = kind === 'birth' && short > year ? short - 100 : short;
  return isoDate(full, +digits.slice(2, 4), +digits.slice(4));
}

type ZoneFields = Omit<MrzReading, 'line'>;

function twoLines(first: string, second: string, year: number): ZoneFields | undefined {
  const docType = (FIRST_LINE.exec(first) ?? CARD_TYPE.exec(first))?.[1];
  if (!docType || !SECOND_LINE.test(second)) return undefined;
  const fields = readLine2(second, year);
  // A line of code or of names has the letters, and none of the dates.
  if (!fields.birth.value && !fields.expiry.value) return undefined;
  return { docType, format: second.length >= 40 ? 'TD3' : 'TD2', ...fields };
}

function threeLines(first: string, second: string, year: number): ZoneFields | undefined {
  const head = CARD_FIRST.exec(first);
  const body = CARD_SECOND.exec(second);
  if (!head || !body) return undefined;
  const birth = checkedDate(body[1]!, body[2]!, 'birth', year);
  const expiry = checkedDate(body[4]!, body[5]!, 'expiry', year);
  if (!birth.value && !expiry.value) return undefined;
  return {
    docType: head[1]!,
    format: 'TD1',
    number: cardNumber(head[2]!, head[3]!, head[4]!, head[5]!),
    birth,
    expiry,
    nationality: body[6]!.replaceAll('<', ''),
    sex: sexOf(body[3]),
  };
}

/** Longer numbers go on where the card's free part begins, and Vietnam writes its citizens' whole number there. */
function cardNumber(country: string, start: string, check: string, free: string): CheckedValue {
  const rest = /^[A-Z0-9]+/.exec(free)?.[0] ?? '';
  const long = check === '<' && rest.length > 1;
  const number = long ? checked(start + rest.slice(0, -1), rest.at(-1)!, false) : checked(start, check, false);
  const value = withoutFillers(number.value);
  const citizen = country === 'VNM' ? digitsOnly(free.slice(0, 12)) : '';
  const isCitizen = /^\d{12}$/.test(citizen) && citizen.endsWith(value);
  return { value: isCitizen ? citizen : value, valid: number.valid };
}

function checkedDate(raw: string, check: string, kind: 'birth' | 'expiry', year: number): CheckedValue {
  const { value, valid } = checked(raw, check, true);
  const date = mrzDate(value, kind, year);
  return { value: date ?? '', valid: valid && date !== undefined };
}

/** The check digit of a field. */
export function mrzDigit(text: string): number {
  let sum = 0;
  for (let at = 0; at < text.length; at++) sum += digitValue(text[at]!) * [7, 3, 1][at % 3]!;
  return sum % 10;
}

function digitValue(character: string): number {
  if (character >= '0' && character <= '9') return +character;
  return character >= 'A' && character <= 'Z' ? character.charCodeAt(0) - 55 : 0;
}

export function digitsOnly(raw: string): string {
  return raw.replace(/[A-Z]/g, (letter) => TO_DIGIT[letter] ?? letter);
}

function withoutFillers(value: string): string {
  return value.replace(/<+$/, '');
}

function sexOf(character: string | undefined): MrzReading['sex'] {
  return character === 'M' || character === 'F' || character === 'X' ? character : '';
}

/** A line as the zone has it; recognition puts spaces into it, and reads "<<" as a quotation mark. */
function zoneLine(line: string): string | undefined {
  if (line.length < 28 || line.length > LONGEST_LINE) return undefined;
  const text = line.replace(/\s+/g, '').replaceAll('«', '<<').replace(/[‹＜]/g, '<');
  return /^[A-Z0-9<]{28,46}$/.test(text) ? text : undefined;
}
