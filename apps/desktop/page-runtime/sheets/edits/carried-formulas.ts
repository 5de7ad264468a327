/**
 * Somebody who was sorting the sheet while the person wrote a formula couldn't know of it: it stands in its row, but names the cells
 * of its old place. Or it has come back, with other cells, where the person had just put something else. Whoever wrote there puts
 * that right.
 */
import { elementsHolding } from '#shared/page/dom/id-marks.ts';
import { rowsInRanges } from '#shared/sheets/formula/adjust-references.ts';
import { areAlike } from '#shared/sheets/formula/alike.ts';
import { GRID_ATTRS } from '#shared/sheets/grid-attrs.ts';
import { addressesOf } from '../cells/addresses.ts';
import { carriedSince, columnsSince, gridOrderOf } from '../cells/grid-order.ts';
import { recalcGridTable } from '../cells/recalculate.ts';
import { morphSheetCell, toldCells } from './cell-changes.ts';
import { openSheetTxns } from './transaction.ts';
import { changedBy, tellWorkedOut } from './worked-out.ts';
import { followWrittenCells, holdWrittenCells, type WrittenCell, type WrittenCells } from './written-cells.ts';

/** To be called with each newer version of the page. */
export function carryFormulasSoon(): void {
  if (isWaiting || !holdWrittenCells()) return;
  isWaiting = true;
  setTimeout(carryFormulas, CARRIES_AFTER_MS);
}

function carryFormulas(): void {
  isWaiting = false;
  // The next cell is being typed in.
  if (openSheetTxns.size > 0) carryFormulasSoon();
  else followWrittenCells(carried);
}

function carried(one: WrittenCells): WrittenCells | null {
  const table = elementsHolding(document, one.tableId)[0];
  if (!(table instanceof HTMLTableElement)) return null;
  const carry = carriedSince(table, one.order);
  const isMoved = one.isMoved || carry !== null;
  const cells = carriedIn(table, { ...one, isMoved }, carry);
  return cells.length ? { ...one, isMoved, order: gridOrderOf(table), cells } : null;
}

/** Answers those that are still as the person wrote them, as they read now. */
function carriedIn(
  table: HTMLTableElement,
  { tableId, cells, order, time, isMoved }: WrittenCells,
  carry: ReturnType<typeof carriedSince>,
): WrittenCell[] {
  const columnNow = columnsSince(table, order.columns);
  const live = toldCells(
    table,
    cells.map((cell) => ({ ...cell, c: columnNow(cell.c) })),
  );
  const places = addressesOf(
    table,
    live.filter((cell) => cell !== null),
  );
  const wrong = new Map<HTMLTableCellElement, WrittenCell>();
  const left = cells.flatMap((one, at) => {
    const cell = live[at];
    const now = cell?.getAttribute(GRID_ATTRS.formula) ?? null;
    const formula = one.formula && carry && one.rowId ? carry(one.formula, one.rowId) : one.formula;
    // Whoever has put in a row above a total knows that it counts.
    const hasMore = now !== null && now !== one.formula && rowsInRanges(now) > rowsInRanges(formula ?? '');
    const isLeftBehind = carry !== null && areAlike(now, formula) && !hasMore;
    const isLonger = hasMore && rowsInRanges(formula ?? '') > rowsInRanges(one.was ?? '');
    // Where nothing has moved, somebody has written the other cells in it themselves.
    const isOther = now !== one.was && areAlike(now, one.was) && !isLonger;
    const isBack = isOther ? isMoved : now === one.was && time > Date.now() - UNHEARD_MS;
    if (!cell || (now !== formula && !isLeftBehind && !isBack && !isOther)) return [];
    const carried = { ...one, ...places.get(cell), formula };
    if (now !== formula && (isLeftBehind || isBack)) wrong.set(cell, carried);
    return [carried];
  });
  if (wrong.size > 0) {
    const changed = changedBy(table, () => {
      for (const [cell, { formula, html }] of wrong) {
        if (formula) cell.setAttribute(GRID_ATTRS.formula, formula);
        else morphSheetCell(cell, html);
      }
      recalcGridTable(table);
    });
    tellWorkedOut(table, tableId, changed, (cell) => wrong.has(cell));
  }
  return left;
}

/** Whoever sorts moves the rows first, and then changes the formulas that they know. */
const CARRIES_AFTER_MS = 300;
/** Until then, others may work out a formula that the person has just taken away. */
const UNHEARD_MS = 3000;
let isWaiting = false;
