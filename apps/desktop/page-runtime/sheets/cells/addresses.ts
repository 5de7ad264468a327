/**
 * A cell's place as the saved page counts it: rows and cells without what the editor draws. The shell's copy and other
 * people's frames find the same cell there. In a big sheet, where cells have no ids, its row's id tells it more surely.
 */
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { SHEET_PAD_ATTR, SHEET_PADCOL_ATTR } from '#shared/sheets/pad-marks.ts';
import { isSheetHead } from './table-views.ts';

export interface AuthoredAddress {
  r: number;
  c: number;
  rowId?: string;
  /** How many cells its row has, where these have no ids. */
  inRow?: number;
}

export function isChromeRow(row: Element): boolean {
  return isChrome(row) || row.hasAttribute(SHEET_PAD_ATTR);
}

export function isChromeCell(cell: Element): boolean {
  return isChrome(cell) || cell.hasAttribute(SHEET_PADCOL_ATTR);
}

/** The places of the cells that have one. */
export function addressesOf(
  table: HTMLTableElement,
  cells: Iterable<HTMLTableCellElement>,
): Map<HTMLTableCellElement, AuthoredAddress> {
  const inRow = new Map<Element, HTMLTableCellElement[]>();
  for (const cell of cells) {
    const row = cell.parentElement;
    if (!(row instanceof HTMLTableRowElement) || isChromeCell(cell)) continue;
    const wanted = inRow.get(row);
    if (wanted) wanted.push(cell);
    else inRow.set(row, [cell]);
  }
  const found = new Map<HTMLTableCellElement, AuthoredAddress>();
  let r = 0;
  for (const row of table.rows) {
    if (!inRow.size) break;
    if (isChromeRow(row)) continue;
    const wanted = inRow.get(row);
    if (wanted) {
      const authored = [...row.cells].filter((cell) => !isChromeCell(cell));
      const rowId = elementIdOf(row);
      for (const cell of wanted) {
        const place = { r, c: authored.indexOf(cell), ...(rowId && { rowId }) };
        found.set(cell, rowId && !elementIdOf(cell) ? { ...place, inRow: authored.length } : place);
      }
      inRow.delete(row);
    }
    r++;
  }
  return found;
}

/** The live cell at each place, in the same order; null where there is none, or its row has gone and another stands there. */
export function cellsAtAddresses(
  table: HTMLTableElement,
  addresses: readonly AuthoredAddress[],
): (HTMLTableCellElement | null)[] {
  const last = addresses.reduce((most, { r }) => Math.max(most, r), -1);
  const rows: HTMLTableRowElement[] = [];
  for (const row of table.rows) {
    if (rows.length > last) break;
    if (!isChromeRow(row)) rows.push(row);
  }
  let named: Map<string | null, HTMLTableRowElement> | null = null;
  const cellsOf = new Map<HTMLTableRowElement, HTMLTableCellElement[]>();
  return addresses.map(({ r, c, rowId }) => {
    let row = rows[r];
    const id = row ? elementIdOf(row) : null;
    if (rowId && id !== rowId) {
      named ??= new Map(Array.from(table.rows, (each) => [elementIdOf(each), each]));
      row = named.get(rowId) ?? (id ? undefined : row);
    }
    if (!row) return null;
    let cells = cellsOf.get(row);
    if (!cells) cellsOf.set(row, (cells = [...row.cells].filter((cell) => !isChromeCell(cell))));
    return cells[c] ?? null;
  });
}

function isChrome(el: Element): boolean {
  return isSheetHead(el) || el.hasAttribute(OVERLAY_ATTR);
}
