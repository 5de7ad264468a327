/**
 * The ids of what a sheet grows by. Two people may write below the data at once, and each window makes the spare rows up to
 * there real by itself: numbered on from the last ones, they are the same rows for everybody.
 */
import { idsIn } from '#shared/page/dom/id-marks.ts';
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { isBigSheetTable, rowsWithoutNames } from '#shared/sheets/dom/big-sheet-table.ts';
import { cellIdsByColumn } from '#shared/sheets/dom/cell-id-by-column.ts';
import { nextNumber } from '#shared/sheets/grown-numbers.ts';
import { SHEET_PAD_ATTR, SHEET_PADCOL_ATTR } from '#shared/sheets/pad-marks.ts';
import { getElementId, getOrAssignElementId } from '../../core/identity/element-ids.ts';
import { bodyCells, isSheetHead } from '../cells/table-views.ts';

/** For rows and cells that have just become a part of the table. */
export function nameNewCells(table: HTMLTableElement): void {
  const tableId = getOrAssignElementId(table);
  const isBig = isBigSheetTable(table);
  const unnamed = isBig ? null : rowsWithoutNames(table);
  /** A row that was here before may have moved on, with its id. */
  let taken: Set<string> | null = null;
  const named = (el: Element, id: string): string => {
    taken ??= idsIn(document);
    if (taken.has(id)) return getOrAssignElementId(el);
    taken.add(id);
    el.setAttribute(ELEMENT_ID_ATTR, id);
    return id;
  };
  const rows = [...table.rows].filter((row) => !isSheetHead(row));
  // After each word in a long sheet, there is mostly none to name.
  let nextRow: number | null = null;
  for (const row of rows) {
    if (row.hasAttribute(SHEET_PAD_ATTR)) continue;
    let rowId = getElementId(row);
    if (!rowId) {
      nextRow ??= nextNumber(`${tableId}-`, rows.map(getElementId));
      rowId = named(row, `${tableId}-${nextRow++}`);
    }
    const cells = isBig || unnamed?.has(row) ? [] : bodyCells(row);
    if (cells.every(getElementId)) continue;
    const byColumn = cellIdsByColumn(row);
    let nextCell = nextNumber(`${rowId}-`, cells.map(getElementId));
    for (const cell of cells)
      if (!getElementId(cell) && !cell.hasAttribute(SHEET_PADCOL_ATTR))
        named(cell, byColumn.get(cell) ?? `${rowId}-${nextCell++}`);
  }
}
