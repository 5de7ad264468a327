// A value is printed in many ways: 03/04/2024 or 4 March 2024, $1,234.50 or 1.234,50 €, a tax number with or without
// its hyphen. Here it gets the one form in which its field answers, and the key by which equal answers are known.

import { fold } from '#shared/text/fold.ts';
import { CALENDAR } from '../data/calendar.ts';
import { namedMonths } from '../documents/literals/month-keys.ts';
import type { DateOrder } from '../records/doc-record.ts';
import { type FieldDef, fieldDef } from './field-table.ts';

export interface MoneyValue {
  /** Above 0. */
  amount: number;
  currency: 'USD' | 'EUR' | 'GBP' | 'VND' | '';
}

export interface Match {
  start: number;
  end: number;
  text: string;
}

/** The text of a value in one line: runs of white space are one space. */
export function squash(value: unknown): string {
  return value === null || value === undefined ? '' : String(value).replace(/\s+/g, ' ').trim();
}

/** Every match of a global pattern, from left to right. */
export function allMatches(text: string, pattern: RegExp): Match[] {
  const found: Match[] = [];
  pattern.lastIndex = 0;
  for (let match = pattern.exec(text); match; match = pattern.exec(text)) {
    found.push({ start: match.index, end: match.index + match[0].length, text: match[0] });
    if (match[0] === '') pattern.lastIndex++;
  }
  pattern.lastIndex = 0;
  return found;
}

/** The day as YYYY-MM-DD; nothing for a day that no calendar has. */
export function isoDate(year: number, month: number, day: number): string | undefined {
  if (!(month >= 1 && month <= 12 && day >= 1 && day <= daysIn(year, month))) return undefined;
  return [String(year).padStart(4, '0'), String(month).padStart(2, '0'), String(day).padStart(2, '0')].join(
    '-',
  );
}

/** Reads a printed date. `order` decides only where a day and a month could each be the other. */
export function parseDate(raw: string, order: DateOrder = 'mdy'): string | undefined {
  const text = squash(raw).normalize('NFC').toLowerCase();
  if (text.length > 40) return undefined;
  let parts = /^(\d{4})-(\d{1,2})-(\d{1,2})$/.exec(text);
  if (parts) return isoDate(+parts[1]!, +parts[2]!, +parts[3]!);
  parts = /^(?:ngày ?)?(\d{1,2}) ?tháng ?(\d{1,2}) ?năm ?(\d{4})$/.exec(text);
  if (parts) return isoDate(+parts[3]!, +parts[2]!, +parts[1]!);
  parts = /^(\d{1,2})[/.-](\d{1,2})[/.-](\d{4})$/.exec(text);
  if (parts) {
    const [first, second, year] = [+parts[1]!, +parts[2]!, +parts[3]!];
    const dayFirst = first > 12 && second <= 12 ? true : second > 12 && first <= 12 ? false : order === 'dmy';
    return dayFirst ? isoDate(year, second, first) : isoDate(year, first, second);
  }
  parts = /^(\d{4}) ?[年년] ?(\d{1,2}) ?[月월] ?(\d{1,2}) ?[日일]$/.exec(text);
  if (parts) return isoDate(+parts[1]!, +parts[2]!, +parts[3]!);
  parts = /^([\p{L}\p{M}]+)\.? (\d{1,2})(?:st|nd|rd|th)?,? (\d{4})$/u.exec(text);
  if (parts) return namedDate(+parts[3]!, parts[1]!, +parts[2]!);
  parts =
    /^(\d{1,2})(?:\.|er|[º°ª]|st|nd|rd|th)? (?:de |di |of )?([\p{L}\p{M}]+)\.?,? (?:del? )?(\d{4})$/u.exec(
      text,
    );
  return parts ? namedDate(+parts[3]!, parts[2]!, +parts[1]!) : undefined;
}

/** Codes, names and signs of money, as they stand before or after an amount. */
export const CURRENCY =
  'usd|dollars?|eur|euros?|gbp|vnd|vnđ|đồng|chf|sek|nok|dkk|kr|pln|zł|zl|czk|kč|huf|ft|ron|lei|rub|руб|try|tl|inr|cad|aud|nzd|brl|mxn|jpy|krw|cny|rmb|idr|rp|bgn|лв|uah|грн|元|円|원';
const OTHER_CURRENCY = new RegExp(`[¥₹₺₽]|(?<!\\p{L})(?:${CURRENCY})(?!\\p{L})`, 'iu');

/** Reads a printed amount. A bare number of up to four digits could be a year or a count, so it is none. */
export function parseMoney(raw: string): MoneyValue | undefined {
  const text = squash(raw).normalize('NFC');
  if (!text || text.length > 40) return undefined;
  const currency = currencyOf(text);
  const figures = text.replace(/[^\d.,]/g, '');
  if (!/\d/.test(figures)) return undefined;
  const amount = readNumber(figures);
  if (amount === undefined || !(amount > 0 && amount <= 1e13)) return undefined;
  if (!currency && /^\d{1,4}$/.test(figures) && !OTHER_CURRENCY.test(text)) return undefined;
  return { amount, currency };
}

/** The form in which a field answers a printed value; nothing for what can't be its value. */
export function normalizeValue(def: FieldDef, raw: string, order: DateOrder = 'mdy'): string | undefined {
  const text = squash(raw);
  const value = text ? normalized(def, text, order) : undefined;
  return value !== undefined && value.length <= def.maxLen ? value : undefined;
}

/** Equal for two values of a field that mean the same. */
export function valueKey(id: string, value: string): string {
  switch (fieldDef(id)?.value.normalize) {
    case 'ein':
    case 'vn-mst':
    case 'digits':
      return digitsOf(value);
    case 'money': {
      const money = parseMoney(value);
      return money ? `${money.currency}:${money.amount}` : value;
    }
    case 'text':
      return value.toLowerCase().replace(/[^\p{L}\p{N}]+/gu, '');
    default:
      return value;
  }
}

const MONEY_MARK = /[$€£¥₫.,đ]|dong|vnd|usd|eur/iu;
const DATE_SHAPE = /(?<!\d)\d{1,4}[/.-]\d{1,2}[/.-]\d{2,4}(?!\d)/;

/** Folded names of months, as English, Vietnamese, Spanish, French and German papers write them. */
export const MONTH_WORDS: ReadonlySet<string> = new Set([
  ...['en', 'es', 'fr', 'de'].flatMap((locale) => fold(CALENDAR[locale]!.months).split(/[;|]/)),
  'sept',
  'thang',
]);

/** What a value looks like, whichever field it is from. */
export function valueShape(value: string): 'amount' | 'date' | 'other' {
  const text = squash(value);
  if (MONEY_MARK.test(text) && amountValue(text) !== undefined) return 'amount';
  const folded = fold(text);
  if (DATE_SHAPE.test(folded)) return 'date';
  const named = /\d/.test(folded) && (folded.match(/\p{L}+/gu) ?? []).some((word) => MONTH_WORDS.has(word));
  return named ? 'date' : 'other';
}

/** An amount in whole cents; nothing where the groups of digits are none that amounts have. */
export function amountValue(text: string): number | undefined {
  const bare = text
    .trim()
    .replace(/^[$€£¥₫] ?/, '')
    .replace(/ ?(?:[₫€đ]|đồng|dong|vnd|usd|eur)$/iu, '');
  if (bare.length > 20 || !/^\d[\d., \u00a0\u202f]*$/.test(bare)) return undefined;
  const groups = bare.split(/[., \u00a0\u202f]/);
  const last = groups.at(-1)!;
  const inThrees = (some: string[]): boolean => some.every((group) => group.length === 3);
  if (groups.length > 1 && last.length <= 2) {
    if (!inThrees(groups.slice(1, -1))) return undefined;
    return whole(groups.slice(0, -1).join('') + last.padEnd(2, '0'));
  }
  if (!inThrees(groups.slice(1))) return undefined;
  if (new Set(bare.replace(/\d/g, '')).size > 1) return undefined;
  return whole(`${groups.join('')}00`);
}

export function digitsOf(text: string): string {
  return text.replace(/\D/g, '');
}

function normalized(def: FieldDef, text: string, order: DateOrder): string | undefined {
  const digits = digitsOf(text);
  switch (def.value.normalize) {
    case 'ein':
      return digits.length === 9 ? `${digits.slice(0, 2)}-${digits.slice(2)}` : undefined;
    case 'vn-mst':
      if (digits.length === 13) return `${digits.slice(0, 10)}-${digits.slice(10)}`;
      return digits.length === 10 ? digits : undefined;
    case 'digits':
      return digits || undefined;
    case 'date':
      return parseDate(text, order);
    case 'money':
      return parseMoney(text) ? squash(text.replace(/ ?vn[dđ]$/iu, ' VND')) : undefined;
    default:
      return text;
  }
}

function namedDate(year: number, word: string, day: number): string | undefined {
  const [month = word === 'sept' ? 9 : undefined] = namedMonths(word);
  return month ? isoDate(year, month, day) : undefined;
}

function daysIn(year: number, month: number): number {
  if (month === 2) return year % 4 === 0 && (year % 100 !== 0 || year % 400 === 0) ? 29 : 28;
  return [4, 6, 9, 11].includes(month) ? 30 : 31;
}

function currencyOf(text: string): MoneyValue['currency'] {
  if (/^\$|usd/i.test(text)) return 'USD';
  if (/€|eur/i.test(text)) return 'EUR';
  if (/£|gbp/i.test(text)) return 'GBP';
  return /đ|₫|vnd|dong/iu.test(text) ? 'VND' : '';
}

function readNumber(figures: string): number | undefined {
  if (/^\d{1,3}(?:(?:\.\d{3})+|(?:,\d{3})+)$/.test(figures)) return Number(figures.replace(/[.,]/g, ''));
  if (/^(?:\d{1,3}(?:,\d{3})*|\d+)\.\d{1,2}$/.test(figures)) return Number(figures.replace(/,/g, ''));
  if (/^(?:\d{1,3}(?:\.\d{3})*|\d+),\d{1,2}$/.test(figures)) {
    return Number(figures.replace(/\./g, '').replace(',', '.'));
  }
  return /^\d+$/.test(figures) ? Number(figures) : undefined;
}

function whole(digits: string): number | undefined {
  const value = Number(digits);
  return Number.isSafeInteger(value) ? value : undefined;
}
