// Evaluates the cells of a grid, each once, in the order in which they ask for each other.

import { formatValue } from '../formats/format-display.ts';
import { FormulaParser } from '../formula/formula-parser.ts';
import { looksLikeFormula } from '../formula/formula-text.ts';
import { parseNumericText } from '../formula/numeric-text.ts';
import { CalcError, type GridError, type GridValue, isGridError } from '../formula/values.ts';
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
  const grid = {
    formula: source.formula,
    ...(source.hidden && { hidden: (row: number) => source.hidden!(row) }),
    ...(source.shown && { shown: (row: number, col: number) => source.shown!(row, col) }),
  };
  let depth = 0;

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
    if (!looksLikeFormula(formula)) return plainResult(source.text(row, col));
    if (dirty && !dirty.has(addressKey(row, col)))
      return previous?.[row]?.[col] ?? settledResult(source.text(row, col));
    return computed(formula, row, col);
  }

  function computed(formula: string, row: number, col: number): GridCellResult {
    if (depth >= DEEPEST) throw new TooDeep(row, col);
    results[col]![row] = UNDER_WAY;
    depth++;
    try {
      const from = formula.indexOf('=') + 1;
      const value = new FormulaParser(formula, lookup, source.locale, grid, from).parse();
      return typeof value === 'number' ? numberResult(value) : { display: value, value };
    } catch (error) {
      if (error instanceof CalcError) return errorResult(error.code);
      if (error instanceof TooDeep) throw error;
      // Out of room: a cell that was asked for from inside another may still fit by itself.
      if (error instanceof RangeError && depth > 1) throw new TooDeep(row, col);
      return errorResult('#VALUE!');
    } finally {
      depth--;
      results[col]![row] = undefined;
    }
  }

  function numberResult(value: number): GridCellResult {
    const raw = rawValue(value);
    return { display: Number.isSafeInteger(value) ? raw : formatValue(value, source.locale), value, raw };
  }

  function lookup(row: number, col: number): GridValue {
    if (results[col]?.[row] === UNDER_WAY) throw CalcError.of('#CYCLE!');
    const { error, value } = evaluateHere(row, col);
    if (error) throw CalcError.of(error);
    return value ?? '';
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

/** The value of a cell without a formula; null when it is empty. */
export function literalOf(text: string): GridValue | null {
  return text === '' ? null : (parseNumericText(text) ?? text);
}

/** In full, ready to be read back. */
export function rawValue(value: GridValue): string {
  return String(value);
}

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

function plainResult(text: string): GridCellResult {
  return { display: text, value: literalOf(text) };
}

/** A formula that isn't worked out again may stand at an error. */
function settledResult(text: string): GridCellResult {
  return isGridError(text) ? errorResult(text) : plainResult(text);
}
