/**
 * A live table as the grid's code reads it: its rows as lists of cells, and the places that the cells cover. Both are
 * kept until the table's shape changes. What the editor draws around a sheet (letters, row numbers, the rows that stand
 * for parked ones), or into a document's table where a page ends, is in neither.
 */
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import type { CellAddress } from '#shared/sheets/formula/values.ts';
import { buildGridAddressMap, type GridAddressMap, spanIn } from '#shared/sheets/grid/address-map.ts';
import { SHEET_HEAD_ATTR } from '#shared/sheets/grid-attrs.ts';
import { createSheetShapeWatch } from './shape-watch.ts';

/** The body rows, each as its body cells. Merged cells count once; use the address map for what references count. */
export function gridRows(table: HTMLTableElement): readonly (readonly HTMLTableCellElement[])[] {
  const known = rowLists.get(table);
  if (known && !gridShape.dirty(table, 'rows')) return known;
  const rows = [...table.rows].filter((row) => !isDrawn(row)).map(bodyCells);
  rowLists.set(table, rows);
  gridShape.settle(table, 'rows');
  return rows;
}

/** Of thousands of rows, the browser's own lists of cells take four times as long. */
export function bodyCells(row: HTMLTableRowElement): HTMLTableCellElement[] {
  const cells: HTMLTableCellElement[] = [];
  for (let cell = row.firstElementChild; cell; cell = cell.nextElementSibling)
    if (cell instanceof HTMLTableCellElement && !isSheetHead(cell)) cells.push(cell);
  return cells;
}

/** Which cell covers which place, and the top left place of each cell. */
export function addressMapOf(table: HTMLTableElement): GridAddressMap<HTMLTableCellElement> {
  const known = maps.get(table);
  if (known && !gridShape.dirty(table, 'addresses')) return known;
  const rows = gridRows(table);
  const map = buildGridAddressMap(rows, (cell) => ({
    rows: Math.min(spanIn(cell.getAttribute('rowspan'), 65_534), rows.length),
    cols: spanIn(cell.getAttribute('colspan'), 1000),
  }));
  maps.set(table, map);
  gridShape.settle(table, 'addresses');
  return map;
}

export function anchorOf(cell: HTMLTableCellElement): CellAddress | null {
  const table = cell.closest('table');
  return (table && addressMapOf(table).anchor.get(cell)) ?? null;
}

/** A filter has taken the cell's row out of sight: what is done to the cells around it is not about this one. */
export function isFilteredOut(cell: Element | null | undefined): boolean {
  return cell?.parentElement?.hasAttribute('hidden') === true;
}

/** The cell of a place, or the next one of its column that a filter doesn't hide: below it, or else above. */
export function shownCellFrom(table: HTMLTableElement, row: number, col: number): HTMLTableCellElement | null {
  const column = addressMapOf(table).at.map((slots) => slots[col]);
  const isShown = (cell: Element | null | undefined) => cell != null && !isFilteredOut(cell);
  return column.slice(row).find(isShown) ?? column.slice(0, row).findLast(isShown) ?? null;
}

/** The rows that can be seen, by their numbers. */
export function shownRowsOf(table: HTMLTableElement): number[] {
  return gridRows(table).flatMap((cells, r) => (isFilteredOut(cells[0]) ? [] : [r]));
}

/** Called after each change of the shape that the runtime makes itself. */
export function invalidateGridRows(table: HTMLTableElement): void {
  rowLists.delete(table);
  maps.delete(table);
}

/** On the sheet head and on what stands for parked rows. */
export function isSheetHead(el: Element): boolean {
  return el.hasAttribute(SHEET_HEAD_ATTR);
}

export const gridShape = createSheetShapeWatch(isDrawn);

function isDrawn(el: Element): boolean {
  return el.hasAttribute(OVERLAY_ATTR) || isSheetHead(el);
}

const rowLists = new WeakMap<HTMLTableElement, HTMLTableCellElement[][]>();
const maps = new WeakMap<HTMLTableElement, GridAddressMap<HTMLTableCellElement>>();
