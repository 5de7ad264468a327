/** How the rows and columns stood when cells were changed: taken back, a formula goes where its row is now, with what it names. */
import type { SheetCellsEntry } from '#shared/page/edit-operation.ts';
import { GRID_ATTRS } from '#shared/sheets/grid-attrs.ts';
import { carriedSince, columnsOf, columnsSince, type GridOrder, gridOrderOf } from '../cells/grid-order.ts';

export function noteRowsOf(entry: SheetCellsEntry, table: HTMLTableElement): void {
  const hasFormula = entry.cells.some((cell) => (cell.before + cell.after).includes(GRID_ATTRS.formula));
  if (hasFormula) ordersOf.set(entry, gridOrderOf(table));
  columnsAt.set(entry, columnsOf(table));
}

/** The columns that there were when the step was made. */
export function columnsWith(entry: SheetCellsEntry): readonly string[] {
  return columnsAt.get(entry) ?? [];
}

/** Answers where a cell of that step stands in its row now; -1 when its column is gone. */
export function inItsColumn(entry: SheetCellsEntry, table: HTMLTableElement): (c: number) => number {
  return columnsSince(table, columnsWith(entry));
}

/** Answers how a cell of that step is written now. */
export function inItsRow(
  entry: SheetCellsEntry,
  table: HTMLTableElement,
): (html: string, rowId: string | undefined) => string {
  const order = ordersOf.get(entry);
  const carry = order && carriedSince(table, order);
  return (html, rowId) => {
    if (!carry || !rowId || !html.includes(GRID_ATTRS.formula)) return html;
    const template = document.createElement('template');
    template.innerHTML = html;
    const cell = template.content.firstElementChild!;
    cell.setAttribute(GRID_ATTRS.formula, carry(cell.getAttribute(GRID_ATTRS.formula)!, rowId));
    return cell.outerHTML;
  };
}

const ordersOf = new WeakMap<SheetCellsEntry, GridOrder>();
const columnsAt = new WeakMap<SheetCellsEntry, readonly string[]>();
