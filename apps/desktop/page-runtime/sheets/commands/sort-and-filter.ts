/** Sorts and filters a live table by one of its columns. */
import { followSortedRow, type StructuralEdit } from '#shared/sheets/formula/adjust-references.ts';
import { readerAmong } from '#shared/sheets/formula/numeric-text.ts';
import { toRef } from '#shared/sheets/formula/references.ts';
import type { GridModel } from '#shared/sheets/grid/grid-model.ts';
import {
  blockToSort,
  formatGridFilter,
  formatGridSort,
  type GridFilter,
  type GridSort,
  gridFilterHidden,
  gridSortOrder,
  parseGridFilter,
} from '#shared/sheets/grid/sort-and-filter.ts';
import { GRID_ATTRS, GRID_VIEW_ATTRS } from '#shared/sheets/grid-attrs.ts';
import { i18n } from '../../core/frame/frame-strings.ts';
import { showToast } from '../../core/tool-kit/toast.ts';
import { tr } from '../../core/tool-kit/tool-strings.ts';
import { readModel } from '../cells/dom-io.ts';
import { recalcGridTable } from '../cells/recalculate.ts';
import { rowsToNames, rowZonesOf, totalsOf } from '../cells/row-zones.ts';
import { addressMapOf, gridRows, invalidateGridRows } from '../cells/table-views.ts';
import { paintTableHeads } from '../view/heads.ts';
import { refreshRowWindows } from '../view/row-window.ts';
import { isKeptByMerge } from './reindex.ts';

/** Answers whether rows moved. Where a merged cell would be cut, all stay as they are, and the person hears why. `at` is a row of the list that is meant. */
export function sortGridTable(table: HTMLTableElement, col: number, dir: GridSort['dir'], at: number): boolean {
  const model = readModel(table);
  const isEmpty = (row: number) =>
    model.text[row]!.every((text, c) => !text.trim() && model.formula[row]![c] === undefined);
  const all = rowZonesOf(table);
  const zones = blockToSort(all, at, model.text.length, isEmpty);
  const ends = [zones.headerRows - 1, model.text.length - zones.footerRows];
  // Another list has names of its own.
  if (zones.headerRows > all.headerRows!)
    zones.headerRows = Math.max(zones.headerRows, rowsToNames(table, zones.headerRows));
  if (!table.hasAttribute(GRID_ATTRS.grid)) readAmounts(table, model, col);
  const order = gridSortOrder(model, { col, dir }, zones);
  const rows = gridRows(table).map((cells) => cells[0]?.parentElement as HTMLTableRowElement | null);
  const moved = order.filter((from, to) => from !== to);
  if (order.length !== rows.length || rows.includes(null)) return false;
  if (moved.length && isKeptByMerge(table, order)) return false;
  tellOfOthersTotal(table, col, ends);
  table.setAttribute(GRID_VIEW_ATTRS.sort, formatGridSort({ col, dir }));
  if (!moved.length) return false;
  const results = new Map(moved.map((from) => [from, resultsIn(rows[from]!)]));
  const last = order.findLastIndex((from, to) => from !== to);
  for (const [to, from] of order.entries()) {
    if (from === to) continue;
    for (const cell of rows[from]!.querySelectorAll(`[${GRID_ATTRS.formula}]`)) {
      cell.setAttribute(
        GRID_ATTRS.formula,
        followSortedRow(cell.getAttribute(GRID_ATTRS.formula)!, to - from, zones.headerRows, last),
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
  const hasOtherResults = moved.some((from) => resultsIn(rows[from]!) !== results.get(from));
  if (hasOtherResults) showToast(i18n('sortingChangedResults'));
  return true;
}

/** Whole rows move. A list beside this one may have its total in the middle of it: nobody would see why the rest stays as it is. */
function tellOfOthersTotal(table: HTMLTableElement, col: number, ends: readonly number[]): void {
  const own = rowZonesOf(table, col).notData;
  const total = totalsOf(table).find(({ row }) => ends.includes(row) && !own?.has(row));
  if (total) showToast(tr('toolDialogs.grid.partedBy', { cell: toRef(total.row, total.col) }));
}

/** What a row's formulas show. Sorting changes that where they use a list beside the rows, which is sorted along. */
function resultsIn(row: Element): string {
  return Array.from(row.querySelectorAll(`[${GRID_ATTRS.formula}]`), (cell) => cell.textContent).join('\n');
}

/** Where nothing is worked out, no number stands beside "1.200", unless it was copied from where one does. */
function readAmounts(table: HTMLTableElement, { text, locale }: GridModel, col: number): void {
  const { at } = addressMapOf(table);
  const bare = text.filter((row, r) => row[col] && !at[r]?.[col]?.hasAttribute(GRID_ATTRS.value));
  const read = readerAmong(
    bare.map((row) => row[col]!),
    locale,
  );
  for (const row of bare) row[col] = read(row[col]!)?.toString() ?? row[col]!;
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
    const hidden = gridFilterHidden(readModel(table), filter, rowZonesOf(table, filter.col));
    for (const [r, row] of rows.entries()) row?.toggleAttribute('hidden', hidden.has(r));
    table.setAttribute(GRID_VIEW_ATTRS.filter, formatGridFilter(filter));
  }
  if (table.hasAttribute(GRID_ATTRS.grid)) recalcGridTable(table);
  refreshRowWindows();
  return true;
}

/** A column has come or gone: the filter stays with its own, and goes with it. Nobody would find the rows again that it hides. */
export function followFilter(table: HTMLTableElement, edit: StructuralEdit): void {
  if (edit.kind !== 'insertCol' && edit.kind !== 'deleteCol') return;
  const filter = parseGridFilter(table.getAttribute(GRID_VIEW_ATTRS.filter));
  if (!filter || edit.index > filter.col) return;
  const isGone = edit.kind === 'deleteCol' && edit.index === filter.col;
  const col = filter.col + (edit.kind === 'insertCol' ? 1 : -1);
  if (isGone) filterGridTable(table, null);
  else table.setAttribute(GRID_VIEW_ATTRS.filter, formatGridFilter({ ...filter, col }));
}
