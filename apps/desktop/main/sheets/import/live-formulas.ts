// Which formulas of a worksheet go on calculating here. One that would show something else than its workbook did comes in as its result:
// it names cells that didn't come along, or compares, rounds or finds things otherwise there.
import type { CellObject, WorkSheet } from '@e965/xlsx';
import { FormulaParser, type GridContext } from '#shared/sheets/formula/formula-parser.ts';
import { formulaRefRects } from '#shared/sheets/formula/formula-text.ts';
import { withRows } from '#shared/sheets/formula/past-the-end.ts';
import { valueOfCell } from '#shared/sheets/formula/read-value.ts';
import {
  CalcError,
  type DayOrder,
  type GridLocale,
  type GridRect,
  type GridValue,
  isGridError,
} from '#shared/sheets/formula/values.ts';
import { dayOrderAmong, type ShownCell } from '#shared/sheets/formula/written-days.ts';
import { fromExcelRounding } from '../excel-rounding.ts';
import { namedCells } from './named-cells.ts';
import { canBeWorkedOut, withAnyCase, withEmptyAsZero } from './own-formulas.ts';
import { showsLength } from './result-format.ts';
import { cellsOf, lastFilled, textOf } from './worksheet-cells.ts';

export interface FormulaSource {
  /** Excel has its own CEILING and FLOOR. */
  isExcels: boolean;
  /** Scripts may leave each result at 0, and have the program that opens the file work them out. */
  hasResults: boolean;
  /** Its days are counted from 1904, not from 1900. */
  is1904?: boolean;
  /** Whether a number format shows days or times. */
  isMoment?(code: string): boolean;
}

export interface LiveFormulas {
  /** Each without its "=". */
  of: ReadonlyMap<CellObject, string>;
  /** The last row and column that they name; null when there are none. */
  end: { r: number; c: number } | null;
  /** Others have come in as mere results: what they show no longer follows the figures. */
  hasFixed: boolean;
}

export function liveFormulas(sheet: WorkSheet | undefined, source: FormulaSource): LiveFormulas {
  const found = new Map<CellObject, string>();
  let hasFixed = false;
  let hasResults = false;
  for (const row of cellsOf(sheet)) {
    for (const cell of row ?? []) {
      if (!cell?.f) continue;
      const formula = formulaOf(cell, source);
      if (formula === null) hasFixed = true;
      else found.set(cell, formula);
      hasResults ||= isStored(cell, source) && cell.v !== 0;
    }
  }
  if (!sheet || !found.size) return { of: found, end: null, hasFixed };

  const { end, within } = namedCells(
    found.values().map((formula) => `=${formula}`),
    lastFilled(sheet),
  );
  const asShown = hasResults && !source.is1904 ? resultCheck(sheet) : null;
  const live = new Map<CellObject, string>();
  for (const [cell, formula] of found) {
    const here = within(formula);
    const same = asShown && isStored(cell, source) ? asShown(cell, here, here !== formula) : here;
    if (same === null) hasFixed = true;
    else live.set(cell, same);
  }
  return { of: live, end: live.size ? end : null, hasFixed };
}

/** Null where the result stands alone. Newer functions carry a mark in files that older programs should open. */
function formulaOf(cell: CellObject, source: FormulaSource): string | null {
  const unmarked = withRows(withPlainRanges(cell.f!).replace(/_xlfn\.(?:_xlws\.)?/g, ''));
  const formula = withEmptyAsZero(source.isExcels ? fromExcelRounding(unmarked) : unmarked);
  // A formula over a whole block gives each cell another result.
  const isOurs = !cell.F && canBeWorkedOut(formula) && !showsLength(String(cell.z ?? ''));
  return isStored(cell, source) && !isOurs ? null : formula;
}

/** Of an ODS file, the library leaves ranges with a "$" as they are written there: "[.B2:.B$3]". */
function withPlainRanges(formula: string): string {
  return formula.replace(ODS_RANGE, (found, range?: string) => range?.replaceAll('.', '') ?? found);
}

const ODS_RANGE = /"[^"]*"|\[(\.[A-Z$\d]+(?::\.[A-Z$\d]+)?)\]/g;

/** An empty text is a result, too: many rows are filled down before there is anything to look up. */
function isStored({ f, t, v }: CellObject, { hasResults }: FormulaSource): boolean {
  return hasResults && v !== `=${f}` && t !== 'e';
}

/**
 * Answers how a formula is written here to come to what its workbook shows, from what that shows in the other cells; null when there is no
 * way. `isShortened`: some of what it named has no place here.
 */
function resultCheck(
  sheet: WorkSheet,
): (cell: CellObject, formula: string, isShortened: boolean) => string | null {
  const cells = cellsOf(sheet);
  const isCut = sheet['!fullref'] !== undefined;
  const texts: GridValue[][] = [];
  const orders: { is: DayOrder | null }[] = [];
  const valueAt = (row: number, col: number): GridValue => {
    const cell = cells[row]?.[col];
    if (!cell) return '';
    if (typeof cell.v === 'number' && cell.t !== 'e') return cell.v;
    const text = textOf(cell).trim();
    if (cell.t === 'e') throw CalcError.of(isGridError(text) ? text : '#VALUE!');
    const column = (texts[col] ??= []);
    return (column[row] ??= valueOfCell(text, LOCALE, () => grid.dayOrder!(col)));
  };
  const grid: GridContext = {
    formula: (row, col) => cells[row]?.[col]?.f,
    dayOrder: (col) =>
      (orders[col] ??= { is: dayOrderAmong(cells.values().flatMap((row) => shownCell(row?.[col]))) }).is,
  };
  const isEmpty = ({ r0, c0, r1, c1 }: GridRect) => {
    const cell = cells[r0]?.[c0];
    return r0 === r1 && c0 === c1 && (!cell || textOf(cell) === '');
  };
  const comesTo = (cell: CellObject, formula: string) => {
    try {
      return isResult(cell, new FormulaParser(formula, valueAt, LOCALE, grid).parse());
    } catch {
      return false;
    }
  };
  let read = 0;
  return (cell, formula, isShortened) => {
    if (OTHERS_EACH_TIME.test(formula)) return formula;
    const rects = formulaRefRects(`=${formula}`);
    read += rects.reduce((sum, { r0, c0, r1, c1 }) => sum + (r1 - r0 + 1) * (c1 - c0 + 1), 0);
    if (read > MOST_READ) return isCut && isShortened ? null : formula;
    if (comesTo(cell, formula)) return formula;
    const inAnyCase = withAnyCase(formula);
    if (inAnyCase !== formula && comesTo(cell, inAnyCase)) return inAnyCase;
    // It still waits for somebody's figures: there, an empty cell may pass for 0.
    return rects.some(isEmpty) ? formula : null;
  };
}

/** A formula is kept as English programs write it. */
const LOCALE: GridLocale = { decimal: '.' };
function shownCell(cell: CellObject | null | undefined): ShownCell[] {
  if (!cell || cell.f || cell.v === undefined) return [];
  return [typeof cell.v === 'number' ? [textOf(cell).trim(), cell.v] : [textOf(cell).trim()]];
}

/** More cells would take seconds. */
const MOST_READ = 20_000_000;
/** Another day, or without the filter that the workbook had. */
const OTHERS_EACH_TIME = /\b(?:TODAY|SUBTOTAL)\s*\(/i;

function isResult({ t, v }: CellObject, value: GridValue): boolean {
  if (typeof v === 'number') {
    const number = value === '' ? 0 : value;
    return typeof number === 'number' && Math.abs(number - v) <= 1e-9 * Math.max(1, Math.abs(v));
  }
  const shown = t === 'b' ? (v ? 'TRUE' : 'FALSE') : String(v ?? '');
  return String(value).trim() === shown.trim();
}
