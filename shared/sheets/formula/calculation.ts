// Values as numbers, and what can't be calculated with them.
import { CalcError, type CellValue, type GridValue, WrittenNumber } from './values.ts';

/** An empty text is 0; a text that is no number throws. */
export function asNumber(value: GridValue): number {
  const number = numberOf(value) ?? (String(value).trim() === '' ? 0 : null);
  if (number === null) throw CalcError.of('#VALUE!');
  return number;
}

/** The booleans are 1 and 0. Null for an empty cell, and for a text that is no number. */
export function numberOf(value: CellValue): number | null {
  if (typeof value === 'number') return value;
  if (value instanceof CalcError) throw value;
  if (value instanceof WrittenNumber) return value.sureNumber;
  if (value === 'TRUE') return 1;
  return value === 'FALSE' ? 0 : null;
}

/** By the order of two values. Longer signs come first: "<=" begins with another one. */
export const FITS = {
  '<=': (order: number) => order <= 0,
  '>=': (order: number) => order >= 0,
  '<>': (order: number) => order !== 0,
  '=': (order: number) => order === 0,
  '<': (order: number) => order < 0,
  '>': (order: number) => order > 0,
};

/**
 * Whether two values stand to each other as the sign says. Days and times follow the calendar and the clock, and an empty cell is neither
 * above 0 nor below it; whatever else isn't two numbers follows its letters.
 */
export function isSo(left: GridValue, sign: keyof typeof FITS, right: GridValue): boolean {
  const fits = FITS[sign];
  if (typeof left === 'number' && typeof right === 'number') return fits(compare(left, right));
  const isEmptyZero = sign !== '=' && sign !== '<>';
  const [one, other] = [left, right].map((value) => (value === '' && isEmptyZero ? [0, 0] : bothDays(value)));
  if (!one || !other) return fits(compare(String(left), String(right)));
  const is = fits(compare(one[0]!, other[0]!));
  // 1/2/2027 is two days, and it matters which.
  if (is !== fits(compare(one[1]!, other[1]!))) throw CalcError.of('#VALUE!');
  return is;
}

/** With the month first, and with the day. Null for whatever is no day, no time and no number. */
function bothDays(value: GridValue): number[] | null {
  if (typeof value === 'number') return [value, value];
  if (!(value instanceof WrittenNumber && value.isMoment)) return null;
  return [value.number, value.other ?? value.number];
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
