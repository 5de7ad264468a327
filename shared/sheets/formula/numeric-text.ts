// The one reader of numbers that people write in cells: "$1,200", "12,5", "1.234,50 €", "12.50 CHF", "1'200", "12%".
import type { GridLocale } from './values.ts';

export const MONEY_SIGNS = '$€£¥₫₹₩₺₽฿₪৳';
/** The names of currencies that are nothing else, as patterns: an amount with one of them is a number everywhere. */
export const MONEY_NAMES = [
  ...'USD EUR GBP CHF JPY CNY INR KRW AUD CAD NZD BRL MXN SEK NOK DKK PLN CZK HUF RON TRY VND ZAR SGD HKD'.split(
    ' ',
  ),
  ...['[A-Z]{1,2}[$]', 'kr[.]?', 'zł', 'Kč'],
] as const;

/**
 * The number, or null when the text is none. It knows no language: a single point is always a decimal point, and a
 * single comma before exactly three digits always groups.
 */
export function parseNumericText(given: string): number | null {
  if (PLAIN.test(given)) return Number(given);
  let rest = bare(withLatinDigits(given));
  const isPercentage = rest.endsWith('%');
  if (isPercentage) rest = rest.slice(0, -1);
  if (rest.includes(',')) {
    const ungrouped = withoutGroups(rest);
    if (ungrouped === null) return null;
    rest = ungrouped;
  }
  if (rest.length > 4 && GROUPED_BY_APOSTROPHES.test(rest)) rest = rest.replace(/['’]/g, '');
  if (!NUMBER.test(rest)) return null;
  return isPercentage ? Number(rest) / 100 : Number(rest);
}

/**
 * What a text says where a comma stands before the decimals and points only part thousands: "12.500" is no 12.5 there, and
 * "1,125" no 1125. Null for "12,50" and all others that can't be taken for something else.
 */
export function numberWithComma(text: string): number | null {
  const thousands = pointedThousands(text);
  if (thousands !== null) return thousands;
  const written = bare(withLatinDigits(text));
  return THREE_DECIMALS.test(written) ? parseNumericText(written.replace(',', '.')) : null;
}

/** What a text says where points part thousands; null for a text without such points. */
export function pointedThousands(text: string): number | null {
  const written = text.includes('٫') ? '' : bare(withLatinDigits(text));
  if (!POINTED.test(written) || NETWORK_ADDRESS.test(text.trim())) return null;
  return parseNumericText(written.replaceAll('.', ''));
}

/**
 * Digits that name something and are no amount: "007", "+491712345678", "0171 234567", the article "12E3". Blanks group thousands, or they
 * part a telephone or card number. Of more than 15 digits, numbers keep no more.
 */
export function isCode(given: string): boolean {
  const text = withLatinDigits(given);
  if (/^0\d|^[^\d.,]*\d{16}|^\+\d{7,}$|^\d+e\d+$/i.test(text)) return true;
  return /\d\s+\d/.test(text) && !PARTED_THOUSANDS.test(text);
}

/** Without the name of a currency: whoever corrects "1,250.00 CHF" leaves it there. */
export function withoutCurrency(text: string): string {
  return text.replace(CURRENCY, '$1');
}

/** An amount below zero as the books have it, "(1,250.00)" or "1,250.00-", with a minus. All other texts stay as they are. */
export function withMinus(text: string): string {
  return text.endsWith('-') ? text.replace(MINUS_BEHIND, '-$1') : text.replace(IN_BRACKETS, '-$1$2$3');
}

/** Whether a list has such amounts among others. Alone, "(1)" and "(2)" are footnotes. */
export function areBooked(texts: readonly string[]): boolean {
  if (!texts.some((text) => MAY_BE_BOOKED.test(text))) return false;
  const filled = texts.map((text) => text.trim()).filter((text) => text && !NO_AMOUNT.test(text));
  const plain = filled.filter((text) => withMinus(text) === text);
  return plain.length > 0 && filled.every((text) => parseNumericText(withMinus(text)) !== null);
}

/** What stands before the decimals in most of the texts that tell: "12,50", "0,125" and "1.250.000" do. Null where none does. */
export function decimalSignOf(texts: Iterable<string>): ',' | '.' | null {
  let more = 0;
  for (const text of texts) {
    const sign = (DECIMALS.exec(text) ?? FRACTION.exec(text))?.[1];
    if (sign && parseNumericText(text) !== null) more += sign === ',' ? 1 : -1;
    else if (!sign && !NETWORK_ADDRESS.test(text))
      more += LAKHS.test(text) ? -1 : (SIGN_OF_MILLIONS[MILLIONS.exec(text)?.[1] ?? ''] ?? 0);
  }
  if (more === 0) return null;
  return more > 0 ? ',' : '.';
}

/**
 * Reads amounts that stand together, such as those of one column: answers what a text says where it would say something else in another
 * place, and null for all others. Where none of them tells, points part thousands as they do in their language.
 */
export function readerAmong(
  texts: Iterable<string>,
  { decimal }: Pick<GridLocale, 'decimal'>,
): (text: string) => number | null {
  const sign = decimalSignOf(texts);
  if (sign === ',') return numberWithComma;
  if (decimal === '.') return () => null;
  return sign === null
    ? pointedThousands
    : (text) => (numberWithComma(text) === null ? null : parseNumericText(text));
}

/** "٣٫٥", "१२" and "１２" are written as 3.5 and 12 are elsewhere. */
export function withLatinDigits(text: string): string {
  if (!OTHER_DIGITS.test(text)) return text;
  return text.replace(OTHER_SIGNS, (sign) => {
    const place = SIGNS.indexOf(sign);
    if (place >= 0) return LATIN_SIGNS[place]!.trim();
    const code = sign.charCodeAt(0);
    return String(code - ZEROS.find((zero) => code >= zero && code < zero + 10)!);
  });
}

const MAY_BE_BOOKED = /\d\s*\)|\d-\s*$/;
/** What is written for nothing: "-", "$-", "- €". */
const NO_AMOUNT = /^[^\p{L}\d]{0,2}\s*[-–—]\s*[^\p{L}\d]?$/u;
const MINUS_BEHIND = /^([^\d()+-]{0,3}\d[\d.,' ]*(?<=\d))-$/;
const IN_BRACKETS = /^([^\d()]{0,3})\(([^()+\-\d]*\d[^()]*)\)([^\d()]{0,3})$/;
const around = (names: string) =>
  new RegExp(`^([-+\u2212]?)\\s*(?:${names})\\s*(?=[-+\u2212.\\d])|(?<=\\d)\\s*(?:${names})$`);
const NAMED = around(MONEY_NAMES.join('|'));
/** "Fr. 5" may be a Friday, and "6 Ft" a length. */
const CURRENCY = around([...MONEY_NAMES, 'Fr[.]', 'Ft', 'lei'].join('|'));
/** A cell may hold a whole letter. */
const LONGEST_AMOUNT = 40;
const LETTER_A = 65;
/** Arabic, Persian, Devanagari, Bengali, Gurmukhi, Gujarati, Odia, Tamil, Telugu, Kannada, Malayalam, Thai, and those as wide as Chinese letters. */
const ZEROS = [...'٠۰०০੦૦୦௦౦೦൦๐０'].map((zero) => zero.charCodeAt(0));
const OTHER_DIGITS = new RegExp(
  `[${ZEROS.map((zero) => `${String.fromCharCode(zero)}-${String.fromCharCode(zero + 9)}`).join('')}]`,
);
/** What stands between such digits, and what each is elsewhere. An Arabic thousands sign always parts thousands: it can go. */
const SIGNS = '٫٬٪．，％－＋';
const LATIN_SIGNS = '. %.,%-+';
const OTHER_SIGNS = new RegExp(`${OTHER_DIGITS.source}|[${SIGNS}]`, 'g');
/** "+1 250" is what something has risen by. Behind a plus, more than eight digits are a telephone number. */
const PARTED_THOUSANDS = /^(?:[^\d+]*\d{1,3}(?:\s\d{3})+|\+\d{1,2}(?:\s\d{3}){1,2}|\+\d{3}\s\d{3})(?!\s?\d)/;
/** 192.168.100.200 looks like billions. */
const NETWORK_ADDRESS = /^\d+(?:\.[12]\d\d){3}$/;
const MILLIONS = /^\D{0,4}[1-9]\d{0,2}([.,])\d{3}(?:\1\d{3})+\D{0,4}$/;
/** In India, 1,00,000 is a hundred thousand. */
const LAKHS = /^\D{0,4}[1-9]\d?(?:,\d{2})+,\d{3}\D{0,4}$/;
const SIGN_OF_MILLIONS: Readonly<Record<string, number>> = { '.': 1, ',': -1 };
const POINTED = /^[+-]?[1-9]\d{0,2}(?:\.\d{3})+%?$/;
const THREE_DECIMALS = /^[+-]?[1-9]\d*,\d{3}%?$/;
const DECIMALS = /^\D{0,4}\d[\d.,]*([.,])(?:\d{1,2}|\d{4,})\D{0,4}$/;
/** No thousands begin with a zero. */
const FRACTION = /^\D{0,4}0([.,])\d{3}\D{0,4}$/;
const PLAIN = /^-?\d+(?:\.\d+)?$/;
/** Beside Hebrew and Arabic amounts stand marks that nobody sees. */
const SIGNS_AND_SPACES = new RegExp(`[${MONEY_SIGNS}\\s\\u00a0\\u202f\\u200e\\u200f\\u061c]`, 'g');
const MONEY_BETWEEN = new RegExp(`\\d[^\\d${MONEY_SIGNS}]*[${MONEY_SIGNS}]\\D*\\d`);
/** In Switzerland: 1'250.00. */
const GROUPED_BY_APOSTROPHES = /^[+-]?\d{1,3}(?:['’]\d{3})+(?:\.\d+)?$/;
/** Also as in India: 1,00,000. The last three digits always stand together. */
const GROUPED = /^[+-]?\d{1,3}(?:,\d{2,3})*,\d{3}$/;
const NUMBER = /^[+-]?(?:\d+(?:\.\d*)?|\.\d+)(?:e[+-]?\d+)?$/i;

/** Without signs of currencies and spaces. Printed pages have a minus that is no hyphen. "10, 12" and "€100 €80" are two numbers, and stay so. */
function bare(text: string): string {
  if (MONEY_BETWEEN.test(text) || (/,\s+\d/.test(text) && !/[^\d.,\s]/.test(text))) return text;
  const written = (hasNameAtOneEnd(text) ? text.trim().replace(NAMED, '$1') : text).replace(
    SIGNS_AND_SPACES,
    '',
  );
  return written.charCodeAt(0) === 0x2212 ? `-${written.slice(1)}` : written;
}

/** Most texts are no amounts, and there may be thousands of them. */
function hasNameAtOneEnd(text: string): boolean {
  if (text.length > LONGEST_AMOUNT) return false;
  const isLetterAt = (at: number) => text.charCodeAt(at) >= LETTER_A;
  const begin = /^[-+\u2212]/.test(text) ? 1 : 0;
  return isLetterAt(begin) !== isLetterAt(text.length - (text.endsWith('.') ? 2 : 1));
}

function withoutGroups(text: string): string | null {
  const lastComma = text.lastIndexOf(',');
  const lastPoint = text.lastIndexOf('.');
  if (lastPoint >= 0) {
    return lastComma > lastPoint ? text.replaceAll('.', '').replace(',', '.') : text.replaceAll(',', '');
  }
  const behind = text.length - lastComma - 1;
  const isDecimal = text.indexOf(',') === lastComma && behind > 0 && (behind !== 3 || /^[+-]?0?,/.test(text));
  if (isDecimal) return text.replace(',', '.');
  return GROUPED.test(text) ? text.replaceAll(',', '') : null;
}
