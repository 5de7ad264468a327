/**
 * Somebody was writing in a row while the person deleted it, and so it comes back, with no more than what they wrote. The rest of it comes
 * back, too, and the formulas that the deletion has changed name their old cells again.
 */
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { carriedWithRows } from '#shared/sheets/formula/carried-formula.ts';
import { GRID_ATTRS } from '#shared/sheets/grid-attrs.ts';
import { cellsAtAddresses, isChromeCell } from '../cells/addresses.ts';
import { carriedSince, columnsSince } from '../cells/grid-order.ts';
import { recalcGridTable } from '../cells/recalculate.ts';
import { sheetTables } from '../view/pads.ts';
import { cleanCell, morphSheetCell } from './cell-changes.ts';
import { type DeletedRows, takeReturned } from './deleted-rows.ts';
import { openSheetTxns } from './transaction.ts';
import { changedBy, tellWorkedOut } from './worked-out.ts';

/** To be called with each newer version of the page. */
export function mendRowsSoon(): void {
  if (isWaiting) return;
  isWaiting = true;
  setTimeout(() => {
    isWaiting = false;
    // The next cell is being typed in.
    if (openSheetTxns.size > 0) mendRowsSoon();
    else
      for (const table of sheetTables()) for (const [one, back] of takeReturned(table)) mend(table, one, back);
  }, MENDS_AFTER_MS);
}

function mend(
  table: HTMLTableElement,
  { tableId, markup, before, after }: DeletedRows,
  back: ReadonlySet<string>,
): void {
  const without = carriedWithRows(before.rows, after.rows, false);
  const [sinceBefore, sinceAfter] = [carriedSince(table, before), carriedSince(table, after)];
  const old = cellsIn(markup, back);
  const columnNow = columnsSince(table, before.columns);
  const cells = cellsAtAddresses(
    table,
    old.map((one) => ({ ...one, c: columnNow(one.c) })),
  );
  const wrong = new Map<HTMLTableCellElement, { formula: string } | { html: string }>();
  for (const [at, { formula, rowId, html }] of old.entries()) {
    const cell = cells[at];
    const now = cell?.getAttribute(GRID_ATTRS.formula) ?? null;
    if (!cell || (formula === null) !== (now === null)) continue;
    if (formula === null) {
      if (!cell.textContent) wrong.set(cell, { html });
      continue;
    }
    const wanted = sinceBefore?.(formula, rowId) ?? formula;
    const changed = back.has(rowId) ? formula : without(formula, rowId);
    // What reads otherwise, somebody has written since.
    const isLeft = now === changed || now === sinceAfter?.(changed, rowId);
    if (isLeft && now !== wanted) wrong.set(cell, { formula: wanted });
  }
  if (!wrong.size) return;
  const changed = changedBy(table, () => {
    for (const [cell, as] of wrong) {
      if ('html' in as) fillAgain(cell, as.html);
      else cell.setAttribute(GRID_ATTRS.formula, as.formula);
    }
    recalcGridTable(table);
  });
  tellWorkedOut(table, tableId, changed, (cell) => wrong.has(cell));
}

/** What has come back of its row may be another cell by now. */
function fillAgain(cell: HTMLTableCellElement, html: string): void {
  const id = elementIdOf(cell);
  morphSheetCell(cell, html);
  if (id) cell.setAttribute(ELEMENT_ID_ATTR, id);
}

/** All formulas, and whatever else stood in the rows that are back. */
function cellsIn(markup: string, back: ReadonlySet<string>) {
  const template = document.createElement('template');
  template.innerHTML = markup;
  return [...template.content.querySelectorAll('tr')].flatMap((row) => {
    const rowId = elementIdOf(row);
    const cells = [...row.cells].filter((cell) => !isChromeCell(cell));
    return cells.flatMap((cell, c) => {
      const formula = cell.getAttribute(GRID_ATTRS.formula);
      if (!rowId || (formula === null && !(back.has(rowId) && cell.textContent))) return [];
      return [{ r: row.rowIndex, c, rowId, formula, html: cleanCell(cell) }];
    });
  });
}

const MENDS_AFTER_MS = 300;
let isWaiting = false;
