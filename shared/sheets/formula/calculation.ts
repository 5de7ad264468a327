// Values as numbers, and what can't be calculated with them.
import { parseNumericText } from './numeric-text.ts';
import { CalcError, type GridValue } from './values.ts';

/** An empty text is 0, the booleans are 1 and 0; a text that is no number throws. */
export function asNumber(value: GridValue): number {
  if (typeof value === 'number') return value;
  const text = value.trim();
  if (text === '') return 0;
  if (text === 'TRUE') return 1;
  if (text === 'FALSE') return 0;
  const number = parseNumericText(text);
  if (number === null) throw CalcError.of('#VALUE!');
  return number;
}

/** A root of a negative number is none. */
export function powerOf(base: number, exponent: number): number {
  const power = base ** exponent;
  if (Number.isNaN(power)) throw CalcError.of('#VALUE!');
  return power;
}

/**
 * Most decimals are held with a small error. To whoever checks their books, 0.1+0.2 is 0.3 all the same. Whole numbers have none: they may be
 * those of two cards.
 */
export function isSameNumber(one: number, other: number): boolean {
  if (one === other) return true;
  if (Number.isInteger(one) && Number.isInteger(other)) return false;
  return Math.abs(one - other) < ERROR * Math.max(Math.abs(one), Math.abs(other));
}

/** Down a long account, the errors of all its rows would add up: it wouldn't be 0 when it is settled. */
export function added(one: number, other: number): number {
  const sum = one + other;
  if (Number.isInteger(sum)) return sum;
  const written = Math.round(sum * PARTS_OF_ONE) / PARTS_OF_ONE;
  return Math.abs(sum - written) < ERROR * Math.max(Math.abs(one), Math.abs(other)) ? written : sum;
}

export function compare<T extends number | string>(one: T, other: T): number {
  if (typeof one === 'number' && typeof other === 'number' && isSameNumber(one, other)) return 0;
  if (one < other) return -1;
  return one > other ? 1 : 0;
}

const ERROR = 1e-15;
/** No amount has more decimals. */
const PARTS_OF_ONE = 1e4;
