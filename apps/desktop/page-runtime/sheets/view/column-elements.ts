/** The elements that hold the widths of a sheet's columns. */
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { SHEET_HEAD_ATTR } from '#shared/sheets/grid-attrs.ts';
import { SHEET_PAD_ATTR, SHEET_PADCOL_ATTR } from '#shared/sheets/pad-marks.ts';
import { addressMapOf } from '../cells/table-views.ts';

export const HEAD_COLUMN_PX = 46;

/** The element that holds a column's width; what is missing is made. */
export function colFor(table: HTMLTableElement, index: number): HTMLTableColElement {
  const group = table.querySelector<HTMLElement>(':scope > colgroup') ?? document.createElement('colgroup');
  if (!group.parentElement) table.prepend(group);
  keepHeadCol(table);
  const { length } = colsOf(group);
  for (let at = length; at <= index; at++) group.append(document.createElement('col'));
  return colsOf(group)[index]!;
}

/**
 * From now on the columns are as wide as they say, whatever their cells hold. Each of them has an element then: where the
 * first row is merged, nothing else tells a published page how wide they are.
 */
export function keepToWidths(table: HTMLTableElement): void {
  if (hasFixedColumns(table)) return;
  table.style.tableLayout = 'fixed';
  // Browsers pass over the layout of a table without a width.
  table.style.width = 'min-content';
  colFor(table, Math.max(1, realWidth(table)) - 1);
}

/** How many columns hold data, or are kept for it. */
export function realWidth(table: HTMLTableElement): number {
  const isReal = (cell: Element | null) => cell !== null && !cell.closest(SPARE);
  return addressMapOf(table).at.reduce((most, slots) => Math.max(most, slots.findLastIndex(isReal) + 1), 0);
}

export function hasFixedColumns(table: HTMLTableElement): boolean {
  return table.style.tableLayout === 'fixed';
}

/** The row numbers are a column, too: without an element of their own, each width would count for the column before. */
export function keepHeadCol(table: HTMLTableElement): void {
  const group = table.querySelector(':scope > colgroup');
  if (!group || group.querySelector(`[${OVERLAY_ATTR}]`) || !table.querySelector(`tr[${SHEET_HEAD_ATTR}]`))
    return;
  const col = document.createElement('col');
  col.setAttribute(OVERLAY_ATTR, 'sheet-head');
  col.setAttribute(SHEET_HEAD_ATTR, '');
  col.style.width = `${HEAD_COLUMN_PX}px`;
  group.prepend(col);
}

const SPARE = `[${SHEET_PAD_ATTR}], [${SHEET_PADCOL_ATTR}]`;

function colsOf(group: Element): HTMLTableColElement[] {
  return [...group.querySelectorAll<HTMLTableColElement>(`:scope > col:not([${OVERLAY_ATTR}])`)];
}
