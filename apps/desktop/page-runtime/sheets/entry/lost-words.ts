/**
 * Somebody has written in a row or column that others had deleted by then. The row comes back, as it was, with these words. Words whose column
 * is gone stand behind the others of their row, and return to it when the deletion is taken back. Those whose cell has been merged go where
 * its words went.
 */
import { elementsHolding } from '#shared/page/dom/id-marks.ts';
import type { SheetCellChange } from '#shared/page/edit-operation.ts';
import { GRID_ATTRS } from '#shared/sheets/grid-attrs.ts';
import { SHEET_PADCOL_ATTR } from '#shared/sheets/pad-marks.ts';
import { noteChangedElement } from '../../core/collaboration/own-changes.ts';
import { sendUntold } from '../../core/frame/content-report.ts';
import { buildCssSelector } from '../../core/identity/element-selectors.ts';
import { takeCellText } from '../cells/commit-cell.ts';
import { textHolder } from '../cells/dom-io.ts';
import type { GridOrder } from '../cells/grid-order.ts';
import { addressMapOf, gridRows, invalidateGridRows } from '../cells/table-views.ts';
import { cellsOfMarkup, morphSheetCell, toldCells } from '../edits/cell-changes.ts';
import { putRowBack } from './lost-place.ts';

/** A row that others have deleted, and how the table stood with it. */
export interface RowBefore {
  row: Element;
  order: GridOrder;
}

/** To be called with cells that have no place in the table. */
export function bringWordsHome(
  table: HTMLTableElement,
  cells: readonly SheetCellChange[],
  rowBefore: (rowId: string) => RowBefore | null = () => null,
): void {
  const rowOf = ({ rowId }: SheetCellChange) => (rowId ? elementsHolding(table, rowId)[0] : undefined);
  for (const cell of cells) {
    const gone = cell.rowId && !rowOf(cell) ? rowBefore(cell.rowId) : null;
    if (gone) putRowBack(table, gone.row, gone.order);
  }
  const homeless = cells.filter(rowOf);
  if (homeless.length === 0) return;
  for (const [at, there] of toldCells(table, homeless).entries()) {
    const { html } = homeless[at]!;
    const row = rowOf(homeless[at]!)!;
    const cell = cellsOfMarkup([html])[0]!;
    const hasFormula = [cell, there].every((one) => one?.hasAttribute(GRID_ATTRS.formula));
    const merged = there ? null : mergedCellAt(table, row, homeless[at]!.c);
    if (merged) joinWords(table, merged, cell.textContent!);
    else if (!there) row.insertBefore(cell, row.querySelector(`:scope > [${SHEET_PADCOL_ATTR}]`));
    // That of a row that is back names its cells where they are now.
    else if (!hasFormula) morphSheetCell(there, html);
  }
  invalidateGridRows(table);
  noteChangedElement(table);
  sendUntold(buildCssSelector(table), [table]);
}

function mergedCellAt(table: HTMLTableElement, row: Element, c: number): HTMLTableCellElement | null {
  const r = gridRows(table).findIndex(([cell]) => cell?.parentElement === row);
  const cell = addressMapOf(table).at[r]?.[c];
  return cell && cell.colSpan + cell.rowSpan > 2 ? cell : null;
}

function joinWords(table: HTMLTableElement, cell: HTMLTableCellElement, words: string): void {
  const holder = textHolder(cell);
  holder.append(holder.textContent?.trim() ? ` ${words}` : words);
  takeCellText(table, cell);
}
