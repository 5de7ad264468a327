/** What is typed below a long table makes a few rows of it. They travel, and are taken back, without the thousands before. */
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import type { TableTail } from '#shared/page/edit-operation.ts';
import { SHEET_PAD_ATTR, SHEET_PADCOL_ATTR } from '#shared/sheets/pad-marks.ts';
import { stripTransientEditorChrome } from '../../core/operations/clean-markup.ts';
import { dropRows, fillRow, wasRow } from '../../core/operations/settle-children.ts';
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

/** Only with the words of some cells, if that is asked: the others may just be coming from somebody else. */
export function rowsMarkup(
  rows: readonly HTMLTableRowElement[],
  isTold: (cell: HTMLTableCellElement) => boolean = () => true,
): string {
  return rows
    .map((row) => {
      const cells = [...row.cells]
        .filter((cell) => !isChromeCell(cell))
        .map((cell) => (isTold(cell) || !cell.textContent ? cleanCell(cell) : '<td></td>'));
      const alone = stripTransientEditorChrome((row.cloneNode(false) as Element).outerHTML);
      return alone.replace('</tr>', () => `${cells.join('')}</tr>`);
    })
    .join('');
}

/**
 * Two people may have begun the same rows: then what the new ones hold goes into those that are here. `areOthers`: somebody else has made
 * them of their spare rows, and so they take the places of those in which the person may just be writing. False, and nothing has
 * changed, when the table ends with others by now.
 */
export function putTail(table: HTMLTableElement, { from, gone, html }: TableTail, areOthers = false): boolean {
  const rows = authoredRows(table);
  const template = document.createElement('template');
  template.innerHTML = html;
  const next = [...template.content.children];
  const areRows = next.every((row) => row instanceof HTMLTableRowElement);
  const isAtEnd = from > 0 && rows.length === from + gone;
  const canJoin = !gone && rows.length > 0 && next.length > 0 && next.every(elementIdOf);
  if (!areRows || !(isAtEnd || canJoin)) return false;
  for (const el of template.content.querySelectorAll('*')) {
    for (const name of el.getAttributeNames()) if (/^on/i.test(name)) el.removeAttribute(name);
  }
  const leaving = isAtEnd ? rows.splice(from) : [];
  if (areOthers) dropRows(leaving);
  else for (const row of leaving) row.remove();
  for (const row of next) {
    const id = elementIdOf(row);
    const same = id ? rows.find((one) => elementIdOf(one) === id) : undefined;
    if (same) fillRow(same, row);
    else rows.push(putBehind(rows.at(-1)!, row as HTMLTableRowElement, areOthers));
  }
  invalidateGridRows(table);
  return true;
}

function putBehind(
  last: HTMLTableRowElement,
  row: HTMLTableRowElement,
  areOthers: boolean,
): HTMLTableRowElement {
  const spare = last.nextElementSibling;
  const isSpare = spare instanceof HTMLTableRowElement && spare.hasAttribute(SHEET_PAD_ATTR);
  if (isSpare && (areOthers || wasRow(spare, row))) {
    fillRow(spare, row);
    return spare;
  }
  last.after(row);
  return row;
}
