// Evaluates the cells of a grid, each once, in the order in which they ask for each other.

import { formatGridDisplay, formatValue } from '../formats/format-display.ts';
import type { GridFormat } from '../formats/grid-format.ts';
import { formatOfResult, type Kind } from '../formats/result-format.ts';
import { FormulaParser } from '../formula/formula-parser.ts';
import { looksLikeFormula } from '../formula/formula-text.ts';
import { valueOfCell } from '../formula/read-value.ts';
import { addressesIn } from '../formula/references.ts';
import {
  CalcError,
  type CellValue,
  type DayOrder,
  type GridError,
  type GridRect,
  type GridValue,
  isGridError,
  WrittenNumber,
} from '../formula/values.ts';
import { isOfOurTime, showsDayOf } from '../formula/written-days.ts';
import { dayOrderOfColumn } from './column-days.ts';
import { addressKey } from './dependents.ts';
import { type GridModel, type GridSource, gridSourceOfModel } from './grid-model.ts';

export interface GridCellResult {
  /** What the cell shows. */
  display: string;
  /** Null for an error and for an empty cell. */
  value: GridValue | null;
  error?: GridError;
  /** A number in full. */
  raw?: string;
  /** What a number is shown as where it is a day, or hours. */
  moment?: GridFormat;
}

export type GridResults = (GridCellResult | undefined)[][];

export interface EvaluationOptions {
  /** Keys of the addresses to work out; other formulas keep what they had. */
  dirty?: ReadonlySet<number> | null;
  previous?: GridResults | null;
  /** Hears each address that was worked out, once. */
  seen?(row: number, col: number, result: GridCellResult): void;
}

export function sourceEvaluator(
  source: GridSource,
  { dirty, previous, seen }: EvaluationOptions = {},
): (row: number, col: number) => GridCellResult {
  /** By column and row: a long table has few columns. A cell that waits for another holds the mark of a cycle. */
  const results: GridResults = [];
  const dayOrders: (DayOrder | null | undefined)[] = [];
  const grid = {
    formula: source.formula,
    ...(source.hidden && { hidden: (row: number) => source.hidden!(row) }),
    dayOrder: dayOrderOf,
  };
  let depth = 0;
  /** Whether a cell that has been read for the formula under way may show a day, or hours. Most don't, and nobody has to ask. */
  let hasReadMoment = false;

  return evaluate;

  function evaluate(row: number, col: number): GridCellResult {
    const waiting: [row: number, col: number][] = [[row, col]];
    for (;;) {
      const [r, c] = waiting.at(-1)!;
      try {
        const result = evaluateHere(r, c);
        waiting.pop();
        if (!waiting.length) return result;
      } catch (deeper) {
        if (!(deeper instanceof TooDeep)) throw deeper;
        // Everything up to here is begun again once that cell is known.
        results[c]![r] = UNDER_WAY;
        waiting.push([deeper.row, deeper.col]);
      }
    }
  }

  function evaluateHere(row: number, col: number): GridCellResult {
    if (row < 0 || row >= source.rows || col < 0 || col >= source.cols(row)) return OUTSIDE;
    const column = (results[col] ??= new Array(source.rows));
    const known = column[row];
    if (known && known !== UNDER_WAY) return known;
    const result = resultOf(row, col);
    column[row] = result;
    seen?.(row, col, result);
    return result;
  }

  function resultOf(row: number, col: number): GridCellResult {
    const formula = source.formula(row, col);
    if (!looksLikeFormula(formula)) return textResult(source.text(row, col), col);
    if (dirty && !dirty.has(addressKey(row, col)))
      return previous?.[row]?.[col] ?? formulaResult(source.text(row, col), col);
    return computed(formula, row, col);
  }

  /** A result is worth what is read in its cell, whether it was worked out just now or stands there. */
  function formulaResult(text: string, col: number): GridCellResult {
    return isGridError(text) ? errorResult(text) : textResult(text, col);
  }

  function textResult(text: string, col: number): GridCellResult {
    const value = text === '' ? null : valueOfCell(text, source.locale, () => dayOrderOf(col));
    return { display: text, value };
  }

  /** Whether the days of a column have the month first, or the day. */
  function dayOrderOf(col: number): DayOrder | null {
    const known = dayOrders[col];
    if (known !== undefined) return known;
    dayOrders[col] = dayOrderOfColumn(source, col);
    return dayOrders[col];
  }

  function computed(formula: string, row: number, col: number): GridCellResult {
    if (depth >= DEEPEST) throw new TooDeep(row, col);
    results[col]![row] = UNDER_WAY;
    depth++;
    const hadReadMoment = hasReadMoment;
    hasReadMoment = false;
    try {
      const from = formula.indexOf('=') + 1;
      const value = new FormulaParser(formula, lookup, source.locale, grid, from).parse();
      return typeof value === 'number'
        ? numberResult(value, formula, row, col)
        : formulaResult(String(value), col);
    } catch (error) {
      if (error instanceof CalcError) return errorResult(error.code);
      if (error instanceof TooDeep) throw error;
      // Out of room: a cell that was asked for from inside another may still fit by itself.
      if (error instanceof RangeError && depth > 1) throw new TooDeep(row, col);
      return errorResult('#VALUE!');
    } finally {
      depth--;
      hasReadMoment = hadReadMoment;
      results[col]![row] = undefined;
    }
  }

  function numberResult(value: number, formula: string, row: number, col: number): GridCellResult {
    const { locale } = source;
    const raw = rawValue(value);
    const own = source.format?.(row, col);
    const mayBeMoment = !own && (hasReadMoment || formula.includes('('));
    const moment = own ?? (mayBeMoment ? formatOfResult(formula, value, locale, kindIn) : null);
    if (moment && MOMENTS[moment.kind])
      return { display: formatGridDisplay(value, moment, locale), value, raw, moment };
    return { display: Number.isSafeInteger(value) ? raw : formatValue(value, locale), value, raw };
  }

  /** A column of days may have a head. Of others, the first one tells. */
  function kindIn(range: GridRect): Kind {
    if (range.r0 === range.r1 && range.c0 === range.c1) return kindAt(range.r0, range.c0);
    let kind: Kind = null;
    let looked = 0;
    for (const { row, col } of addressesIn(range)) {
      if (looked++ >= MOST_LOOKED_AT) break;
      kind = kindAt(row, col) ?? kind;
      if (kind && kind !== 'day') return kind;
    }
    return kind;
  }

  /** Of a cell that the formula has read. Results that were worked out before are known by what they are shown as. */
  function kindAt(row: number, col: number): Kind {
    const { value, raw, moment } = results[col]?.[row] ?? UNDER_WAY;
    if (value instanceof WrittenNumber) return value.kind === 'amount' ? 'number' : value.kind;
    if (typeof value !== 'number') return null;
    const format = raw === undefined ? source.format?.(row, col) : moment;
    if (format) return MOMENTS[format.kind] ?? 'number';
    const shown = raw === undefined ? source.shown?.(row, col) : '';
    if (!shown) return 'number';
    // Of a day, it may be the time alone.
    if (HOURS.test(shown)) return isOfOurTime(value) ? 'day' : 'hours';
    return showsDayOf(shown, value) ? 'day' : 'number';
  }

  function lookup(row: number, col: number): CellValue {
    if (results[col]?.[row] === UNDER_WAY) throw CalcError.of('#CYCLE!');
    const result = evaluateHere(row, col);
    hasReadMoment ||= result.raw === undefined || result.moment !== undefined;
    if (result === OUTSIDE || result.error === '#CYCLE!') throw CalcError.of(result.error!);
    return result.error ? CalcError.of(result.error) : (result.value ?? '');
  }
}

/** An evaluator over a model, with an empty list for its results. */
export function gridEvaluator(
  model: GridModel,
  dirty?: ReadonlySet<number> | null,
  previous?: GridResults | null,
) {
  const source = gridSourceOfModel(model);
  const out: GridResults = model.text.map(() => []);
  return {
    source,
    evaluate: sourceEvaluator(source, { dirty: dirty ?? null, previous: previous ?? null }),
    out,
  };
}

/** What one cell comes to; for a look at a formula that is still being written. */
export function evaluateGridCell(model: GridModel, row: number, col: number): GridCellResult {
  return evaluateGridSourceCell(gridSourceOfModel(model), row, col);
}

export function evaluateGridSourceCell(source: GridSource, row: number, col: number): GridCellResult {
  return sourceEvaluator(source)(row, col);
}

/** In full, ready to be read back. */
export function rawValue(value: number): string {
  return String(value);
}

const MOMENTS: Partial<Record<GridFormat['kind'], Kind>> = { date: 'day', datetime: 'day', time: 'hours' };
const HOURS = /^-?\d{1,5}:\d\d(?!\d)/;
/** Nobody has more free rows above the first day. */
const MOST_LOOKED_AT = 100;

/** How many formulas may ask for each other before the work is put on a list. */
const DEEPEST = 200;

/** No error of a formula, and caught by no function: the cell has to be worked out first. */
class TooDeep {
  readonly row: number;
  readonly col: number;

  constructor(row: number, col: number) {
    this.row = row;
    this.col = col;
  }
}

const OUTSIDE = errorResult('#REF!');
const UNDER_WAY = errorResult('#CYCLE!');

function errorResult(code: GridError): GridCellResult {
  return { display: code, value: null, error: code };
}
