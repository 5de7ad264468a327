/**
 * Others delete the row in which the person is. Whoever has begun a word there goes on writing: the row comes back. Whoever has only
 * chosen a cell goes on in the one that has taken its place.
 */
import { elementIdOf, elementsHolding } from '#shared/page/dom/id-marks.ts';
import { GRID_ATTRS } from '#shared/sheets/grid-attrs.ts';
import { __EDITOR_READONLY } from '../../core/frame/frame-state.ts';
import { carriedSince, type GridOrder, gridOrderOf } from '../cells/grid-order.ts';
import { recalcGridTable } from '../cells/recalculate.ts';
import { addressMapOf, anchorOf, gridRows, invalidateGridRows } from '../cells/table-views.ts';
import { reindexFormulas } from '../commands/reindex.ts';
import { abandonSheetTxn, changeGrid, noteSheetCells, openSheetTxns } from '../edits/transaction.ts';
import { arriveAtGridCell } from '../selection/moves.ts';
import { sheetEntry } from './sheet-entry.ts';

/** Before a newer version of the page comes. Answers what is to be done afterwards. */
export function holdPlaceOfEntry(): () => void {
  const { cell, mode } = sheetEntry;
  const row = cell?.parentElement;
  const table = cell?.closest<HTMLTableElement>('[data-lx-sheet-tab] > table');
  const tableId = table && elementIdOf(table);
  const place = cell && anchorOf(cell);
  if (!row || !tableId || !place || __EDITOR_READONLY) return () => {};
  const rows = gridRows(table);
  return () => {
    const now = elementsHolding(document, tableId)[0];
    if (cell.isConnected || sheetEntry.cell !== cell || !(now instanceof HTMLTableElement)) return;
    const rowId = elementIdOf(row);
    const isDeleted = rowId !== null && !elementsHolding(now, rowId).length;
    if (isDeleted && mode !== 'nav' && row.contains(cell)) {
      for (const [from, { noted }] of openSheetTxns) if (noted.has(cell)) abandonSheetTxn(from);
      putBack(now, row, gridOrderOf(table, rows));
      noteSheetCells(now, [cell]);
      arriveAtGridCell(cell);
      return;
    }
    const { at } = addressMapOf(now);
    const next = at[Math.min(place.row, at.length - 1)]?.[place.col];
    if (next && mode === 'nav') arriveAtGridCell(next);
  };
}

/** `before` is how the rows stood. */
function putBack(table: HTMLTableElement, row: Element, before: GridOrder): void {
  const above = before.rows.slice(0, before.rows.indexOf(elementIdOf(row)!));
  const rows = gridRows(table).map(([cell]) => cell?.parentElement);
  const index = 1 + rows.findLastIndex((each) => each && above.includes(elementIdOf(each) ?? ''));
  changeGrid(table, 'Grid', null, () => {
    reindexFormulas(table, { kind: 'insertRow', index });
    if (index) rows[index - 1]!.after(row);
    else rows[0]?.before(row);
    invalidateGridRows(table);
    const carry = carriedSince(table, before);
    for (const cell of carry ? row.querySelectorAll(`[${GRID_ATTRS.formula}]`) : [])
      cell.setAttribute(GRID_ATTRS.formula, carry!(cell.getAttribute(GRID_ATTRS.formula)!, elementIdOf(row)!));
    recalcGridTable(table);
  });
}
