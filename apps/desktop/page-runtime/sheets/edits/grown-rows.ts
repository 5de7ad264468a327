/** What is typed below a long table makes a few rows of it. They travel, and are taken back, without the thousands before. */
import type { TableTail } from '#shared/page/edit-operation.ts';
import { SHEET_PADCOL_ATTR } from '#shared/sheets/pad-marks.ts';
import { stripTransientEditorChrome } from '../../core/operations/clean-markup.ts';
import { isChromeCell, isChromeRow } from '../cells/addresses.ts';
import { invalidateGridRows, isSheetHead } from '../cells/table-views.ts';
import { cleanCell } from './cell-changes.ts';

/** The rows as the saved page has them. */
export function authoredRows(table: HTMLTableElement): HTMLTableRowElement[] {
  return [...table.rows].filter((row) => !isChromeRow(row));
}

/** False where the table would become wider, too, or has a foot below its new rows. */
export function growsByRows(table: HTMLTableElement, cell: HTMLTableCellElement): boolean {
  const inRow = (row: Element) => [...row.children].filter((one) => !isSheetHead(one));
  const at = inRow(cell.parentElement!).indexOf(cell);
  return (
    isChromeRow(cell.parentElement!) &&
    !table.tFoot?.rows.length &&
    authoredRows(table).every((row) => inRow(row)[at]?.hasAttribute(SHEET_PADCOL_ATTR) === false)
  );
}

export function rowsMarkup(rows: readonly HTMLTableRowElement[]): string {
  return rows
    .map((row) => {
      const cells = [...row.cells].filter((cell) => !isChromeCell(cell)).map(cleanCell);
      const alone = stripTransientEditorChrome((row.cloneNode(false) as Element).outerHTML);
      return alone.replace('</tr>', () => `${cells.join('')}</tr>`);
    })
    .join('');
}

/** False, and nothing has changed, when the table ends with other rows by now. */
export function putTail(table: HTMLTableElement, { from, gone, html }: TableTail): boolean {
  const rows = authoredRows(table);
  const template = document.createElement('template');
  template.innerHTML = html;
  const next = [...template.content.children];
  const areRows = next.every((row) => row instanceof HTMLTableRowElement);
  if (from < 1 || rows.length !== from + gone || !areRows) return false;
  for (const el of template.content.querySelectorAll('*')) {
    for (const name of el.getAttributeNames()) if (/^on/i.test(name)) el.removeAttribute(name);
  }
  for (const row of rows.slice(from)) row.remove();
  rows[from - 1]!.after(...next);
  invalidateGridRows(table);
  return true;
}
