/** Formulas follow their cells when rows and columns come, go or move. */
import {
  adjustFormulaRefs,
  type StructuralEdit,
  totalsWithNewLine,
} from '#shared/sheets/formula/adjust-references.ts';
import { toRef } from '#shared/sheets/formula/references.ts';
import { GRID_ATTRS } from '#shared/sheets/grid-attrs.ts';
import { i18n } from '../../core/frame/frame-strings.ts';
import { showToast } from '../../core/tool-kit/toast.ts';
import { recalcGridTable } from '../cells/recalculate.ts';
import { addressMapOf, gridRows, invalidateGridRows } from '../cells/table-views.ts';
import { gridFollowers } from '../edits/grid-followers.ts';
import { applyGridFreeze } from '../view/frozen-panes.ts';
import { paintTableHeads } from '../view/heads.ts';
import { makeReal, reachOf } from '../view/pads.ts';

/** Says so where rows can't be put in another order for a merged cell. `order` has the old index of each row. */
export function isKeptByMerge(table: HTMLTableElement, order: readonly number[]): boolean {
  const isKept = cutsMergedCell(table, order);
  if (isKept) showToast(i18n('mergedCellKeepsRows'));
  return isKept;
}

/** Whether the rows that it covers would no longer follow each other. */
function cutsMergedCell(table: HTMLTableElement, order: readonly number[]): boolean {
  const placeOf = new Map(order.map((from, to) => [from, to]));
  const { at, anchor } = addressMapOf(table);
  const tall = [...table.querySelectorAll<HTMLTableCellElement>('[rowspan]')].filter((cell) =>
    anchor.has(cell),
  );
  return tall.some((cell) => {
    const { row, col } = anchor.get(cell)!;
    for (let next = row; at[next + 1]?.[col] === cell; next++) {
      if (placeOf.get(next + 1) !== placeOf.get(next)! + 1) return true;
    }
    return false;
  });
}

/** `isDone`: the table has its new row already. */
export function reindexFormulas(table: HTMLTableElement, edit: StructuralEdit, isDone = true): void {
  invalidateGridRows(table);
  const { anchor } = addressMapOf(table);
  const cells = [...table.querySelectorAll<HTMLTableCellElement>(`[${GRID_ATTRS.formula}]`)];
  const followed = cells.map((cell) => {
    const found = anchor.get(cell) ?? { row: -1, col: -1 };
    const isBehind = !isDone && edit.kind === 'insertRow' && found.row >= edit.index;
    const place = isBehind ? { ...found, row: found.row + 1 } : found;
    return { place, formula: adjustFormulaRefs(cell.getAttribute(GRID_ATTRS.formula)!, edit) };
  });
  const formulas =
    edit.kind === 'moveRow' ? followed.map(({ formula }) => formula) : totalsWithNewLine(edit, followed);
  for (const [n, cell] of cells.entries()) {
    if (cell.getAttribute(GRID_ATTRS.formula) !== formulas[n])
      cell.setAttribute(GRID_ATTRS.formula, formulas[n]!);
  }
  if (table.hasAttribute(GRID_ATTRS.grid)) recalcGridTable(table);
  gridFollowers.follow(table, edit);
  if (!table.matches('[data-lx-sheet-tab] > table')) return;
  paintTableHeads(table);
  applyGridFreeze(table);
}

/** Puts a row in the place of another one. Answers whether it moved: not where it would cut a merged cell. */
export function moveGridRow(table: HTMLTableElement, from: number, to: number): boolean {
  const rows = gridRows(table).map((cells) => cells[0]?.parentElement);
  const [row, there] = [rows[from], rows[to]];
  const order = [...rows.keys()].filter((each) => each !== from);
  order.splice(to, 0, from);
  if (from === to || !row || !there || isKeptByMerge(table, order)) return false;
  // Spare rows aren't saved: those between the data would be missing afterwards, and formulas name other cells.
  const reach = reachOf(table, `=${toRef(Math.max(from, to), 0)}`);
  if (reach) makeReal(table, reach);
  if (to > from) there.after(row);
  else there.before(row);
  reindexFormulas(table, { kind: 'moveRow', from, to });
  return true;
}
