// Works out a grid and writes the results back: all of it, or only what depends on a change.
import { paintGridFormats, type WriteOptions } from '../formats/paint-formats.ts';
import { formulaRefRects, looksLikeFormula } from '../formula/formula-text.ts';
import { parseNumericText } from '../formula/numeric-text.ts';
import type { CellAddress, GridRect } from '../formula/values.ts';
import { GRID_ATTRS, GRID_NUM_ATTR } from '../grid-attrs.ts';
import { type GridAddressMap, gridAddressMapOf } from './address-map.ts';
import { withDaysTold } from './column-days.ts';
import { addressKey, closeOverFormulas, type FormulaRects, ReaderIndex } from './dependents.ts';
import { type GridCellResult, type GridResults, gridEvaluator, sourceEvaluator } from './evaluator.ts';
import { type GridIO, gridCellText } from './grid-io.ts';
import {
  type GridModel,
  type GridSource,
  gridSourceOfModel,
  readGridModel,
  usedGridRange,
} from './grid-model.ts';

export interface RecalcOptions {
  /** With some, only what depends on them is worked out. */
  changed?: readonly CellAddress[];
  /** What the other formulas keep. */
  previous?: GridResults | null;
}

/** The results of the used part of a model. */
export function recalcGrid(model: GridModel, { changed = [], previous }: RecalcOptions = {}): GridResults {
  const used = usedGridRange(model);
  const dirty = changed.length ? dirtyClosure(model, changed, used) : null;
  const { evaluate, out } = gridEvaluator(model, dirty, previous);
  for (let row = 0; row < used.rows; row++) {
    for (let col = 0; col < used.cols; col++) out[row]![col] = evaluate(row, col);
  }
  return out;
}

/** The keys of the changed cells and of every formula that depends on them. */
export function dirtyClosure(
  model: GridModel,
  changed: readonly CellAddress[],
  used = usedGridRange(model),
): Set<number> {
  const formulas: FormulaRects[] = [];
  for (let row = 0; row < used.rows; row++) {
    for (const [col, formula] of (model.formula[row] ?? []).entries()) {
      if (looksLikeFormula(formula)) formulas.push({ row, col, rects: rectsRead(formula) });
    }
  }
  return closeOverFormulas(formulas, withDaysTold(gridSourceOfModel(model), changed));
}

/** Where =SUMIF(D2:D8,"x",E2) names a single cell, it reads as many as there are in its first range. */
function rectsRead(formula: string): GridRect[] {
  const rects = formulaRefRects(formula);
  if (!GROWING.test(formula)) return rects;
  const rows = Math.max(...rects.map(({ r0, r1 }) => r1 - r0));
  const cols = Math.max(...rects.map(({ c0, c1 }) => c1 - c0));
  return rects.map(({ r0, c0 }) => ({ r0, c0, r1: r0 + rows, c1: c0 + cols }));
}

const GROWING = /(?:SUM|AVERAGE)IF\s*\(/i;

/** Which cells the formulas of a grid read. It holds until one of them is written anew or changes its place. */
export function readersIn(source: GridSource, formulas: readonly CellAddress[]): ReaderIndex {
  const read: FormulaRects[] = [];
  for (const { row, col } of formulas) {
    const formula = source.formula(row, col);
    if (looksLikeFormula(formula)) read.push({ row, col, rects: rectsRead(formula) });
  }
  return new ReaderIndex(read);
}

/** The results of the formulas that depend on the changed cells, in the order in which `formulas` names their cells. */
export function recalcGridChanged(
  source: GridSource,
  formulas: readonly CellAddress[] | ReaderIndex,
  changed: readonly CellAddress[],
): (CellAddress & { result: GridCellResult })[] {
  const readers = formulas instanceof ReaderIndex ? formulas : readersIn(source, formulas);
  const dirty = readers.closeOver(withDaysTold(source, changed));
  const evaluate = sourceEvaluator(source, { dirty });
  return readers.formulas
    .filter(({ row, col }) => dirty.has(addressKey(row, col)))
    .map(({ row, col }) => ({ row, col, result: evaluate(row, col) }));
}

/** Marks a cell whose content reads as a number. Answers whether the mark changed. */
export function stampGridNumeric<Table, Cell>(io: GridIO<Table, Cell>, cell: Cell): boolean {
  const isNumber =
    io.attr(cell, GRID_ATTRS.error) === null && parseNumericText(gridCellText(io, cell)) !== null;
  if (isNumber === (io.attr(cell, GRID_NUM_ATTR) !== null)) return false;
  if (isNumber) io.setAttr(cell, GRID_NUM_ATTR, '');
  else io.removeAttr(cell, GRID_NUM_ATTR);
  return true;
}

/** Shows a formula's result in its cell. Answers whether anything changed. */
export function writeGridResult<Table, Cell>(
  io: GridIO<Table, Cell>,
  cell: Cell,
  { display, raw, error }: GridCellResult,
): boolean {
  let hasChanged = io.writeText(cell, display);
  for (const [name, value] of [
    [GRID_ATTRS.value, raw && raw !== display ? raw : null],
    [GRID_ATTRS.error, error ?? null],
  ] as const) {
    if (io.attr(cell, name) === value) continue;
    if (value === null) io.removeAttr(cell, name);
    else io.setAttr(cell, name, value);
    hasChanged = true;
  }
  return stampGridNumeric(io, cell) || hasChanged;
}

/** Writes the results of a table; cells without a formula only get their mark. Answers whether anything changed. */
export function applyGridResults<Table, Cell>(
  io: GridIO<Table, Cell>,
  map: GridAddressMap<Cell>,
  results: GridResults,
  { skip, touched }: WriteOptions<Cell> = {},
): boolean {
  let hasChanged = false;
  for (const [cell, { row, col }] of map.anchor) {
    if (skip?.(cell)) continue;
    const result = results[row]?.[col];
    const isFormula = io.attr(cell, GRID_ATTRS.formula) !== null;
    if (isFormula && !result) continue;
    if (!(isFormula ? writeGridResult(io, cell, result!) : stampGridNumeric(io, cell))) continue;
    touched?.add(cell);
    hasChanged = true;
  }
  return hasChanged;
}

export interface GridPass<Cell> {
  changed: boolean;
  /** The cells that were written. */
  touched: Set<Cell>;
  formulas: number;
  /** How many formulas show an error. */
  errors: number;
}

/** Works out a table in its place. */
export function recalcGridIO<Table, Cell, Column>(
  io: GridIO<Table, Cell, Column>,
  table: Table,
  {
    map = gridAddressMapOf(io, table),
    changed = [],
    skip,
    touched = new Set(),
  }: WriteOptions<Cell> & { map?: GridAddressMap<Cell>; changed?: readonly CellAddress[] } = {},
): GridPass<Cell> {
  const model = readGridModel(io, table, map);
  const dirty = changed.length ? dirtyClosure(model, changed) : null;
  /** What isn't worked out again is known only by what its cell holds, and stays as it is written. */
  const isSettled = (cell: Cell) => {
    const { row, col } = map.anchor.get(cell)!;
    return dirty !== null && looksLikeFormula(model.formula[row]?.[col]) && !dirty.has(addressKey(row, col));
  };
  const options = { skip: (cell: Cell) => skip?.(cell) === true || isSettled(cell), touched };
  const hasResults = applyGridResults(io, map, recalcGrid(model, { changed }), options);
  const hasFormats = paintGridFormats(io, table, map, options);
  let [formulas, errors] = [0, 0];
  for (const cell of map.anchor.keys()) {
    if (io.attr(cell, GRID_ATTRS.formula) === null) continue;
    formulas++;
    if (io.attr(cell, GRID_ATTRS.error) !== null) errors++;
  }
  return { changed: hasResults || hasFormats, touched, formulas, errors };
}
