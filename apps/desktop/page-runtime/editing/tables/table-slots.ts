/**
 * The places of a table, row by row: a merged cell is at all the places that it covers. What the editor draws around a sheet, or
 * into a document's table where a page ends, has no place.
 */
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { buildGridAddressMap, type GridAddressMap } from '#shared/sheets/grid/address-map.ts';
import { SHEET_HEAD_ATTR } from '#shared/sheets/grid-attrs.ts';

export interface TableSlots extends GridAddressMap<HTMLTableCellElement> {
  rows: HTMLTableRowElement[];
}

export function slotsOf(table: HTMLTableElement): TableSlots {
  const rows = ownRows(table);
  const cells = rows.map((row) => [...row.cells].filter((cell) => !isHead(cell)));
  const extentOf = ({ rowSpan, colSpan }: HTMLTableCellElement) => ({
    // 0 reaches to the end of the table.
    rows: Math.min(rowSpan || rows.length, rows.length),
    cols: colSpan,
  });
  const map = buildGridAddressMap(cells, extentOf);
  // A span may be written longer than its table.
  map.at.length = rows.length;
  return { rows, ...map };
}

/** Those that its author has made. */
export function ownRows(table: HTMLTableElement): HTMLTableRowElement[] {
  return [...table.rows].filter((row) => !isHead(row) && !row.hasAttribute(OVERLAY_ATTR));
}

/** Where a new cell for a place goes in its row: before the first cell that stands further on. */
export function cellBehind({ rows, at }: TableSlots, row: number, col: number): HTMLTableCellElement | null {
  return at[row]?.slice(col).find((cell) => cell?.parentElement === rows[row]) ?? null;
}

function isHead(el: Element): boolean {
  return el.hasAttribute(SHEET_HEAD_ATTR);
}
