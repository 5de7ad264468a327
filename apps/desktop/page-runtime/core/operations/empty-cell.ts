/** Cells of a table that are deleted are only emptied: without them, the rest of their rows would stand in other columns. */
import { GRID_ATTRS } from '#shared/sheets/grid-attrs.ts';

/** Nothing of it is worked out anew. Outside a sheet it keeps a line to write in. */
export function emptyTableCell(cell: Element): void {
  for (const name of [GRID_ATTRS.formula, GRID_ATTRS.value, GRID_ATTRS.error]) cell.removeAttribute(name);
  cell.replaceChildren(...(cell.closest('[data-lx-sheet]') ? [] : [document.createElement('br')]));
}
