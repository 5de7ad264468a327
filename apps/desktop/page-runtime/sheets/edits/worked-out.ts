/** Cells that are written otherwise without anybody's having changed them. They are saved, and make no undo step. */
import { GRID_ATTRS } from '#shared/sheets/grid-attrs.ts';
import { asWritten, collectCellChanges } from './cell-changes.ts';
import { sheetJournal } from './journal.ts';
import { emitSheetCells } from './transaction.ts';

/** The cells that are written otherwise afterwards. */
export function changedBy(table: HTMLTableElement, change: () => void): HTMLTableCellElement[] {
  // A formatted result is written twice, and may be the same in the end; the order of its attributes says nothing.
  const before = new Map(
    [...table.querySelectorAll(`[${GRID_ATTRS.formula}]`)].map((cell) => [
      cell,
      cell.cloneNode(true) as typeof cell,
    ]),
  );
  sheetJournal.reset(table);
  change();
  const { cells } = sheetJournal.take(table)!;
  sheetJournal.close(table);
  const isAsBefore = (cell: Element, was: Element | undefined) =>
    was !== undefined && (was.isEqualNode(cell) || was.outerHTML === cell.outerHTML);
  return [...cells].filter((cell) => !isAsBefore(cell, before.get(cell)));
}

/** Others have to be told of the person's `own` until they know them. */
export function tellWorkedOut(
  table: HTMLTableElement,
  tableId: string,
  cells: readonly HTMLTableCellElement[],
  own: (cell: HTMLTableCellElement) => boolean = () => false,
): void {
  const told = (some: readonly HTMLTableCellElement[]) =>
    collectCellChanges(table, some, new Map()).derived.map(asWritten);
  emitSheetCells(table, tableId, told(cells), [], undefined, told(cells.filter(own)));
}
