/*
 * Reduces the values of a call to one number, mostly through the folds of folds.ts. Plain
 * functions hand all their values to a fold by way of folding; the conditional sums, means and
 * extremes first let conditionalPick choose the cells and then use the same folds. Ranks and the
 * median work on lists of numbers instead, and SUBTOTAL receives both its fold and its values from
 * subtotal.
 */
import { numberOf } from '../formula/calculation.ts';
import { conditionalCount, conditionalPick } from '../formula/criteria.ts';
import { subtotal } from '../formula/subtotal.ts';
import { CalcError, type CellValue } from '../formula/values.ts';
import {
  average,
  count,
  countFilled,
  deviationOfSample,
  deviationPopulation,
  type Fold,
  max,
  measuredAmong,
  min,
  product,
  sum,
  sumOf,
  varianceOfSample,
  variancePopulation,
} from './folds.ts';
import {
  ANY,
  type FunctionCall,
  type FunctionFamily,
  fn,
  isWrittenDay,
  numbersAmong,
} from './grid-function.ts';

/** Sums, averages, counts and ranks. */
export const STATISTICS: FunctionFamily = {
  SUM: folding('Adds the numbers', sum),
  AVERAGE: folding('The mean of the numbers', average),
  MIN: folding('The smallest number', min),
  MAX: folding('The largest number', max),
  COUNT: folding('How many cells hold a number', count),
  COUNTA: folding('How many cells hold anything', countFilled),
  PRODUCT: folding('Multiplies the numbers', product),
  STDEV: folding('How far the numbers of a sample spread', deviationOfSample),
  STDEVP: folding('How far the numbers of a whole group spread', deviationPopulation),
  VAR: folding('The variance of a sample', varianceOfSample),
  VARP: folding('The variance of a whole group', variancePopulation),
  COUNTBLANK: fn(1, 1, 'How many cells are empty', (call) =>
    call.values().reduce<number>((blank, value) => blank + (value === '' ? 1 : 0), 0),
  ),
  MEDIAN: fn(1, ANY, 'The number in the middle', (call) => {
    // Written days count only where there are no other amounts. The list is a new one, so sorting
    // it in place leaves the cells' values as they were.
    const numbers = measuredAmong(call.values()).sort((a, b) => a - b);
    if (!numbers.length) throw CalcError.of('#VALUE!');
    const middle = numbers.length >> 1;
    // Of 1, 3, 5, 9 the middle is 2, and the answer is (3 + 5) / 2 = 4; of three numbers it is the
    // one at place 1.
    return numbers.length % 2 ? numbers[middle]! : (numbers[middle - 1]! + numbers[middle]!) / 2;
  }),
  SUMPRODUCT: fn(1, ANY, 'Multiplies ranges cell by cell and adds the results', (call) => {
    const [first, ...others] = call.args();
    // Width and height must both agree. Ranges of 2 by 3 and 3 by 2 hold six cells each, but their
    // places would be paired wrongly.
    if (others.some(({ w, h }) => w !== first!.w || h !== first!.h)) throw CalcError.of('#VALUE!');
    // What is no amount becomes 0 instead of being dropped, because dropping it would shift the
    // places that are multiplied together. With 2, 3 beside 10 and an empty cell, the result is 20
    // + 0.
    const amountOf = (value: CellValue) => (isWrittenDay(value) ? 0 : (numberOf(value) ?? 0));
    return sumOf(
      first!.v.map((value, at) => others.reduce((all, { v }) => all * amountOf(v[at]!), amountOf(value))),
    );
  }),
  SUBTOTAL: fn(0, ANY, 'Folds what a filter leaves: 9 adds, 1 averages, 3 counts', (call) => {
    // The spans are passed on unevaluated, so subtotal decides what is read.
    const { fold, values } = subtotal(call.parser, call.spans);
    return fold(values);
  }),
  LARGE: fn(2, 2, 'The largest number but k', (call) => ranked(call, (numbers, k) => numbers.length - k)),
  SMALL: fn(2, 2, 'The smallest number but k', (call) => ranked(call, (_, k) => k - 1)),
  RANK: fn(2, 3, 'The place of a number among others', (call) => {
    const number = call.number(0);
    const numbers = numbersAmong(call.arg(1).v);
    // The number has to occur in the range exactly; a rank among numbers it doesn't belong to is
    // refused.
    if (!numbers.includes(number)) throw CalcError.of('#VALUE!');
    const isUpward = call.truth(2, false);
    // Equal numbers share a place, and the next place is skipped: 9, 7, 7, 4 rank as 1, 2, 2, 4.
    return 1 + numbers.filter((other) => (isUpward ? other < number : other > number)).length;
  }),

  SUMIF: fn(2, 3, 'Adds the cells that meet a condition', (call) => sum(pickedIf(call))),
  AVERAGEIF: fn(2, 3, 'The mean of the cells that meet a condition', (call) => average(pickedIf(call))),
  COUNTIF: fn(2, 2, 'How many cells meet a condition', (call) => conditionalCount(call.args(), 0, call.parser)),
  SUMIFS: fn(3, ANY, 'Adds the cells that meet every condition', (call) => sum(pickedIfs(call))),
  AVERAGEIFS: fn(3, ANY, 'The mean of the cells that meet every condition', (call) => average(pickedIfs(call))),
  COUNTIFS: fn(2, ANY, 'How many rows meet every condition', (call) =>
    conditionalCount(call.args(), 0, call.parser),
  ),
  MINIFS: fn(3, ANY, 'The smallest cell that meets every condition', (call) => min(pickedIfs(call))),
  MAXIFS: fn(3, ANY, 'The largest cell that meets every condition', (call) => max(pickedIfs(call))),
};

function folding(help: string, fold: Fold) {
  return fn(1, ANY, help, (call) => fold(call.values()));
}

function ranked(call: FunctionCall, place: (numbers: number[], k: number) => number): number {
  const numbers = numbersAmong(call.arg(0).v).sort((a, b) => a - b);
  // The list ascends. Of 4, 7, 9 with k = 1, LARGE reads place 3 - 1 = 2, which is 9, and SMALL
  // place 0, which is 4. A k below 1 or beyond the length gives a place outside the list, and so
  // undefined.
  const found = numbers[place(numbers, Math.floor(call.number(1)))];
  if (found === undefined) throw CalcError.of('#VALUE!');
  return found;
}

/** The range first, what is picked last: many people name only its first cell. */
function pickedIf(call: FunctionCall): CellValue[] {
  // Only the first two arguments are evaluated here, since the third may have to be read at
  // another size than it is written.
  const [range, ...criterion] = call.args(0, 2);
  // The tested range goes along as the pattern for what is picked; where evalFrom has no answer,
  // the argument is taken as written.
  const values = call.has(2) ? (call.parser.evalFrom(call.spans[2]!, range!) ?? call.arg(2)) : undefined;
  return conditionalPick([range!, ...criterion], 0, values, call.parser);
}

/** What is picked first, then a range and a condition each. */
function pickedIfs(call: FunctionCall): CellValue[] {
  const [values, ...pairs] = call.args();
  // The least of three arguments guarantees that pairs[0] exists. An odd rest means a range
  // without its condition.
  if (pairs.length % 2 || pairs[0]!.v.length !== values!.v.length) throw CalcError.of('#VALUE!');
  return conditionalPick(pairs, 0, values, call.parser);
}
