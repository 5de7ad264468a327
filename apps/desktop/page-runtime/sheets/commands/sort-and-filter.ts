/** Sorts and filters a live table by one of its columns. */
import { offsetFormula } from '#shared/sheets/formula/formula-text.ts';
import {
  formatGridFilter,
  formatGridSort,
  type GridFilter,
  type GridSort,
  gridFilterHidden,
  gridSortOrder,
} from '#shared/sheets/grid/sort-and-filter.ts';
import { GRID_ATTRS, GRID_VIEW_ATTRS } from '#shared/sheets/grid-attrs.ts';
import { readModel } from '../cells/dom-io.ts';
import { recalcGridTable } from '../cells/recalculate.ts';
import { rowZonesOf } from '../cells/row-zones.ts';
import { gridRows, invalidateGridRows } from '../cells/table-views.ts';
import { paintTableHeads } from '../view/heads.ts';
import { refreshRowWindows } from '../view/row-window.ts';
import { cutsMergedCell } from './reindex.ts';

/** Answers whether rows moved. Where a merged cell would be cut, all stay as they are. */
export function sortGridTable(table: HTMLTableElement, col: number, dir: GridSort['dir']): boolean {
  const zones = rowZonesOf(table);
  const order = gridSortOrder(readModel(table), { col, dir }, zones);
  const rows = gridRows(table).map((cells) => cells[0]?.parentElement as HTMLTableRowElement | null);
  const moved = order.filter((from, to) => from !== to);
  if (order.length !== rows.length || rows.includes(null)) return false;
  if (moved.length && cutsMergedCell(table, order)) return false;
  table.setAttribute(GRID_VIEW_ATTRS.sort, formatGridSort({ col, dir }));
  if (!moved.length) return false;
  for (const [to, from] of order.entries()) {
    if (from === to) continue;
    for (const cell of rows[from]!.querySelectorAll(`[${GRID_ATTRS.formula}]`)) {
      cell.setAttribute(
        GRID_ATTRS.formula,
        offsetFormula(cell.getAttribute(GRID_ATTRS.formula)!, to - from, 0),
      );
    }
  }
  // What stands between the rows stays there: others may be writing in them, and so see only rows that move.
  const places = new Map(moved.map((from) => [from, new Comment()]));
  for (const [from, place] of places) rows[from]!.replaceWith(place);
  for (const [to, from] of order.entries()) places.get(to)?.replaceWith(rows[from]!);
  invalidateGridRows(table);
  if (table.hasAttribute(GRID_ATTRS.grid)) recalcGridTable(table);
  if (table.matches('[data-lx-sheet-tab] > table')) paintTableHeads(table);
  refreshRowWindows();
  return true;
}

/** Without a filter every row is shown. Answers whether anything changed. */
export function filterGridTable(table: HTMLTableElement, filter: GridFilter | null): boolean {
  const rows = gridRows(table).map((cells) => cells[0]?.parentElement);
  if (!filter) {
    const hidden = rows.filter((row) => row?.hasAttribute('hidden'));
    if (!hidden.length && !table.hasAttribute(GRID_VIEW_ATTRS.filter)) return false;
    table.removeAttribute(GRID_VIEW_ATTRS.filter);
    for (const row of hidden) row!.removeAttribute('hidden');
  } else {
    const hidden = gridFilterHidden(readModel(table), filter, rowZonesOf(table));
    for (const [r, row] of rows.entries()) row?.toggleAttribute('hidden', hidden.has(r));
    table.setAttribute(GRID_VIEW_ATTRS.filter, formatGridFilter(filter));
  }
  if (table.hasAttribute(GRID_ATTRS.grid)) recalcGridTable(table);
  refreshRowWindows();
  return true;
}
