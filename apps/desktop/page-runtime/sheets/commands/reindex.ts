/** Formulas follow their cells when rows and columns come, go or move. */
import { adjustFormulaRefs, type StructuralEdit } from '#shared/sheets/formula/adjust-references.ts';
import { GRID_ATTRS } from '#shared/sheets/grid-attrs.ts';
import { recalcGridTable } from '../cells/recalculate.ts';
import { gridRows, invalidateGridRows } from '../cells/table-views.ts';
import { gridFollowers } from '../edits/grid-followers.ts';
import { applyGridFreeze } from '../view/frozen-panes.ts';
import { paintTableHeads } from '../view/heads.ts';

export function reindexFormulas(table: HTMLTableElement, edit: StructuralEdit): void {
  invalidateGridRows(table);
  for (const cell of table.querySelectorAll(`[${GRID_ATTRS.formula}]`)) {
    const formula = cell.getAttribute(GRID_ATTRS.formula)!;
    const adjusted = adjustFormulaRefs(formula, edit);
    if (adjusted !== formula) cell.setAttribute(GRID_ATTRS.formula, adjusted);
  }
  if (table.hasAttribute(GRID_ATTRS.grid)) recalcGridTable(table);
  gridFollowers.follow(table, edit);
  if (!table.matches('[data-lx-sheet-tab] > table')) return;
  paintTableHeads(table);
  applyGridFreeze(table);
}

/** Puts a row in the place of another one. Answers whether it moved. */
export function moveGridRow(table: HTMLTableElement, from: number, to: number): boolean {
  const rows = gridRows(table).map((cells) => cells[0]?.parentElement);
  const [row, there] = [rows[from], rows[to]];
  if (from === to || !row || !there) return false;
  if (to > from) there.after(row);
  else there.before(row);
  reindexFormulas(table, { kind: 'moveRow', from, to });
  return true;
}
