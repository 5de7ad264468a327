/**
 * A sheet goes on past its data. Its spare rows and cells are only drawn; up to where something is typed, they become part
 * of the table.
 */
import { formulaRefRects } from '#shared/sheets/formula/formula-text.ts';
import { withRows } from '#shared/sheets/formula/past-the-end.ts';
import { GRID_ATTRS } from '#shared/sheets/grid-attrs.ts';
import { SHEET_PAD_ATTR, SHEET_PADCOL_ATTR } from '#shared/sheets/pad-marks.ts';
import { escapeHtml } from '#shared/text/escape-html.ts';
import { firstWhere } from '#shared/values/first-where.ts';
import { addressMapOf, bodyCells, gridRows, invalidateGridRows, isSheetHead } from '../cells/table-views.ts';
import { colFor, hasFixedColumns, realWidth } from './column-elements.ts';
import { nameNewCells } from './new-row-ids.ts';

export const LEAST_ROWS = 100;
export const LEAST_COLS = 26;
/** So many are added when somebody comes near the end. */
const MORE_ROWS = 100;
/** A longer table has one spare column: each costs a cell in every row. */
const MOST_WIDENED_ROWS = 2000;
const NEAR_END_PX = 600;
/** So far below the data a formula may name cells that nobody has filled yet. */
const MOST_NAMED_ROWS = 1000;

export function sheetTables(): HTMLTableElement[] {
  // The browser remembers the tables of a page; a selector would look through all cells each time that one scrolls.
  return [...document.getElementsByTagName('table')].filter(
    (table) => table.hasAttribute(GRID_ATTRS.grid) && table.parentElement?.hasAttribute('data-lx-sheet-tab'),
  );
}

export function padSheetRows(): void {
  for (const table of sheetTables()) padTable(table, LEAST_ROWS);
}

/** Answers whether rows were added. */
export function padTable(table: HTMLTableElement, rows: number): boolean {
  const authored = gridRows(table).length;
  // One can always write beside the data.
  padSheetCols(table, Math.max(authored <= MOST_WIDENED_ROWS ? LEAST_COLS : 0, realWidth(table) + 1));
  const width = gridRows(table).reduce((widest, cells) => Math.max(widest, cells.length), LEAST_COLS);
  const missing = rows - authored;
  if (missing <= 0) return false;
  const spare = document.createDocumentFragment();
  for (let n = 0; n < missing; n++) {
    const row = document.createElement('tr');
    row.setAttribute(SHEET_PAD_ATTR, '');
    for (let col = 0; col < width; col++) row.append(document.createElement('td'));
    spare.append(row);
  }
  const body = table.tBodies[table.tBodies.length - 1] ?? table.createTBody();
  body.append(spare);
  invalidateGridRows(table);
  return true;
}

/** Makes each row at least that many columns wide. */
export function padSheetCols(table: HTMLTableElement, cols: number): void {
  const { at } = addressMapOf(table);
  let hasAdded = false;
  for (const [r, cells] of gridRows(table).entries()) {
    const row = cells[0]?.parentElement ?? rowAt(table, r);
    const slots = at[r] ?? [];
    let covered = slots.length;
    while (covered > 0 && !slots[covered - 1]) covered--;
    for (; row && covered < cols; covered++) {
      const cell = document.createElement('td');
      cell.setAttribute(SHEET_PADCOL_ATTR, '');
      row.append(cell);
      hasAdded = true;
    }
  }
  if (hasAdded) invalidateGridRows(table);
}

/** Whether something would have to become real for this cell to be saved. */
export function isPadCell(cell: HTMLTableCellElement): boolean {
  return cell.hasAttribute(SHEET_PADCOL_ATTR) || cell.parentElement?.hasAttribute(SHEET_PAD_ATTR) === true;
}

/** For a cell that holds something now. Answers whether the table has grown. */
export function promoteSheetPadRows(cell: HTMLTableCellElement): boolean {
  const hasGrown = [promoteSheetPadCols(cell), promoteSheetPadRowsOnly(cell)].includes(true);
  const table = hasGrown && cell.closest('table');
  if (table) nameNewCells(table);
  return hasGrown;
}

export function promoteSheetPadCols(cell: HTMLTableCellElement): boolean {
  const table = cell.closest('table');
  const row = cell.closest('tr');
  if (!table || !row || !holdsSomething(cell)) return false;
  const upTo = bodyCells(row).indexOf(cell);
  if (!cell.hasAttribute(SHEET_PADCOL_ATTR) && !row.hasAttribute(SHEET_PAD_ATTR)) return false;
  let hasChanged = false;
  for (const each of table.rows) {
    if (isSheetHead(each) || (each.hasAttribute(SHEET_PAD_ATTR) && each !== row)) continue;
    for (const [at, one] of bodyCells(each).entries()) {
      if (at > upTo || !one.hasAttribute(SHEET_PADCOL_ATTR)) continue;
      one.removeAttribute(SHEET_PADCOL_ATTR);
      hasChanged = true;
    }
  }
  if (hasChanged && hasFixedColumns(table)) colFor(table, upTo);
  return hasChanged;
}

export function promoteSheetPadRowsOnly(cell: HTMLTableCellElement): boolean {
  const table = cell.closest('table');
  const row = cell.closest('tr');
  if (!table || !row?.hasAttribute(SHEET_PAD_ATTR) || !holdsSomething(cell)) return false;
  const width = authoredWidth(table, bodyCells(row).indexOf(cell) + 1);
  for (const each of table.rows) {
    if (each.hasAttribute(SHEET_PAD_ATTR)) {
      each.removeAttribute(SHEET_PAD_ATTR);
      for (const one of bodyCells(each).slice(width)) one.setAttribute(SHEET_PADCOL_ATTR, '');
    }
    if (each === row) break;
  }
  invalidateGridRows(table);
  return true;
}

/** Without what is only drawn. */
export function savedSize(table: HTMLTableElement): { rows: number; cols: number } {
  return { rows: realRows(table), cols: authoredWidth(table, 0) };
}

/**
 * How many rows and columns a table must have for every cell that the formulas name, when that is more than it has. For those that reach
 * further than people would write data, as B:B does, there is room for more below the data.
 */
export function reachOf(
  table: HTMLTableElement,
  formulas: string | readonly string[],
): { rows: number; cols: number } | null {
  const { rows: real, cols: width } = savedSize(table);
  const rects = [formulas].flat().map(withRows).flatMap(formulaRefRects);
  const rows = rects.reduce((most, { r0, r1 }) => {
    if (r1 < real + MOST_NAMED_ROWS) return Math.max(most, r1 + 1);
    return r0 < real ? Math.max(most, filledRows(table) + MOST_NAMED_ROWS) : most;
  }, real);
  const cols = rects.reduce((most, { c1 }) => (c1 < width + LEAST_COLS ? Math.max(most, c1 + 1) : most), width);
  return rows > real || cols > width ? { rows, cols } : null;
}

/** Cells that a formula names are saved with it: after a reload it would find none there. */
export function makeReal(table: HTMLTableElement, { rows, cols }: { rows: number; cols: number }): void {
  padTable(table, rows);
  padSheetCols(table, cols);
  let r = 0;
  for (const row of table.rows) {
    if (isSheetHead(row)) continue;
    const isSpare = row.hasAttribute(SHEET_PAD_ATTR);
    if (r++ >= rows && isSpare) continue;
    row.removeAttribute(SHEET_PAD_ATTR);
    for (const [at, cell] of bodyCells(row).entries()) {
      if (at < cols) cell.removeAttribute(SHEET_PADCOL_ATTR);
      else if (isSpare) cell.setAttribute(SHEET_PADCOL_ATTR, '');
    }
  }
  if (hasFixedColumns(table)) colFor(table, cols - 1);
  nameNewCells(table);
  invalidateGridRows(table);
}

/**
 * A step that is taken back had made a part of the `old` table. A colleague's formula may name that by now, which the table didn't have as it is
 * `wanted`.
 */
export function keepNamedCells(old: HTMLTableElement, table: HTMLTableElement, wanted: string): void {
  const formulas = Array.from(
    table.querySelectorAll(`[${GRID_ATTRS.formula}]`),
    (cell) => cell.getAttribute(GRID_ATTRS.formula)!,
  );
  const known = new Set(wanted.match(FORMULA));
  const reach = reachOf(
    table,
    formulas.filter((formula) => !known.has(` ${GRID_ATTRS.formula}="${escapeHtml(formula)}"`)),
  );
  if (reach)
    makeReal(table, {
      rows: Math.min(reach.rows, realRows(old)),
      cols: Math.min(reach.cols, authoredWidth(old, 0)),
    });
}

const FORMULA = new RegExp(` ${GRID_ATTRS.formula}="[^"]*"`, 'g');

/** Adds spare rows while a sheet is scrolled towards its end. Answers the tables that grew. */
export function growScrolledSheet(event: Event): HTMLTableElement[] {
  const scrolled = event.target instanceof Element ? event.target : document.scrollingElement;
  if (!scrolled || scrolled.scrollTop + scrolled.clientHeight < scrolled.scrollHeight - NEAR_END_PX) return [];
  return sheetTables().filter(
    (table) => table.offsetParent !== null && padTable(table, gridRows(table).length + MORE_ROWS),
  );
}

/** Each formula of a long column asks: spare rows stand below all others, but above a foot. */
function realRows(table: HTMLTableElement): number {
  const rows = gridRows(table);
  const isSpare = ([cell]: readonly Element[]) => cell?.parentElement?.hasAttribute(SHEET_PAD_ATTR) === true;
  return table.tFoot ? rows.filter((cells) => !isSpare(cells)).length : firstWhere(rows, isSpare);
}

/** Up to the last one in which something stands. */
function filledRows(table: HTMLTableElement): number {
  return gridRows(table).findLastIndex((cells) => cells.some(holdsSomething)) + 1;
}

function authoredWidth(table: HTMLTableElement, least: number): number {
  for (const row of table.rows) {
    if (isSheetHead(row) || row.hasAttribute(SHEET_PAD_ATTR)) continue;
    return Math.max(least, bodyCells(row).filter((cell) => !cell.hasAttribute(SHEET_PADCOL_ATTR)).length);
  }
  return least;
}

function holdsSomething(cell: Element): boolean {
  return cell.hasAttribute(GRID_ATTRS.formula) || (cell.textContent ?? '').trim() !== '';
}

function rowAt(table: HTMLTableElement, r: number): HTMLTableRowElement | undefined {
  return [...table.rows].filter((row) => !isSheetHead(row))[r];
}
