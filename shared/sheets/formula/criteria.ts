// What the conditional functions share: when two values are equal, when one meets a criterion such as ">5" or "app*",
// and which positions of a range do.
import { numberWithComma, parseNumericText } from './numeric-text.ts';
import { CalcError, type GridArg, type GridLocale, type GridValue } from './values.ts';
import { dottedDay } from './written-days.ts';

/** Numbers by value, also when they are written as texts; texts without regard to case. */
export function sameValue(one: GridValue, other: GridValue): boolean {
  if (one === other) return true;
  const [a, b] = [numberIn(one), numberIn(other)];
  return a !== null && b !== null ? a === b : String(one).toLowerCase() === String(other).toLowerCase();
}

/** Reads a criterion once for many values, those of `among`. In a German table, ">1.200" is above twelve hundred. */
export function criterionTest(
  criterion: GridValue,
  locale?: GridLocale,
  among: readonly GridValue[] = [],
): (value: GridValue) => boolean {
  if (typeof criterion === 'number') return (value) => sameValue(value, criterion);
  const text = criterion.trim();
  const operator = OPERATORS.find((sign) => text.startsWith(sign));
  const rest = operator ? text.slice(operator.length).trimStart() : text;
  const plain = parseNumericText(rest) ?? rest;
  const amount = numberAsIn(locale, rest);
  const wanted = amount === null || areTexts(among, amount, plain) ? plain : amount;
  const isIt = (value: GridValue) => sameValue(value, wanted);
  if (operator) {
    const operand = amount ?? plain;
    if (operator === '=') return isIt;
    if (operator === '<>') return (value) => !isIt(value);
    const day = dottedDay(rest);
    // An empty cell is neither less than 50 nor before a day.
    return (value) => value !== '' && isOrdered(dayIn(value, day), operator, day ?? operand);
  }
  if (/[*?]/.test(text)) return (value) => fitsPattern(String(value).toLowerCase(), text.toLowerCase());
  return isIt;
}

/** Accounts such as "4.100" that are texts have no number of their language beside them: 4.1 is there, and 4100 isn't. */
function areTexts(values: readonly GridValue[], amount: number, plain: GridValue): boolean {
  if (values.some((value) => sameValue(value, amount))) return false;
  // Where all are whole, 1 is no "1.000".
  const isSmall = typeof plain === 'number' && Number.isInteger(plain) && plain < 1000;
  return !isSmall || values.some((value) => typeof value === 'number' && !Number.isInteger(value));
}

function numberAsIn(locale: GridLocale | undefined, text: string): number | null {
  return locale?.decimal === ',' ? numberWithComma(text) : null;
}

/** The numbers at the positions of the first range where every range meets its criterion. */
export function conditionalPick(
  args: GridArg[],
  firstPair: number,
  values?: GridArg,
  locale?: GridLocale,
): number[] {
  const pairs = pairsIn(args, firstPair, locale);
  return numbersAt(values ?? args[firstPair]!, args[firstPair]!.v.length, pairs);
}

export function conditionalCount(args: GridArg[], firstPair: number, locale?: GridLocale): number {
  const pairs = pairsIn(args, firstPair, locale);
  let count = 0;
  for (let at = 0; at < args[firstPair]!.v.length; at++) if (isMet(pairs, at)) count++;
  return count;
}

export function numberIn(value: GridValue): number | null {
  return typeof value === 'number' ? value : parseNumericText(value);
}

interface Pair {
  values: GridValue[];
  meets(value: GridValue): boolean;
}

const OPERATORS = ['<=', '>=', '<>', '=', '<', '>'] as const;

function pairsIn(args: GridArg[], first: number, locale?: GridLocale): Pair[] {
  const pairs: Pair[] = [];
  for (let at = first; at + 1 < args.length; at += 2) {
    const values = args[at]!.v;
    pairs.push({ values, meets: criterionTest(args[at + 1]!.v[0] ?? '', locale, values) });
  }
  if (!pairs.length) throw CalcError.of('#N/A');
  return pairs;
}

function numbersAt(target: GridArg, positions: number, pairs: Pair[]): number[] {
  const picked: number[] = [];
  for (let at = 0; at < positions; at++) {
    const value = target.v[at] ?? '';
    if (value === '' || !isMet(pairs, at)) continue;
    const number = numberIn(value);
    if (number !== null) picked.push(number);
  }
  return picked;
}

function isMet(pairs: Pair[], at: number): boolean {
  return pairs.every(({ values, meets }) => meets(values[at] ?? ''));
}

/** Days that are written with points follow each other as days, where the criterion names one. */
function dayIn(value: GridValue, day: number | null): GridValue {
  return day === null || typeof value === 'number' ? value : (dottedDay(value) ?? value);
}

function isOrdered(value: GridValue, operator: string, operand: GridValue): boolean {
  const number = numberIn(value);
  const [a, b] =
    number !== null && typeof operand === 'number'
      ? [number, operand]
      : [String(value).toLowerCase(), String(operand).toLowerCase()];
  if (operator === '<') return a < b;
  if (operator === '>') return a > b;
  return operator === '<=' ? a <= b : a >= b;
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
