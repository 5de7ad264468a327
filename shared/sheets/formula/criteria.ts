// What the conditional functions share: when two values are equal, when one meets a criterion such as ">5" or "app*",
// and which positions of a range do.

import { compare, FITS, isSameNumber } from './calculation.ts';
import { partsOfSerial } from './date-serials.ts';
import type { GridContext } from './formula-parser.ts';
import { numberWithComma } from './numeric-text.ts';
import { momentReader } from './read-moments.ts';
import { valueOfText } from './read-value.ts';
import {
  CalcError,
  type CellValue,
  type DayOrder,
  type GridArg,
  type GridLocale,
  type GridValue,
  used,
  WrittenNumber,
} from './values.ts';
import { dayOrderAmong, isOfOurTime, type ShownCell } from './written-days.ts';

/** Numbers by value, also when they are written as texts; texts without regard to case. */
export function sameValue(one: CellValue, other: CellValue): boolean {
  if (one === other) return true;
  const [a, b] = [numberIn(one), numberIn(other)];
  return a !== null && b !== null
    ? isSameNumber(a, b)
    : String(one).toLowerCase() === String(other).toLowerCase();
}

/**
 * Reads a criterion once for many values, those of `among`. In a German table, ">1.200" is above twelve hundred. Days and times are compared as
 * such, however they are written; `order` is asked where 1/2/2026 may be two days, and that matters.
 */
export function criterionTest(
  criterion: GridValue,
  locale?: GridLocale,
  among: readonly CellValue[] = [],
  order: () => DayOrder | null = () => null,
  lang = locale?.lang,
): (value: CellValue) => boolean {
  const text = String(criterion).trim();
  const operator = OPERATORS.find((sign) => text.startsWith(sign));
  const rest = operator ? text.slice(operator.length).trimStart() : text;
  const plain =
    typeof criterion === 'number'
      ? criterion
      : (numberIn(valueOfText(rest, locale ?? { decimal: '.' })) ?? rest);
  const amount = typeof criterion === 'number' ? null : numberAsIn(locale, rest);
  const asMoments = momentComparison(amount ?? plain, order, lang);
  if (operator === '=' || operator === '<>' || (!operator && !/[*?]/.test(text))) {
    const wanted = amount === null || areTexts(among, amount, plain) ? plain : amount;
    const isIt = (value: CellValue) => sameValue(value, wanted) || asMoments(value, FITS['=']) === true;
    return operator === '<>' ? (value) => !isIt(value) : isIt;
  }
  if (!operator) return (value) => value !== '' && fitsPattern(String(value).toLowerCase(), text.toLowerCase());
  // An empty cell is neither less than 50 nor before a day.
  return (value) =>
    value !== '' && (asMoments(value, FITS[operator]) ?? isOrdered(value, FITS[operator], amount ?? plain));
}

/** Accounts such as "4.100" that are texts have no number of their language beside them: 4.1 is there, and 4100 isn't. */
function areTexts(values: readonly CellValue[], amount: number, plain: GridValue): boolean {
  if (values.some((value) => sameValue(value, amount))) return false;
  // Where all are whole, 1 is no "1.000".
  const isSmall = typeof plain === 'number' && Number.isInteger(plain) && plain < 1000;
  return !isSmall || values.some((value) => typeof value === 'number' && !Number.isInteger(value));
}

function numberAsIn(locale: GridLocale | undefined, text: string): number | null {
  return locale?.decimal === ',' ? numberWithComma(text) : null;
}

/** The table in which a formula stands. */
export interface ConditionPlace {
  locale: GridLocale;
  grid: GridContext;
}

/** What stands at the positions of the first range where every range meets its criterion. */
export function conditionalPick(
  args: GridArg[],
  firstPair: number,
  values: GridArg | undefined,
  place: ConditionPlace,
): CellValue[] {
  const pairs = pairsIn(args, firstPair, place);
  const positions = args[firstPair]!.v.length;
  const { v } = values ?? args[firstPair]!;
  if (v.length < positions) throw CalcError.of('#VALUE!');
  return v.slice(0, positions).filter((_, at) => isMet(pairs, at));
}

export function conditionalCount(args: GridArg[], firstPair: number, place: ConditionPlace): number {
  const pairs = pairsIn(args, firstPair, place);
  let count = 0;
  for (let at = 0; at < args[firstPair]!.v.length; at++) if (isMet(pairs, at)) count++;
  return count;
}

/** What the column of a range has first where it writes days, or else these criteria, or the language. */
export function dayOrderIn(
  { cells }: GridArg,
  criteria: readonly GridValue[],
  { locale, grid }: ConditionPlace,
): DayOrder | null {
  const written = criteria.map((each): ShownCell => [String(each).replace(/^[<>=\s]+/, '')]);
  const inColumn = cells ? grid.dayOrder?.(cells.c0) : null;
  return inColumn ?? dayOrderAmong(written) ?? locale.dayOrder ?? null;
}

/** Of an amount, or a code such as 007. Days and times are compared as such, and long codes by their digits: a number keeps only 15. */
function numberIn(value: CellValue): number | null {
  if (typeof value === 'number') return value;
  const isShort = value instanceof WrittenNumber && !value.isMoment && Math.abs(value.number) < LONGEST;
  return isShort ? value.number : null;
}

const LONGEST = 1e15;

interface Pair {
  values: CellValue[];
  meets(value: CellValue): boolean;
}

type Fits = (order: number) => boolean;
const OPERATORS = Object.keys(FITS) as (keyof typeof FITS)[];

function pairsIn(args: GridArg[], first: number, place: ConditionPlace): Pair[] {
  const criteria: GridValue[] = [];
  for (let at = first + 1; at < args.length; at += 2) criteria.push(used(args[at]!.v[0] ?? ''));
  if (!criteria.length) throw CalcError.of('#N/A');
  return criteria.map((criterion, at) => {
    const range = args[first + at * 2]!;
    if (range.v.length !== args[first]!.v.length) throw CalcError.of('#VALUE!');
    const order = () => dayOrderIn(range, criteria, place);
    return { values: range.v, meets: criterionTest(criterion, place.locale, range.v, order) };
  });
}

function isMet(pairs: Pair[], at: number): boolean {
  return pairs.every(({ values, meets }) => meets(values[at] ?? ''));
}

/**
 * Compares a value with the operand where one of them is a day or a time that is written out; null for all others. Where nothing says whether
 * 1/2/2026 is in January or in February, and the answer would be another one, there is none: nobody would see that a sum was guessed.
 */
function momentComparison(operand: GridValue, order: () => DayOrder | null, lang = '') {
  const isMoment = typeof operand === 'string';
  const wanted = momentReader({ lang, isAmongDays: true, year: new Date().getFullYear() })(operand);
  // "5 March" is a day of the year that is asked for.
  const asked = wanted[0] === null ? 0 : Math.floor(wanted[0] / 86_400);
  const year = isOfOurTime(asked) ? partsOfSerial(asked).y : null;
  const readingsOf = momentReader({ lang, isAmongDays: isMoment, year });
  let told: DayOrder | null | undefined;
  const orderTold = () => (told === undefined ? (told = order()) : told);
  return (value: CellValue, fits: Fits): boolean | null => {
    if (wanted[0] === null || (!isMoment && typeof value === 'number')) return null;
    const read = readingsOf(value);
    // No word is before a day, or after it.
    if (read[0] === null) return isMoment ? false : null;
    const under = (each: 0 | 1 | 2) => fits(read[each]! - wanted[each]!);
    const hasOtherYear = [read, wanted].some(([one, other, third]) => third !== one && third !== other);
    if (hasOtherYear && orderTold() === 'year') return under(2);
    const [dayFirst, monthFirst] = [under(0), under(1)];
    if (dayFirst === monthFirst) return dayFirst;
    if (!orderTold()) throw CalcError.of('#VALUE!');
    return told === 'day' ? dayFirst : monthFirst;
  };
}

/** Texts follow each other by their letters. None is above a number, or below it. */
function isOrdered(value: CellValue, fits: Fits, operand: GridValue): boolean {
  const number = numberIn(value);
  if (number !== null && typeof operand === 'number') return fits(compare(number, operand));
  if (number !== null || typeof operand === 'number') return false;
  return fits(compare(String(value).toLowerCase(), String(operand).toLowerCase()));
}

/** The whole text against a pattern in which "*" is any run and "?" any character, without ever trying twice. */
function fitsPattern(text: string, pattern: string): boolean {
  let [at, in_] = [0, 0];
  let [star, from] = [-1, 0];
  while (at < text.length) {
    if (pattern[in_] === '*') {
      star = in_++;
      from = at;
    } else if (in_ < pattern.length && (pattern[in_] === '?' || pattern[in_] === text[at])) {
      in_++;
      at++;
    } else if (star >= 0) {
      in_ = star + 1;
      at = ++from;
    } else return false;
  }
  while (pattern[in_] === '*') in_++;
  return in_ === pattern.length;
}
