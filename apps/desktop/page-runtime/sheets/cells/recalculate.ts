/** Works out the formulas of a live table: after a change only those that depend on it. */
import { ENTERING_ATTR } from '#shared/page/editor-marks.ts';
import { paintGridFormats } from '#shared/sheets/formats/paint-formats.ts';
import {
  applyGridResults,
  recalcGrid,
  recalcGridChanged,
  stampGridNumeric,
  writeGridResult,
} from '#shared/sheets/grid/recalculation.ts';
import { GRID_ATTRS } from '#shared/sheets/grid-attrs.ts';
import { formulaEditCell } from '../selection/selection-state.ts';
import { domIO, gridSourceOf, readModel } from './dom-io.ts';
import { formulaReadersOf } from './formula-readers.ts';
import { addressMapOf } from './table-views.ts';

/**
 * `skip` is never written; `edited` is the cell that has changed, and without it everything is worked out. Answers whether
 * anything changed, and never fails: what was written so far stays.
 */
export function recalcGridTable(
  table: HTMLTableElement,
  skip: HTMLTableCellElement | null = null,
  edited: HTMLTableCellElement | null = null,
): boolean {
  try {
    const isLeftAlone = (cell: HTMLTableCellElement) => cell === skip || cell === formulaEditCell;
    const map = addressMapOf(table);
    if (edited && table.contains(edited)) {
      const touched: HTMLTableCellElement[] = [];
      const hasResults = applyEditResults(table, skip, edited, touched);
      return paintGridFormats(domIO, table, map, { skip: isLeftAlone, only: touched }) || hasResults;
    }
    const hasResults = table.querySelector(`[${GRID_ATTRS.formula}]`)
      ? applyGridResults(domIO, map, recalcGrid(readModel(table)), { skip: isLeftAlone })
      : stampAll(map.anchor.keys(), isLeftAlone);
    return paintGridFormats(domIO, table, map, { skip: isLeftAlone }) || hasResults;
  } catch (error) {
    console.warn('[grid] recalculation failed', String(error).slice(0, 120));
    return false;
  }
}

/** Adds the edited cell, and each formula cell that was written, to `touched`. */
export function applyEditResults(
  table: HTMLTableElement,
  skip: HTMLTableCellElement | null,
  edited: HTMLTableCellElement,
  touched: HTMLTableCellElement[],
): boolean {
  const { at, anchor } = addressMapOf(table);
  const changed = anchor.get(edited);
  if (!changed) return false;
  let hasChanged =
    edited !== skip && !edited.hasAttribute(GRID_ATTRS.formula) && stampGridNumeric(domIO, edited);
  touched.push(edited);
  const readers = formulaReadersOf(table);
  if (!readers.formulas.length) return hasChanged;
  for (const { row, col, result } of recalcGridChanged(gridSourceOf(table), readers, [changed])) {
    const cell = at[row]?.[col];
    if (!cell || cell === skip || cell === formulaEditCell) continue;
    if (writeGridResult(domIO, cell, result)) hasChanged = true;
    touched.push(cell);
  }
  return hasChanged;
}

/**
 * Works out these cells and all that read them, when others have changed them. Answers the cells that show something else now. Formulas
 * that are others each time stay as they were told.
 */
export function workOutFrom(
  table: HTMLTableElement,
  changed: readonly HTMLTableCellElement[],
): HTMLTableCellElement[] {
  const readers = formulaReadersOf(table);
  if (!readers.formulas.length) return [];
  const map = addressMapOf(table);
  const places = changed.flatMap((cell) => map.anchor.get(cell) ?? []);
  const results = recalcGridChanged(gridSourceOf(table), readers, places).flatMap(({ row, col, result }) => {
    const cell = map.at[row]?.[col];
    return cell && !cell.hasAttribute(ENTERING_ATTR) ? [{ cell, result, before: cell.outerHTML }] : [];
  });
  if (!results.every(({ cell }) => isSteady(cell))) return [];
  const written = results.filter(({ cell, result }) => writeGridResult(domIO, cell, result));
  paintGridFormats(domIO, table, map, { only: written.map(({ cell }) => cell) });
  return written.filter(({ cell, before }) => cell.outerHTML !== before).map(({ cell }) => cell);
}

/** False for a formula that shows something else each time it is worked out. */
export function isSteady(cell: Element): boolean {
  return !CHANGING.test(cell.getAttribute(GRID_ATTRS.formula) ?? '');
}

const CHANGING = /\b(?:RAND|RANDBETWEEN|RANDARRAY|NOW|TODAY)\s*\(/i;

function stampAll(
  cells: Iterable<HTMLTableCellElement>,
  isLeftAlone: (cell: HTMLTableCellElement) => boolean,
): boolean {
  let hasChanged = false;
  for (const cell of cells) if (!isLeftAlone(cell) && stampGridNumeric(domIO, cell)) hasChanged = true;
  return hasChanged;
}
