/**
 * A cell's place as the saved page counts it: rows and cells without what the editor draws. The shell's copy and other
 * people's frames find the same cell there.
 */
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { SHEET_PAD_ATTR, SHEET_PADCOL_ATTR } from '#shared/sheets/pad-marks.ts';
import { isSheetHead } from './table-views.ts';

export interface AuthoredAddress {
  r: number;
  c: number;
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
      for (const cell of wanted) found.set(cell, { r, c: authored.indexOf(cell) });
      inRow.delete(row);
    }
    r++;
  }
  return found;
}

/** The live cell at each place, in the same order; null where there is none. */
export function cellsAtAddresses(
  table: HTMLTableElement,
  addresses: readonly AuthoredAddress[],
): (HTMLTableCellElement | null)[] {
  const found = addresses.map((): HTMLTableCellElement | null => null);
  const inRow = new Map<number, number[]>();
  for (const [at, { r }] of addresses.entries()) inRow.set(r, [...(inRow.get(r) ?? []), at]);
  let r = 0;
  for (const row of table.rows) {
    if (!inRow.size) break;
    if (isChromeRow(row)) continue;
    const wanted = inRow.get(r);
    if (wanted) {
      const authored = [...row.cells].filter((cell) => !isChromeCell(cell));
      for (const at of wanted) found[at] = authored[addresses[at]!.c] ?? null;
      inRow.delete(r);
    }
    r++;
  }
  return found;
}

function isChrome(el: Element): boolean {
  return isSheetHead(el) || el.hasAttribute(OVERLAY_ATTR);
}
