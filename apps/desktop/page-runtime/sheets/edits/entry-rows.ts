/** How the rows stood when cells were changed: taken back, a formula goes where its row is now, with what it names. */
import type { SheetCellsEntry } from '#shared/page/edit-operation.ts';
import { GRID_ATTRS } from '#shared/sheets/grid-attrs.ts';
import { carriedSince, type RowOrder, rowOrderOf } from '../cells/row-order.ts';

export function noteRowsOf(entry: SheetCellsEntry, table: HTMLTableElement): void {
  const hasFormula = entry.cells.some((cell) => (cell.before + cell.after).includes(GRID_ATTRS.formula));
  if (hasFormula) rowsOf.set(entry, rowOrderOf(table));
}

/** Answers how a cell of that step is written now. */
export function inItsRow(
  entry: SheetCellsEntry,
  table: HTMLTableElement,
): (html: string, rowId: string | undefined) => string {
  const rows = rowsOf.get(entry);
  const carry = rows && carriedSince(table, rows);
  return (html, rowId) => {
    if (!carry || !rowId || !html.includes(GRID_ATTRS.formula)) return html;
    const template = document.createElement('template');
    template.innerHTML = html;
    const cell = template.content.firstElementChild!;
    cell.setAttribute(GRID_ATTRS.formula, carry(cell.getAttribute(GRID_ATTRS.formula)!, rowId));
    return cell.outerHTML;
  };
}

const rowsOf = new WeakMap<SheetCellsEntry, RowOrder>();
