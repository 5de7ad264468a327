/** What is typed beside a long table makes a column of it. That travels, and is taken back, without the thousands of rows. */
import type { SheetCellsEntry, TableWidth } from '#shared/page/edit-operation.ts';
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { isBigSheetTable } from '#shared/sheets/dom/big-sheet-table.ts';
import { formulaRefRects } from '#shared/sheets/formula/formula-text.ts';
import { GRID_ATTRS } from '#shared/sheets/grid-attrs.ts';
import { SHEET_PADCOL_ATTR } from '#shared/sheets/pad-marks.ts';
import { isChromeRow } from '../cells/addresses.ts';
import { gridRows } from '../cells/table-views.ts';
import { hasFixedColumns, realWidth } from '../view/column-elements.ts';
import { cleanCell } from './cell-changes.ts';

type Growth = NonNullable<SheetCellsEntry['widened']>;

/** By how much the table would grow if this spare cell became a part of it. Null where not all of its rows would grow alike. */
export function growthByColumns(table: HTMLTableElement, cell: HTMLTableCellElement): Growth | null {
  const rows = savedRows(table);
  const own = rows.find((row) => row.includes(cell));
  if (!own || !cell.hasAttribute(SHEET_PADCOL_ATTR)) return null;
  const width = own.indexOf(cell) + 1;
  const come = width - savedIn(own);
  if (rows.some((row) => Math.min(width, row.length) - savedIn(row) !== come)) return null;
  // Cells that have ids must get some.
  if (!isBigSheetTable(table)) return null;
  return { come, cols: hasFixedColumns(table) ? Math.max(0, width - colsOf(table).length) : 0 };
}

/** What the shell has to hear when the table has just grown like this. */
export function toldWidth(table: HTMLTableElement, { come, cols }: Growth): TableWidth {
  const rows = savedRows(table);
  return { come, cells: cellsIn(rows) - come * rows.length, ...(cols && { cols }) };
}

/** Makes spare cells a part of the table again. Null, and nothing has changed, where it has none. */
export function widen(table: HTMLTableElement, growth: Growth): TableWidth | null {
  const rows = savedRows(table).map((row) => {
    const from = savedIn(row);
    return row.slice(from, from + growth.come);
  });
  if (rows.some(({ length }) => length < growth.come)) return null;
  for (const cell of rows.flat()) cell.removeAttribute(SHEET_PADCOL_ATTR);
  const group = table.querySelector(':scope > colgroup');
  for (let n = 0; group && n < growth.cols; n++) group.append(document.createElement('col'));
  return toldWidth(table, growth);
}

/** Makes its last columns spare ones. Null, and nothing has changed, where anybody has written in them, or names them in a formula. */
export function narrow(table: HTMLTableElement, { come, cols }: Growth): TableWidth | null {
  const rows = savedRows(table);
  const leaving = rows.flatMap((row) => row.slice(0, savedIn(row)).slice(-come));
  if (leaving.length < come * rows.length || !leaving.every(isBare) || areNamed(table, come)) return null;
  const cells = cellsIn(rows);
  for (const cell of leaving) cell.setAttribute(SHEET_PADCOL_ATTR, '');
  for (const col of cols ? colsOf(table).slice(-cols) : []) col.remove();
  return { come: -come, cells, ...(cols && { cols: -cols }) };
}

type Row = readonly HTMLTableCellElement[];

function savedRows(table: HTMLTableElement): Row[] {
  return gridRows(table).filter(([cell]) => cell && !isChromeRow(cell.parentElement!));
}

/** Its spare cells stand at its end. */
function savedIn(row: Row): number {
  let count = row.length;
  while (count && row[count - 1]!.hasAttribute(SHEET_PADCOL_ATTR)) count--;
  return count;
}

function cellsIn(rows: readonly Row[]): number {
  return rows.reduce((sum, row) => sum + savedIn(row), 0);
}

function isBare(cell: HTMLTableCellElement): boolean {
  return !cell.firstChild && (!cell.attributes.length || cleanCell(cell) === '<td></td>');
}

/** Whether a formula reaches into the last columns: without them it would find none after a reload. */
function areNamed(table: HTMLTableElement, count: number): boolean {
  const width = realWidth(table);
  return [...table.querySelectorAll(`[${GRID_ATTRS.formula}]`)].some((cell) =>
    formulaRefRects(cell.getAttribute(GRID_ATTRS.formula)!).some(({ c1 }) => c1 < width && c1 >= width - count),
  );
}

function colsOf(table: HTMLTableElement): Element[] {
  return [...table.querySelectorAll(`:scope > colgroup > col:not([${OVERLAY_ATTR}])`)];
}
