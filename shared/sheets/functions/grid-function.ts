// How a function of the formula language is written: what the suggestions say of it, how many arguments it takes, and
// its work on a call whose arguments are read when it asks for them.
import { numberOf } from '../formula/calculation.ts';
import type { ArgSpan, FormulaParser } from '../formula/formula-parser.ts';
import { CalcError, type CellValue, type GridArg, type GridValue, WrittenNumber } from '../formula/values.ts';

export interface GridFunction {
  help: string;
  /** How many arguments it needs, and how many it takes. */
  least: number;
  most: number;
  run(call: FunctionCall): GridValue;
}

export type FunctionFamily = Record<string, GridFunction>;

export function fn(
  least: number,
  most: number,
  help: string,
  run: (call: FunctionCall) => GridValue,
): GridFunction {
  return { least, most, help, run };
}

export const ANY = Number.POSITIVE_INFINITY;

export class FunctionCall {
  readonly parser: FormulaParser;
  readonly spans: readonly ArgSpan[];

  constructor(parser: FormulaParser, spans: readonly ArgSpan[]) {
    this.parser = parser;
    this.spans = spans;
  }

  get count(): number {
    return this.spans.length;
  }

  /** Whether something is written there: an argument may be left out, or empty. */
  has(at: number): boolean {
    const span = this.spans[at];
    return span !== undefined && this.parser.src.slice(span.s, span.e).trim() !== '';
  }

  arg(at: number): GridArg {
    return this.parser.evalArg(this.spans[at]!);
  }

  args(from = 0, to?: number): GridArg[] {
    return this.spans.slice(from, to).map((span) => this.parser.evalMany(span));
  }

  value(at: number): GridValue {
    return this.parser.evalOne(this.spans[at]!);
  }

  number(at: number, otherwise?: number): number {
    return otherwise === undefined || this.has(at) ? this.parser.num(this.value(at)) : otherwise;
  }

  truth(at: number, otherwise?: boolean): boolean {
    return otherwise === undefined || this.has(at) ? this.parser.num(this.value(at)) !== 0 : otherwise;
  }

  /** As a person would write it: numbers with the sign of their language, without the noise of fractions. */
  text(at: number): string {
    return this.textOf(this.value(at));
  }

  textOf(value: GridValue): string {
    if (typeof value !== 'number') return String(value);
    return String(Number(value.toPrecision(15))).replace('.', this.parser.locale.decimal);
  }

  /** Every value of the arguments, in their order. */
  values(from = 0): CellValue[] {
    return this.args(from).flatMap(({ v }) => v);
  }
}

/** The numbers among the values; empty cells and texts that are no number are passed over. */
export function numbersAmong(values: readonly CellValue[]): number[] {
  const numbers: number[] = [];
  for (const value of values) {
    const number = numberOf(value);
    if (number !== null) numbers.push(number);
  }
  return numbers;
}

/** What is added up: =SUM(A2:D9) is about the amounts beside the days that are written out, and the hours. */
export function amountsAmong(values: readonly CellValue[]): number[] {
  return numbersAmong(values.filter((value) => !isWrittenDay(value)));
}

export function isWrittenDay(value: CellValue): boolean {
  return value instanceof WrittenNumber && value.kind === 'day';
}

/** Calculations that leave the real numbers end here. */
export function real(number: number): number {
  if (Number.isNaN(number)) throw CalcError.of('#VALUE!');
  return number;
}
