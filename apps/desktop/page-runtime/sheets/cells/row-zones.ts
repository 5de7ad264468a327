/** Which rows of a table are its head, its totals and its data. */
import { formulaRefRects } from '#shared/sheets/formula/formula-text.ts';
import type { RowZones } from '#shared/sheets/grid/sort-and-filter.ts';
import { GRID_ATTRS, GRID_VIEW_ATTRS } from '#shared/sheets/grid-attrs.ts';
import { SHEET_PAD_ATTR } from '#shared/sheets/pad-marks.ts';
import { parseGridFreeze } from '../view/frozen-panes.ts';
import { addressMapOf, gridRows } from './table-views.ts';

/** No data are the spare rows of a sheet, and rows that add up what stands above them. */
export function rowZonesOf(table: HTMLTableElement): RowZones {
  const rows = gridRows(table).map((cells) => cells[0]?.parentElement ?? null);
  const inHead = rows.filter((row) => row?.parentElement?.localName === 'thead').length;
  const footerRows = rows.filter((row) => row?.parentElement?.localName === 'tfoot').length;
  const notData = new Set(rows.flatMap((row, r) => (row?.hasAttribute(SHEET_PAD_ATTR) ? [r] : [])));
  const { anchor } = addressMapOf(table);
  for (const cell of table.querySelectorAll<HTMLTableCellElement>(`[${GRID_ATTRS.formula}]`)) {
    const place = anchor.get(cell);
    const isTotal = formulaRefRects(cell.getAttribute(GRID_ATTRS.formula)!).some(
      ({ r0, r1, c0, c1 }) => r1 > r0 && place && r1 < place.row && c0 <= place.col && place.col <= c1,
    );
    if (place && isTotal) notData.add(place.row);
  }
  return { headerRows: Math.max(inHead || 1, headedRows(table)), footerRows, notData };
}

/** Rows that always stay in sight, and titles over several columns with the names of these below. */
function headedRows(table: HTMLTableElement): number {
  const frozen = parseGridFreeze(table.getAttribute(GRID_VIEW_ATTRS.freeze)).rows;
  const titles = gridRows(table).findIndex((cells) => {
    const filled = cells.filter((cell) => cell.textContent !== '');
    return filled.length !== 1 || filled[0]!.colSpan === 1;
  });
  return Math.max(frozen, titles > 0 ? titles + 1 : 0);
}
