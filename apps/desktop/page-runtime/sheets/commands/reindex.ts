/** Formulas follow their cells when rows and columns come, go or move. */
import { adjustFormulaRefs, type StructuralEdit } from '#shared/sheets/formula/adjust-references.ts';
import { GRID_ATTRS } from '#shared/sheets/grid-attrs.ts';
import { recalcGridTable } from '../cells/recalculate.ts';
import { invalidateGridRows } from '../cells/table-views.ts';

export function reindexFormulas(table: HTMLTableElement, edit: StructuralEdit): void {
  invalidateGridRows(table);
  for (const cell of table.querySelectorAll(`[${GRID_ATTRS.formula}]`)) {
    const formula = cell.getAttribute(GRID_ATTRS.formula)!;
    const adjusted = adjustFormulaRefs(formula, edit);
    if (adjusted !== formula) cell.setAttribute(GRID_ATTRS.formula, adjusted);
  }
  if (table.hasAttribute(GRID_ATTRS.grid)) recalcGridTable(table);
}
