// What an ask measures: "longer than 2 minutes", "under 5mb", "over $200", "between 3 and 5 pages".

import type { ClosedFilter, MoneyFilter } from '../../records/ask-reading.ts';
import type { AskToken } from '../../records/ask-token.ts';
import { askLocales } from '../../words/ask-locales.ts';
import { isYearWord, numOf } from '../ask-words.ts';
import { take, type UsedFlags } from '../order/used-flags.ts';
import { type ClosedUnit, closed } from './closed.ts';
import type { KindContext } from './kind-context.ts';
import { MONEY_WORDS, type MoneyAmount, markedAmounts, moneyAt } from './money-at.ts';

type Op = ClosedFilter['op'];

/**
 * In words. Comparisons are tried from this length downwards on both sides of an amount.
 */
const LONGEST_COMPARISON = 4;
/**
 * The unit needs two letters or more, so "5mb" fits and "4k" doesn't.
 */
const GLUED = /^(\d+(?:[.,]\d+)?)([a-z]{2,})$/;
const RANGE = /^(\d+)-(\d+)$/;
const CENTS = /^\d+\.\d\d$/;
/**
 * Takes exactly one group of thousands with cents, such as "1,234.50". The lookbehind keeps it
 * from starting inside a longer number: "1,234,567.50" gives no match at all.
 */
const GROUPED = /(?<![\p{L}\d.,])\d{1,3},\d{3}\.\d\d(?!\d)/gu;
const DECIMAL = /^\d+(?:[.,]\d+)?$/;

/** The lengths, pages and sizes that an ask bounds. */
export function readBounds(tokens: readonly AskToken[], used: UsedFlags, context: KindContext): ClosedFilter[] {
  const filters: ClosedFilter[] = [];
  for (let at = 0; at < tokens.length; at++) {
    const amount = used[at] ? undefined : measureAt(tokens, at);
    if (!amount || isTaken(used, at, at + amount.len)) continue;
    const { unit, len, values } = amount;
    const bound = comparisonAround(tokens, used, at, at + len);
    // In "between 2 and 5 pages" the 2 has no unit after it and is passed over. At the 5, the
    // first end is looked up backwards.
    const other = values.length === 1 ? betweenBefore(tokens, at) : undefined;
    const range = values.length === 2 ? values : other !== undefined ? [other, values[0]!] : undefined;
    if (range) {
      // Both ends take the unit of the second: "between 2 and 5 minutes" gives above 120 and below
      // 300 seconds.
      filters.push(
        { key: unit.key, op: 'gt', value: range[0]! * unit.mult },
        { key: unit.key, op: 'lt', value: range[1]! * unit.mult },
      );
      take(used, other === undefined ? bound.from : at - 3, at + len);
      continue;
    }
    const isMeant = unit.key === 'duration' ? context.timed() : unit.key === 'pages' && context.paged();
    // A measure without a comparison counts only where the ask is about things with a length or
    // pages. A size never does, so a plain "5mb" sets no bound.
    if (bound.op === 'near' && !isMeant) continue;
    filters.push({ key: unit.key, op: bound.op, value: values[0]! * unit.mult });
    // Marks the words of the comparison too, so that no later step reads them again.
    take(used, bound.from, bound.to);
  }
  return filters;
}

/** The amounts of money that it bounds. */
export function readMoney(
  ask: string,
  tokens: readonly AskToken[],
  used: UsedFlags,
  context: KindContext,
): MoneyFilter[] {
  // Of an invoice, "1,234.50" is an amount without its sign, too.
  const marked = new Set([...markedAmounts(ask), ...(context.money() ? (ask.match(GROUPED) ?? []) : [])]);
  const filters: MoneyFilter[] = [];
  for (let at = 0; at < tokens.length; at++) {
    const amount = used[at] ? null : sumAt(ask, tokens, at, marked);
    if (!amount || isTaken(used, at, at + amount.len)) continue;
    const joint = at + amount.len;
    const next = isRange(tokens, at - 1, joint) ? sumAt(ask, tokens, joint + 1, marked) : null;
    // Two bare numbers between range words could be anything, so one end at least must show that
    // it is money.
    if (next && !(amount.bare && next.bare)) {
      // "Between 50 and 100 dollars", "từ 50 đến 100 nghìn"
      const unit = amount.bare ? next.value / (numberOf(tokens[joint + 1]!.raw) || next.value) : 1;
      // A bare first end borrows the scale of the second. If the second is 100,000 written with
      // the number 100, the scale is 1,000 and a first end of 50 becomes 50,000. Where the second
      // token is no plain number, the scale is 1.
      filters.push({ op: 'gt', value: amount.value * unit }, { op: 'lt', value: next.value });
      take(used, at - 1, joint + 1 + next.len);
      continue;
    }
    const { op, from, to } = comparisonAround(tokens, used, at, at + amount.len);
    const isSure = marked.size > 0 && !amount.bare;
    // "Invoices over 300" means money; "4k video" and "in 2023" don't.
    const isMoney = isSure || (context.money() && op !== 'near' && !isYearWord(tokens[at]!.f));
    const isSaid = !amount.bare && amount.len > 1;
    // Two decimals are enough in an ask about money: "49.99" counts there even without a
    // comparison.
    const hasCents = amount.bare && context.money() && CENTS.test(tokens[at]!.raw);
    // Tokens of a refused amount stay unmarked.
    if (!isMoney && !isSaid && !hasCents) continue;
    filters.push({ op, value: amount.value });
    take(used, from, to);
  }
  return filters;
}

/** An amount with its currency: "2 million dollars", "500 mil reais". */
function sumAt(
  ask: string,
  tokens: readonly AskToken[],
  at: number,
  marked: ReadonlySet<string>,
): MoneyAmount | null {
  // Bare numbers are let through here; the caller decides whether they mean money.
  const amount = moneyAt(tokens, at, marked, true);
  if (!amount) return null;
  const isCurrency = MONEY_WORDS.get(tokens[at + amount.len]?.f ?? '') === 1;
  // A million to some who write English, a thousand to all who write Spanish or Portuguese.
  const isThousand = tokens[at + 1]?.f === 'mil' && /^(?:es|pt)$/.test(askLocales(ask)[0] ?? '');
  return {
    ...amount,
    len: amount.len + (isCurrency ? 1 : 0),
    value: isThousand ? amount.value / 1000 : amount.value,
  };
}

/**
 * `values` holds one number, or two for a range such as "3-5", not yet multiplied by the unit.
 * `len` counts the tokens, the unit included.
 */
interface Measure {
  values: number[];
  unit: ClosedUnit;
  len: number;
}

function measureAt(tokens: readonly AskToken[], at: number): Measure | undefined {
  const word = tokens[at]!.f;
  const glued = GLUED.exec(word);
  const gluedUnit = glued && unitOf(glued[2]!);
  // Number and unit are one token here. With letters that are no known unit, the word goes on to
  // the readings below.
  if (gluedUnit) return { values: [numberOf(glued[1]!)!], unit: gluedUnit, len: 1 };
  const range = RANGE.exec(word);
  // "Half an hour" is 0.5 with the unit two tokens on, three tokens in all; "an hour" is 1.
  const isHalf = word === 'half' && /^an?$/.test(tokens[at + 1]?.f ?? '');
  const values = range
    ? [Number(range[1]), Number(range[2])]
    : [isHalf ? 0.5 : /^an?$/.test(word) ? 1 : numberOf(tokens[at]!.raw)];
  const len = isHalf ? 2 : 1;
  const unit = values[0] === undefined ? undefined : unitOf(tokens[at + len]?.f ?? '');
  return unit && { values: values as number[], unit, len: len + 1 };
}

function numberOf(word: string): number | undefined {
  // A decimal comma becomes a point, so "1,5" is 1.5. Anything else must be a number word.
  return DECIMAL.test(word) ? Number(word.replace(',', '.')) : numOf(word.toLowerCase());
}

function unitOf(word: string): ClosedUnit | undefined {
  const { units, stems } = closed();
  // An exact word wins over a stem. A stem matches only with an ending of at most `max` letters,
  // which keeps short stems from claiming long words.
  return (
    units.get(word) ??
    stems.find(({ stem, max }) => stem.length > 1 && word.startsWith(stem) && word.length - stem.length <= max)
  );
}

/** The comparison at an amount, and the tokens that both cover. */
function comparisonAround(
  tokens: readonly AskToken[],
  used: UsedFlags,
  at: number,
  end: number,
): { op: Op; from: number; to: number } {
  const { before, after, about } = closed();
  // Words that run past either end of the ask, or touch a token in use, are not joined into a
  // phrase.
  const said = (from: number, to: number): string =>
    from < 0 || to > tokens.length || isTaken(used, from, to)
      ? ''
      : tokens
          .slice(from, to)
          .map(({ f }) => f)
          .join(' ');
  // Steps over a word like "about": in "longer than about 2 minutes" the comparison is looked for
  // before "about", and all three words are covered. A word that is itself a comparison is not
  // stepped over.
  const start = about.has(said(at - 1, at)) && !before.has(said(at - 1, at)) ? at - 1 : at;
  // Longest first, so a short comparison can't win where it is only the end of a longer one. What
  // stands before the number goes before what follows the unit.
  for (let length = LONGEST_COMPARISON; length > 0; length--) {
    const op = before.get(said(start - length, start));
    if (op) return { op, from: start - length, to: end };
  }
  for (let length = LONGEST_COMPARISON; length > 0; length--) {
    const op = after.get(said(end, end + length));
    if (op) return { op, from: start, to: end + length };
  }
  return { op: 'near', from: start, to: end };
}

/** "Between … and", "from … to", folded. */
const RANGE_WORDS: readonly RegExp[] = [
  /^(?:between (?:and|to)|from to|zwischen und|von bis|entre (?:et|y|e|i)|de (?:a|ate)|desde hasta|tra e|fra (?:e|og)|da a)$/,
  /^(?:tussen en|van tot|mellan och|fran till|fra til|miedzy a|od do|между и|от до|mezi a|tu den|giua va)$/,
];

/** Whether the two tokens stand around the first end of a range. */
function isRange(tokens: readonly AskToken[], first: number, joint: number): boolean {
  // A position outside the ask reads as "undefined", which fits none of the patterns.
  return RANGE_WORDS.some((words) => words.test(`${tokens[first]?.f} ${tokens[joint]?.f}`));
}

/** "Between 2 and": the first end of a range whose unit comes with the second. */
function betweenBefore(tokens: readonly AskToken[], at: number): number | undefined {
  if (!isRange(tokens, at - 3, at - 1)) return undefined;
  return numberOf(tokens[at - 2]!.raw);
}

function isTaken(used: UsedFlags, from: number, to: number): boolean {
  // A negative start would count from the end of the array, hence the floor of 0.
  return used.subarray(Math.max(0, from), to).includes(1);
}
