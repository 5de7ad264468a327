// Evaluates a formula while reading it: there is no syntax tree. The parser never touches a table; it asks for the cells
// that it meets. An argument of a function is only a stretch of text until the function wants it, so that ranges arrive
// whole and a branch that isn't taken is never worked out.
//
//   comparison  additive (("=" | "<>" | "<" | "<=" | ">" | ">=") additive)*
//   additive    product (("+" | "-") product)*
//   product     power (("*" | "/") power)*
//   power       unary ("^" power)?
//   unary       ("-" | "+") unary | primary "%"?
import { callFunction } from '../functions/function-table.ts';
import { added, asNumber, type FITS, isSo, powerOf } from './calculation.ts';
import { valueOfText } from './read-value.ts';
import { addressesIn, parseRef, rectBetween, refAt } from './references.ts';
import {
  CalcError,
  type CellValue,
  type DayOrder,
  GRID_ERRORS,
  type GridArg,
  type GridLocale,
  type GridRect,
  type GridValue,
  truth,
  used,
} from './values.ts';

/** The value of a cell, or the error that it shows. It throws where there is no such cell, and in a cycle. */
export type CellLookup = (row: number, col: number) => CellValue;

/** What only SUBTOTAL and conditions ask for. */
export interface GridContext {
  /** Whether a filter hides the row. */
  hidden?(row: number): boolean;
  formula?(row: number, col: number): string | null | undefined;
  /** What the days of a column have first. */
  dayOrder?(col: number): DayOrder | null;
}

/** Where the text of an argument begins and ends. */
export interface ArgSpan {
  s: number;
  e: number;
}

/** Which cell of its ranges an argument is just worked out for, and how many there are. */
interface Turns {
  at: number;
  w: number;
  h: number;
  /** How many cells were taken in turn. */
  taken: number;
  /** What calls come to in every turn, by where they end. */
  same: Map<number, GridValue>;
}

export class FormulaParser {
  readonly src: string;
  readonly lookup: CellLookup;
  readonly locale: GridLocale;
  readonly grid: GridContext;
  private i: number;
  private readonly end: number;
  private readonly turns: Turns | null;

  /** `src` is the formula without its "=". */
  constructor(
    src: string,
    lookup: CellLookup,
    locale: GridLocale,
    grid: GridContext = {},
    from = 0,
    end = src.length,
    turns: Turns | null = null,
  ) {
    this.src = src;
    this.lookup = lookup;
    this.locale = locale;
    this.grid = grid;
    this.i = from;
    this.end = end;
    this.turns = turns;
  }

  /** The value of the whole text. */
  parse(): GridValue {
    const value = this.comparison();
    this.ws();
    if (this.i < this.end) throw CalcError.of('#VALUE!');
    return value;
  }

  comparison(): GridValue {
    let left = this.additive();
    for (;;) {
      const operator = this.comparisonSign();
      if (!operator) return left;
      left = truth(isSo(left, operator, this.additive()));
    }
  }

  additive(): GridValue {
    let left = this.multiplicative();
    for (;;) {
      if (this.eat(PLUS)) left = added(this.num(left), this.num(this.multiplicative()));
      else if (this.eat(MINUS)) left = added(this.num(left), -this.num(this.multiplicative()));
      else return left;
    }
  }

  multiplicative(): GridValue {
    let left = this.power();
    for (;;) {
      if (this.eat(TIMES)) left = this.num(left) * this.num(this.power());
      else if (this.eat(SLASH)) {
        const divisor = this.num(this.power());
        if (divisor === 0) throw CalcError.of('#DIV/0!');
        left = this.num(left) / divisor;
      } else return left;
    }
  }

  power(): GridValue {
    const base = this.unary();
    return this.eat(CARET) ? powerOf(this.num(base), this.num(this.power())) : base;
  }

  unary(): GridValue {
    if (this.eat(MINUS)) return -this.num(this.unary());
    if (this.eat(PLUS)) return this.num(this.unary());
    const value = this.primary();
    return this.eat(PERCENT) ? this.num(value) / 100 : value;
  }

  primary(): GridValue {
    this.ws();
    const code = this.codeAt(this.i);
    if (code === HASH) throw CalcError.of(this.writtenError());
    if (code === OPEN) {
      this.i++;
      const value = this.comparison();
      if (!this.eat(CLOSE)) throw CalcError.of('#VALUE!');
      return value;
    }
    if (code === QUOTE) return this.read(this.writtenText());
    if (isDigit(code) || (code === this.locale.decimal.charCodeAt(0) && isDigit(this.codeAt(this.i + 1))))
      return this.writtenNumber();
    const cell = refAt(this.src, this.i);
    if (cell && endsReference(this.codeAt(cell.end))) {
      this.i = cell.end;
      return used(this.lookup(cell.row, cell.col));
    }
    const name = this.name();
    if (!name) throw CalcError.of('#VALUE!');
    this.ws();
    const next = this.codeAt(this.i);
    const word = name.toUpperCase();
    const isTruth = word === 'TRUE' || word === 'FALSE';
    if (next === OPEN) {
      this.i++;
      const spans = this.argSpans();
      // Some programs write the booleans as calls.
      return isTruth && !spans.length ? word : this.called(word, spans);
    }
    if (next === COLON) return this.oneOfRange(name);
    const address = parseRef(name);
    if (address) return used(this.lookup(address.row, address.col));
    if (isTruth) return word;
    throw CalcError.of('#NAME?');
  }

  /** The value as a number: an empty text is 0, and the booleans are 1 and 0. */
  num(value: GridValue): number {
    return asNumber(value);
  }

  /** Row by row, a call is worked out once when it names no cell of the row: in B2:B9/SUM(B2:B9), the sum stays the same. */
  private called(name: string, spans: readonly ArgSpan[]): GridValue {
    const { turns, i } = this;
    const known = turns?.same.get(i);
    if (known !== undefined) return known;
    const taken = turns?.taken;
    const value = this.read(callFunction(name, this, spans));
    if (turns && turns.taken === taken) turns.same.set(i, value);
    return value;
  }

  private read(value: GridValue): GridValue {
    return typeof value === 'string' ? valueOfText(value, this.locale) : value;
  }

  /** Reads up to the closing parenthesis of a call whose opening one has been read. */
  argSpans(): ArgSpan[] {
    this.ws();
    if (this.codeAt(this.i) === CLOSE) {
      this.i++;
      return [];
    }
    const separators = argSeparators(this.locale);
    const spans: ArgSpan[] = [];
    let depth = 0;
    let isInText = false;
    let s = this.i;
    for (; this.i < this.end; this.i++) {
      const code = this.src.charCodeAt(this.i);
      if (code === QUOTE) isInText = !isInText;
      else if (isInText) continue;
      else if (code === OPEN) depth++;
      else if (code === CLOSE && depth > 0) depth--;
      else if (code === CLOSE) {
        spans.push({ s, e: this.i++ });
        return spans;
      } else if (depth === 0 && separators.includes(this.src[this.i]!)) {
        spans.push({ s, e: this.i });
        s = this.i + 1;
      }
    }
    throw CalcError.of('#VALUE!');
  }

  evalArg(span: ArgSpan): GridArg {
    const rect = this.rangeIn(span);
    return rect ? this.cellsIn(rect) : { v: [this.evaluated(span, this.turns)], w: 1, h: 1 };
  }

  private cellsIn(cells: GridRect): GridArg {
    const v: CellValue[] = [];
    for (const { row, col } of addressesIn(cells)) v.push(this.lookup(row, col));
    return { v, w: cells.c1 - cells.c0 + 1, h: cells.r1 - cells.r0 + 1, cells };
  }

  /** A range of another size, from the first cell of the one that is written; null for anything else. */
  evalFrom({ s, e }: ArgSpan, { w, h }: Pick<GridArg, 'w' | 'h'>): GridArg | null {
    const [from = ''] = this.src.slice(s, e).split(':');
    const first = parseRef(from);
    return (
      first && this.cellsIn({ r0: first.row, c0: first.col, r1: first.row + h - 1, c1: first.col + w - 1 })
    );
  }

  /** For a function that takes many values: (D2:D8="x")*E2:E8 is worked out row by row. */
  evalMany(span: ArgSpan): GridArg {
    if (this.rangeIn(span)) return this.evalArg(span);
    const turns: Turns = { at: 0, w: 1, h: 1, taken: 0, same: new Map() };
    const v: CellValue[] = [];
    do v.push(this.evaluated(span, turns));
    while (++turns.at < turns.w * turns.h);
    return { v, w: turns.w, h: turns.h };
  }

  /** For a function that takes one value. */
  evalOne(span: ArgSpan): GridValue {
    const rect = this.turns && this.rangeIn(span);
    return rect ? this.inTurn(rect) : used(this.evalArg(span).v[0] ?? '');
  }

  private evaluated({ s, e }: ArgSpan, turns: Turns | null): GridValue {
    if (!this.src.slice(s, e).trim()) return '';
    return new FormulaParser(this.src, this.lookup, this.locale, this.grid, s, e, turns).parse();
  }

  private rangeIn({ s, e }: ArgSpan): GridRect | null {
    const [, from, to] = RANGE_ARGUMENT.exec(this.src.slice(s, e)) ?? [];
    if (!from) return null;
    const rect = rectBetween(from, to!);
    if (!rect) throw CalcError.of('#REF!');
    return rect;
  }

  /** The cell of a range whose turn it is: the top left one where nothing is worked out row by row. */
  private inTurn({ r0, c0, r1, c1 }: GridRect): GridValue {
    const { turns } = this;
    if (!turns) return used(this.lookup(r0, c0));
    turns.taken++;
    const [w, h] = [c1 - c0 + 1, r1 - r0 + 1];
    if (turns.at === 0) Object.assign(turns, { w: Math.max(turns.w, w), h: Math.max(turns.h, h) });
    const row = h === 1 ? 0 : Math.floor(turns.at / turns.w);
    const col = w === 1 ? 0 : turns.at % turns.w;
    if (row >= h || col >= w) throw CalcError.of('#N/A');
    return used(this.lookup(r0 + row, c0 + col));
  }

  private codeAt(at: number): number {
    return at < this.end ? this.src.charCodeAt(at) : -1;
  }

  private ws(): void {
    while (this.i < this.end) {
      const code = this.src.charCodeAt(this.i);
      if (code > 32 && (code < 128 || !SPACE.test(this.src[this.i]!))) return;
      this.i++;
    }
  }

  private eat(code: number): boolean {
    this.ws();
    if (this.codeAt(this.i) !== code) return false;
    this.i++;
    return true;
  }

  private comparisonSign(): keyof typeof FITS | null {
    this.ws();
    const code = this.codeAt(this.i);
    if (code < LESS || code > GREATER) return null;
    const next = this.codeAt(this.i + 1);
    const isDouble = (next === EQUAL && code !== EQUAL) || (code === LESS && next === GREATER);
    const sign = this.src.slice(this.i, this.i + (isDouble ? 2 : 1));
    this.i += sign.length;
    return sign as keyof typeof FITS;
  }

  private writtenError() {
    const code = GRID_ERRORS.find((error) => this.src.startsWith(error, this.i));
    return code ?? '#VALUE!';
  }

  /** Up to the next quote: nothing is escaped. */
  private writtenText(): string {
    const close = this.src.indexOf('"', this.i + 1);
    if (close < 0 || close >= this.end) throw CalcError.of('#VALUE!');
    const text = this.src.slice(this.i + 1, close);
    this.i = close + 1;
    return text;
  }

  private writtenNumber(): number {
    const from = this.i;
    while (isDigit(this.codeAt(this.i))) this.i++;
    const isSign = this.src[this.i] === this.locale.decimal && isDigit(this.codeAt(this.i + 1));
    if (isSign) for (this.i++; isDigit(this.codeAt(this.i)); ) this.i++;
    return Number(localeNumberText(this.src.slice(from, this.i), this.locale));
  }

  /** "SUM", "B7" or "$B$7", or nothing. */
  private name(): string {
    const from = this.i;
    let at = from;
    if (this.codeAt(at) === DOLLAR) at++;
    if (!isLetter(this.codeAt(at))) return '';
    while (isNamePart(this.codeAt(at))) at++;
    if (this.codeAt(at) === DOLLAR && isDigit(this.codeAt(at + 1))) {
      for (at++; isDigit(this.codeAt(at)); ) at++;
    }
    this.i = at;
    return this.src.slice(from, at);
  }

  /** With a blank before its colon, a range stands for its top left cell. */
  private oneOfRange(from: string): GridValue {
    SECOND_HALF.lastIndex = this.i + 1;
    const [to] = SECOND_HALF.exec(this.src.slice(0, this.end)) ?? [];
    const rect = to ? rectBetween(from, to) : null;
    if (!rect) throw CalcError.of('#REF!');
    const isWhole = !SPACE.test(this.src[this.i - 1]!);
    this.i += 1 + to!.length;
    return isWhole ? this.inTurn(rect) : used(this.lookup(rect.r0, rect.c0));
  }
}

/** Where the comma is the decimal sign, it can't separate. */
export function argSeparators({ decimal }: GridLocale): readonly string[] {
  return decimal === ',' ? [';'] : [',', ';'];
}

export function localeNumberText(text: string, { decimal }: GridLocale): string {
  return decimal === ',' ? text.replace(',', '.') : text;
}

const HASH = 35;
const DOLLAR = 36;
const PERCENT = 37;
const OPEN = 40;
const CLOSE = 41;
const TIMES = 42;
const PLUS = 43;
const MINUS = 45;
const SLASH = 47;
const COLON = 58;
const LESS = 60;
const EQUAL = 61;
const GREATER = 62;
const CARET = 94;
const QUOTE = 34;
const SPACE = /\s/;
const RANGE_ARGUMENT = /^\s*(\$?[a-z]+\$?\d+):(\$?[a-z]+\$?\d+)\s*$/i;
const SECOND_HALF = /\$?[a-z]+\$?\d+/iy;

/** Not a range, a function or another name that begins like a reference. Before a blank, what follows it tells. */
function endsReference(next: number): boolean {
  return (
    next !== OPEN &&
    next !== COLON &&
    next !== DOLLAR &&
    (next < 0 || next > 32) &&
    !isNamePart(next) &&
    next < 128
  );
}

function isDigit(code: number): boolean {
  return code >= 48 && code <= 57;
}

function isLetter(code: number): boolean {
  return (code >= 65 && code <= 90) || (code >= 97 && code <= 122);
}

function isNamePart(code: number): boolean {
  return isLetter(code) || isDigit(code) || code === 95 || code === 46;
}
