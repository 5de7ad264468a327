/**
 * How the rows and columns of a table stand at a moment. Others may sort, insert or delete some before they know of a formula that is
 * being written: it goes along with its row, and so does what it names.
 */
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import { adjustFormulaRefs, type StructuralEdit } from '#shared/sheets/formula/adjust-references.ts';
import { carriedWithRows, columnEdits } from '#shared/sheets/formula/carried-formula.ts';
import { GRID_VIEW_ATTRS } from '#shared/sheets/grid-attrs.ts';
import { SHEET_PADCOL_ATTR } from '#shared/sheets/pad-marks.ts';
import { addressMapOf, gridRows } from './table-views.ts';

export interface GridOrder {
  /** The ids of those that are saved. */
  rows: readonly string[];
  /** They are known by the cells of one row. Those of a long sheet have no ids, and get names that only this window knows. */
  columns: readonly string[];
  sort: string | null;
}

/** `rows` are those that the table had then. */
export function gridOrderOf(
  table: HTMLTableElement,
  rows = gridRows(table),
  sort = table.getAttribute(GRID_VIEW_ATTRS.sort),
): GridOrder {
  // Others may have taken its first column away since.
  const all = rows.map((cells) => {
    const cell = cells.find(({ parentElement }) => parentElement);
    return cell && rowIdOf(cell);
  });
  const end = all.findIndex((id) => !id);
  const ids = (end < 0 ? all : all.slice(0, end)) as string[];
  // Each formula in the history has such a list, and a sheet can have thousands of rows.
  if (!isSame(ids, last)) last = ids;
  return { rows: last, columns: columnsIn(plainRowIn(rows)), sort };
}

/** Answers how a formula reads now that was written in the row with that id when they stood like this. Null when they still do. */
export function carriedSince(
  table: HTMLTableElement,
  then: GridOrder,
): ((formula: string, row: string) => string) | null {
  const now = gridOrderOf(table);
  const columns = columnsNow(table, then.columns);
  const areRowsSame = isSame(then.rows, now.rows);
  if (areRowsSame && isSame(then.columns, columns)) return null;
  const edits = columnEdits(then.columns, columns);
  const withRow = areRowsSame
    ? (formula: string) => formula
    : carriedWithRows(then.rows, now.rows, now.sort !== then.sort);
  return (formula, row) => withRow(edits.reduce(adjustFormulaRefs, formula), row);
}

export function columnsOf(table: HTMLTableElement): readonly string[] {
  return columnsIn(plainRowIn(gridRows(table)));
}

/** The table stands in the place of another one, whose columns had these names. False when it has more columns, or fewer. */
export function nameColumns(table: HTMLTableElement, columns: readonly string[]): boolean {
  const cells = savedIn(plainRowIn(gridRows(table)));
  if (cells.length !== columns.length) return false;
  for (const [c, cell] of cells.entries()) names.set(cell, columns[c]!);
  return true;
}

/** Answers where the cell stands now that was at that place of its row when the columns stood like this; -1 when its column is gone. */
export function columnsSince(table: HTMLTableElement, then: readonly string[]): (c: number) => number {
  const now = columnsNow(table, then);
  return (c) => (isSame(then, now) || c >= then.length ? c : now.indexOf(then[c]!));
}

/** What has happened to the columns since they stood like this. */
export function columnEditsSince(table: HTMLTableElement, then: readonly string[]): StructuralEdit[] {
  const now = columnsNow(table, then);
  return isSame(then, now) ? [] : columnEdits(then, now);
}

/** Of the row that a cell stands in. */
export function rowIdOf(cell: Element): string | null {
  return cell.parentElement && elementIdOf(cell.parentElement);
}

let last: readonly string[] = [];

/**
 * The row that told them may stand elsewhere. Nobody knows where it is gone, lacks cells that were merged, or was put in anew:
 * columns without ids have other names then.
 */
function columnsNow(table: HTMLTableElement, then: readonly string[]): readonly string[] {
  const known = new Set(then);
  const isKnown = (cell: Element) => known.has(names.get(cell) ?? elementIdOf(cell) ?? '');
  const row = gridRows(table).find((cells) => cells.some(isKnown));
  const { anchor } = addressMapOf(table);
  if (!row?.every((cell, c) => anchor.get(cell)?.col === c)) return then;
  const now = columnsIn(row);
  const unnamed = then.filter((name) => name.startsWith(UNNAMED));
  return unnamed.length && !unnamed.some((name) => now.includes(name)) ? then : now;
}

/** Under a merged title, with a cell for each column. */
function plainRowIn(rows: readonly (readonly HTMLTableCellElement[])[]): readonly HTMLTableCellElement[] {
  const plain = rows.slice(0, ROWS_LOOKED_AT).filter((row) => row.every(({ colSpan }) => colSpan === 1));
  const most = Math.max(...plain.map(({ length }) => length));
  return plain.find(({ length }) => length === most) ?? [];
}

const ROWS_LOOKED_AT = 20;

function savedIn(row: readonly HTMLTableCellElement[]): readonly HTMLTableCellElement[] {
  const end = row.findIndex((cell) => cell.hasAttribute(SHEET_PADCOL_ATTR));
  return end < 0 ? row : row.slice(0, end);
}

function columnsIn(row: readonly HTMLTableCellElement[]): readonly string[] {
  return savedIn(row).map((cell) => {
    const name = names.get(cell) ?? elementIdOf(cell) ?? `${UNNAMED}${++named}`;
    names.set(cell, name);
    return name;
  });
}

const UNNAMED = 'column ';
const names = new WeakMap<Element, string>();
let named = 0;

function isSame(one: readonly string[], other: readonly string[]): boolean {
  return one === other || (one.length === other.length && one.every((id, at) => id === other[at]));
}
