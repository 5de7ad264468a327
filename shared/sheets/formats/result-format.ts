// How a result is shown in a cell that has no format: people who write =A2+14 don't want to read 46398. The formula tells what it comes to, as
// it does on paper: a day and a number are a day, two days are a number apart, and hours less hours are hours.
import { refAt, spanOf } from '../formula/references.ts';
import type { GridLocale, GridRect } from '../formula/values.ts';
import { ADDED_HOURS, type GridFormat } from './grid-format.ts';

/** Null for what says nothing, as an empty cell and a 0 that is written into a formula. */
export type Kind = 'day' | 'hours' | 'number' | null;

/** The format of a day or of hours, and null for a mere number. `kindIn` says what the cells of a range hold. */
export function formatOfResult(
  formula: string,
  result: number,
  { decimal }: GridLocale,
  kindIn: (range: GridRect) => Kind,
): GridFormat | null {
  const kinds = new KindReader(formula, decimal === ',' ? ';' : ',;', kindIn);
  const kind = kinds.ofSum(formula.indexOf('=') + 1);
  if (kind === 'hours') return Math.abs(result) < MOST_DAYS ? ADDED_HOURS : null;
  if (kind !== 'day' || !(result >= FIRST_DAY && result < LAST_DAY)) return null;
  return { kind: Number.isInteger(result) ? 'date' : 'datetime' };
}

/** Reads a formula that could be worked out. What isn't asked for is only passed: most formulas multiply amounts. */
class KindReader {
  private readonly formula: string;
  private readonly separators: string;
  private readonly kindIn: (range: GridRect) => Kind;
  private at = 0;

  constructor(formula: string, separators: string, kindIn: (range: GridRect) => Kind) {
    this.formula = formula;
    this.separators = separators;
    this.kindIn = kindIn;
  }

  /** Of the sum that begins there. */
  ofSum(from: number): Kind {
    this.at = from;
    let kind = this.product();
    for (let sign = this.sign(); sign === PLUS || sign === MINUS; sign = this.sign()) {
      this.at++;
      kind = together(kind, this.product());
    }
    return kind;
  }

  private product(): Kind {
    const first = this.operand();
    if (!isTimes(this.sign())) return first;
    while (isTimes(this.sign())) if (this.formula.charCodeAt(this.at++) !== PERCENT) this.operand();
    return 'number';
  }

  private operand(): Kind {
    let sign = this.sign();
    for (; sign === PLUS || sign === MINUS; sign = this.sign()) this.at++;
    const from = this.at;
    if (sign === OPEN) {
      this.arguments();
      return this.asked(() => this.ofSum(from + 1));
    }
    const range = this.range();
    if (range) return isTimes(this.sign()) ? 'number' : this.kindIn(range);
    WORD.lastIndex = from;
    const [word = ''] = WORD.exec(this.formula) ?? [];
    this.at = from + Math.max(word.length, 1);
    if (this.sign() !== OPEN) return null;
    const starts = this.arguments();
    return this.asked(() => this.ofCall(word.toUpperCase(), starts));
  }

  /** Of what has been passed, if it matters. */
  private asked(kindOf: () => Kind): Kind {
    if (isTimes(this.sign())) return 'number';
    const end = this.at;
    const kind = kindOf();
    this.at = end;
    return kind;
  }

  private ofCall(name: string, starts: readonly number[]): Kind {
    if (DAYS.has(name)) return 'day';
    if (name === 'VLOOKUP') return this.inColumn(starts[1]!, starts[2]!);
    const like = LIKE[name]?.flatMap((at) => starts[at] ?? []);
    if (!like) return 'number';
    let kind: Kind = null;
    for (const start of like) kind ??= this.ofSum(start);
    return kind === 'day' && ADDING.test(name) ? 'number' : kind;
  }

  /** A single cell, or several. */
  private range(): GridRect | null {
    const { formula } = this;
    const first = refAt(formula, this.at);
    if (!first || formula[first.end] === '(') return null;
    const last = (formula[first.end] === ':' && refAt(formula, first.end + 1)) || first;
    this.at = last.end;
    return spanOf(first, last);
  }

  private inColumn(table: number, index: number): Kind {
    this.at = table;
    this.sign();
    const range = this.range();
    const behind = Number.parseInt(this.formula.slice(index), 10) - 1;
    if (!range || !(behind >= 0)) return null;
    return this.kindIn({ ...range, c0: range.c0 + behind, c1: range.c0 + behind });
  }

  /** Where each begins, from the opening bracket to behind the closing one. */
  private arguments(): number[] {
    const starts = [this.at + 1];
    for (let depth = 0; this.at < this.formula.length; ) {
      const sign = this.formula[this.at++]!;
      if (sign === '"') this.at = this.formula.indexOf('"', this.at) + 1 || this.formula.length;
      else if (sign === '(') depth++;
      else if (sign === ')' && --depth === 0) break;
      else if (depth === 1 && this.separators.includes(sign)) starts.push(this.at);
    }
    return starts;
  }

  /** The code of the next one that is no blank. */
  private sign(): number {
    let code = this.formula.charCodeAt(this.at);
    while (code <= 32) code = this.formula.charCodeAt(++this.at);
    return code;
  }
}

function isTimes(code: number): boolean {
  return code === 42 || code === 47 || code === 94 || code === PERCENT;
}

function together(one: Kind, other: Kind): Kind {
  if (one === 'day' && other === 'day') return 'number';
  return (['day', 'hours'] as const).find((kind) => kind === one || kind === other) ?? one ?? other;
}

const PERCENT = 37;
const OPEN = 40;
const PLUS = 43;
const MINUS = 45;
/** A text, a number, a name or an error. */
const WORD = /"[^"]*"|\d+(?:[.,]\d+)?|[$\w.]+/y;
const DAYS: ReadonlySet<string> = new Set(['DATE', 'TODAY', 'NOW', 'EDATE', 'EOMONTH']);
const ADDING = /^SU[MB]/;
/** The arguments that a function's result is like: the first one that says something. */
const LIKE: Readonly<Record<string, readonly number[]>> = {
  ...Object.fromEntries(
    'SUM AVERAGE MEDIAN MIN MAX LARGE SMALL ABS MOD CEILING FLOOR INDEX SUMIFS AVERAGEIFS MINIFS MAXIFS'
      .split(' ')
      .map((name) => [name, [0]]),
  ),
  IF: [1, 2],
  IFS: [1, 3, 5],
  IFERROR: [0, 1],
  IFNA: [0, 1],
  SUMIF: [2, 0],
  AVERAGEIF: [2, 0],
  SUBTOTAL: [1],
};
/** Nobody adds up more hours than those of a year. */
const MOST_DAYS = 366;
/** A smaller number is no day that anybody writes down. */
const FIRST_DAY = 366;
/** The end of the year 9999. */
const LAST_DAY = 2_958_466;
