/** A cell of a table that is deleted by itself. Without it, the rest of its row would stand in other columns: it is only emptied. */
import { GRID_ATTRS } from '#shared/sheets/grid-attrs.ts';

/** Nothing of it is worked out anew, and it keeps a line to write in. */
export function emptyTableCell(cell: Element): void {
  for (const name of [GRID_ATTRS.formula, GRID_ATTRS.value, GRID_ATTRS.error]) cell.removeAttribute(name);
  cell.replaceChildren(document.createElement('br'));
}
