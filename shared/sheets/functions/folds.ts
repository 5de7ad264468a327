// Many values to one: the work of SUM, AVERAGE and their kin, and of SUBTOTAL, which chooses among them.
import { CalcError, type CellValue, WrittenNumber } from '../formula/values.ts';
import { amountsAmong, numbersAmong } from './grid-function.ts';

export type Fold = (values: readonly CellValue[]) => number;

/** Keeps what each addition loses, so that 0.1, 0.2 and 0.3 add up to 0.6, and books that are balanced to nothing. */
export function sumOf(numbers: readonly number[]): number {
  let [sum, lost, size] = [0, 0, 0];
  for (const number of numbers) {
    const next = sum + number;
    size += Math.abs(number);
    lost += Math.abs(sum) >= Math.abs(number) ? sum - next + number : number - next + sum;
    sum = next;
  }
  if (!Number.isFinite(sum)) return sum;
  // No more than the numbers themselves are inexact.
  return Math.abs(sum + lost) < size * Number.EPSILON ? 0 : sum + lost;
}

export function averageOf(numbers: readonly number[]): number {
  if (!numbers.length) throw CalcError.of('#DIV/0!');
  return sumOf(numbers) / numbers.length;
}

export function least(numbers: readonly number[]): number {
  return numbers.reduce((a, b) => Math.min(a, b), numbers[0] ?? 0);
}

export function greatest(numbers: readonly number[]): number {
  return numbers.reduce((a, b) => Math.max(a, b), numbers[0] ?? 0);
}

export const sum: Fold = (values) => sumOf(amountsAmong(values));
export const average: Fold = (values) => averageOf(measuredAmong(values));
export const count: Fold = (values) => values.filter(isNumber).length;
export const countFilled: Fold = (values) => values.filter((value) => value !== '').length;
export const min: Fold = (values) => least(numbersAmong(values));
export const max: Fold = (values) => greatest(numbersAmong(values));
export const varianceOfSample = variance(1);
export const variancePopulation = variance(0);
export const deviationOfSample: Fold = (values) => Math.sqrt(varianceOfSample(values));
export const deviationPopulation: Fold = (values) => Math.sqrt(variancePopulation(values));

export const product: Fold = (values) => {
  const numbers = amountsAmong(values);
  return numbers.length ? numbers.reduce((a, b) => a * b, 1) : 0;
};

/** Of days alone, there is a mean one, too. */
export function measuredAmong(values: readonly CellValue[]): number[] {
  const amounts = amountsAmong(values);
  return amounts.length ? amounts : numbersAmong(values);
}

function isNumber(value: CellValue): boolean {
  return typeof value === 'number' || value instanceof WrittenNumber || value === 'TRUE' || value === 'FALSE';
}

/** By the function codes 1 to 11. */
export const SUBTOTAL_FNS: readonly Fold[] = [
  average,
  count,
  countFilled,
  max,
  min,
  product,
  deviationOfSample,
  deviationPopulation,
  sum,
  varianceOfSample,
  variancePopulation,
];

function variance(lost: 0 | 1): Fold {
  return (values) => {
    const numbers = measuredAmong(values);
    if (numbers.length <= lost) throw CalcError.of('#DIV/0!');
    const mean = averageOf(numbers);
    return sumOf(numbers.map((number) => (number - mean) ** 2)) / (numbers.length - lost);
  };
}
