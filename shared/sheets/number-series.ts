// Numbers that go up or down by the same step, as people begin them to have them continued: 10, 20, 30.
import { isCode, parseNumericText, withLatinDigits } from './formula/numeric-text.ts';

export interface NumberSeries {
  first: number;
  step: number;
  /** So many digits behind the point belong to every member. */
  decimals: number;
  /** How many stand before it at least, in "007". */
  digits?: number;
  /** All are written with a plus, as telephone numbers are. */
  hasPlus?: boolean;
}

/**
 * Null for fewer than two texts, for a text that is no plain number or too long to be counted on, and for steps of different size.
 */
export function seriesOf(texts: readonly string[]): NumberSeries | null {
  const plain = texts.map((text) => text.trim());
  if (plain.length < 2 || !plain.every((text) => PLAIN_NUMBER.test(text))) return null;
  if (plain.some((text) => text.replace(/\D/g, '').length > MOST_DIGITS)) return null;
  const decimals = Math.max(...plain.map((text) => text.split('.')[1]?.length ?? 0));
  const values = plain.map(Number);
  // Adding zero makes a plain one of "-0".
  const steps = values.slice(1).map((value, at) => Number((value - values[at]!).toFixed(decimals)) + 0);
  if (!steps.every((step) => step === steps[0])) return null;
  const series: NumberSeries = { first: values[0]!, step: steps[0]!, decimals };
  if (plain.some((text) => /^[+-]?0\d/.test(text)))
    series.digits = Math.max(...plain.map((text) => /\d+/.exec(text)![0].length));
  if (plain.every((text) => text.startsWith('+'))) series.hasPlus = true;
  return series;
}

/** Written as the others are; the first one is at 0. */
export function memberOf({ first, step, decimals, digits = 0, hasPlus }: NumberSeries, at: number): string {
  const number = first + step * at;
  const [whole, ...behind] = Math.abs(number).toFixed(decimals).split('.');
  const sign = number < 0 ? '-' : hasPlus ? '+' : '';
  return sign + [whole!.padStart(digits, '0'), ...behind].join('.');
}

export interface AmountSigns {
  before: string;
  behind: string;
}

/** What stands around amounts that are all written so: "$10", "12,50 €", "10%". Without any, and around other texts, nothing. */
export function amountSigns(texts: readonly string[]): AmountSigns {
  const [around, ...others] = texts.map((text) => {
    const [, before = '', , behind = ''] = (parseNumericText(text) !== null && AMOUNT.exec(text)) || [];
    return { before, behind };
  });
  const areAlike = others.every(({ before, behind }) => before === around!.before && behind === around!.behind);
  return around && areAlike ? around : { before: '', behind: '' };
}

export function withoutSigns(text: string, { before, behind }: AmountSigns): string {
  return text.startsWith(before) && text.endsWith(behind)
    ? text.slice(before.length, text.length - behind.length)
    : text;
}

/** "1,50" as 1.50 and "1,200" as 1200, to be counted on. Any text that is more than digits and their signs stays. */
export function plainText(text: string): string {
  const number =
    ONLY_NUMBER.test(text) && !PLAIN_NUMBER.test(text) && !isCode(text) ? parseNumericText(text) : null;
  if (number === null) return text;
  const places = /[.,٫](\p{Nd}+)$/u.exec(text)?.[1]?.length ?? 0;
  return number.toFixed(places === 3 && Number.isInteger(number) ? 0 : places);
}

/** Writes a plain number as others are written: with their decimal sign, their thousands and their digits. */
export function writtenLike(others: readonly { shown: string; plain: string }[], number: string): string {
  const signIn = (place: RegExp, tells: RegExp) =>
    others.flatMap(({ shown, plain }) => (tells.test(plain) ? (place.exec(shown)?.[1] ?? []) : []))[0];
  const group = signIn(/^\D?\p{Nd}{1,3}(\P{Nd})\p{Nd}{3}(?!\p{Nd})/u, /^\D?\d{4}/);
  const [whole, ...behind] = number.split('.');
  const parted = group ? whole!.replace(/\B(?=(?:\d{3})+$)/g, group) : whole!;
  const written = [parted, ...behind].join(signIn(/([.,٫])\p{Nd}+$/u, /\./) ?? '.');
  const [digit] =
    others
      .map(({ shown }) => shown)
      .join('')
      .match(/(?!\d)\p{Nd}/u) ?? [];
  if (!digit) return written;
  const zero = digit.charCodeAt(0) - Number(withLatinDigits(digit));
  return written.replace(/\d/g, (each) => String.fromCharCode(zero + Number(each)));
}

const AMOUNT = /^(\P{Nd}*?)([+-]?\p{Nd}(?:.*\p{Nd})?)(\P{Nd}*)$/u;
const ONLY_NUMBER = /^[+-]?[\p{Nd}.,٫٬'’\s]+$/u;

/** A number keeps no more. */
const MOST_DIGITS = 15;

const PLAIN_NUMBER = /^[+-]?\d+(?:\.\d+)?$/;
