// A sheet on its way to paper: its numbers stand below each other, also in a table that nobody has worked out yet.
import { parseNumericText } from '../../sheets/formula/numeric-text.ts';
import { GRID_ATTRS, GRID_NUM_ATTR } from '../../sheets/grid-attrs.ts';

export function alignNumbers(): void {
  for (const cell of document.querySelectorAll(`[${GRID_ATTRS.grid}] :is(td, th):not([${GRID_NUM_ATTR}])`))
    if (parseNumericText(cell.textContent?.trim() ?? '') !== null) cell.setAttribute(GRID_NUM_ATTR, '');
}
