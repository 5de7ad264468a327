/** Which rows of a table are its head, its totals and its data. */
import { formulaRefRects } from '#shared/sheets/formula/formula-text.ts';
import { parseNumericText } from '#shared/sheets/formula/numeric-text.ts';
import type { CellAddress } from '#shared/sheets/formula/values.ts';
import type { RowZones } from '#shared/sheets/grid/sort-and-filter.ts';
import { GRID_ATTRS, GRID_VIEW_ATTRS } from '#shared/sheets/grid-attrs.ts';
import { SHEET_PAD_ATTR } from '#shared/sheets/pad-marks.ts';
import { parseGridFreeze } from '../view/frozen-panes.ts';
import { addressMapOf, gridRows } from './table-views.ts';

/**
 * No data are the spare rows of a sheet, and rows that add up what stands above them: for the list that a column belongs to, only those with a
 * total of its own.
 */
export function rowZonesOf(table: HTMLTableElement, col?: number): RowZones {
  const rows = gridRows(table).map((cells) => cells[0]?.parentElement ?? null);
  const inHead = rows.filter((row) => row?.parentElement?.localName === 'thead').length;
  const footerRows = rows.filter((row) => row?.parentElement?.localName === 'tfoot').length;
  const notData = new Set(rows.flatMap((row, r) => (row?.hasAttribute(SHEET_PAD_ATTR) ? [r] : [])));
  for (const place of totalsOf(table))
    if (col === undefined || isOneList(table, place.col, col)) notData.add(place.row);
  return { headerRows: Math.max(inHead || 1, headedRows(table)), footerRows, notData };
}

/** The cells that add up rows above them. */
export function totalsOf(table: HTMLTableElement): CellAddress[] {
  const { anchor } = addressMapOf(table);
  const totals: CellAddress[] = [];
  for (const cell of table.querySelectorAll<HTMLTableCellElement>(`[${GRID_ATTRS.formula}]`)) {
    const place = anchor.get(cell);
    if (!place) continue;
    const formula = cell.getAttribute(GRID_ATTRS.formula)!;
    const above = formulaRefRects(formula).filter(
      ({ r1, c0, c1 }) => r1 < place.row && c0 <= place.col && place.col <= c1,
    );
    const isOverRows = above.some(({ r0, r1 }) => r1 > r0);
    const addsRows = ADDED_CELLS.test(formula) && new Set(above.map(({ r0 }) => r0)).size > 1;
    if (isOverRows || addsRows) totals.push(place);
  }
  return totals;
}

/** An empty column parts two lists that stand beside each other. */
function isOneList(table: HTMLTableElement, one: number, other: number): boolean {
  const { at } = addressMapOf(table);
  const isFilled = (col: number) =>
    at.some((slots) => slots[col]?.hasAttribute(GRID_ATTRS.formula) || slots[col]?.textContent?.trim());
  for (let col = Math.min(one, other) + 1; col < Math.max(one, other); col++) if (!isFilled(col)) return false;
  return true;
}

/** "=B2+B3" adds up as "=SUM(B2:B3)" does. "=B5*(1+B$1)" is next year's figure, and "=B5+B$1" the next step. */
const ADDED_CELLS = /^=\s*(?:SUM\s*\()?[A-Z\d\s+\-,;]+\)?\s*$/i;

/** Rows that always stay in sight, and titles with the names of the columns below. */
function headedRows(table: HTMLTableElement): number {
  const frozen = parseGridFreeze(table.getAttribute(GRID_VIEW_ATTRS.freeze)).rows;
  const titles = gridRows(table).findIndex((cells) => {
    const filled = cells.filter((cell) => cell.textContent !== '');
    return filled.length !== 1 || filled[0]!.colSpan === 1;
  });
  return Math.max(frozen, titles > 0 ? titles + 1 : 0, rowsToNames(table));
}

/** Under a title that stands alone in its row: up to the first row of words with a number below one of them. 0 where that isn't sure. */
export function rowsToNames(table: HTMLTableElement, first = 0): number {
  const { at, anchor } = addressMapOf(table);
  const filledIn = (r: number) =>
    [...new Set(at[r])].filter((cell) => cell?.textContent?.trim()) as HTMLTableCellElement[];
  const isNumber = (cell: HTMLTableCellElement | null | undefined) =>
    parseNumericText(cell?.getAttribute(GRID_ATTRS.value) ?? cell?.textContent ?? '') !== null;
  for (let r = first; r < first + MOST_ROWS_OF_TITLES && r + 1 < at.length; r++) {
    const names = filledIn(r);
    if (names.length < 2) continue;
    if (names.some(isNumber)) return 0;
    if (names.some((cell) => isNumber(at[r + 1]![anchor.get(cell)!.col]))) return r + 1;
    if (filledIn(r + 1).length) return 0;
  }
  return 0;
}

const MOST_ROWS_OF_TITLES = 10;
