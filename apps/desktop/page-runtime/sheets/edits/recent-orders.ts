/**
 * How the rows and columns stood until a moment ago. Whoever hasn't heard yet that they stand otherwise still tells results with the
 * formulas of before.
 */
import { elementIdOf, elementsHolding } from '#shared/page/dom/id-marks.ts';
import { GRID_ATTRS, GRID_VIEW_ATTRS } from '#shared/sheets/grid-attrs.ts';
import { type AuthoredAddress, addressesOf } from '../cells/addresses.ts';
import { carriedSince, columnsOf, columnsSince, type GridOrder, gridOrderOf } from '../cells/grid-order.ts';
import { gridRows } from '../cells/table-views.ts';
import { sheetTables } from '../view/pads.ts';
import { toldCells } from './cell-changes.ts';
import { noteUntold } from './own-results.ts';

/** To be called when they stand otherwise. */
export function noteOrderBefore(table: HTMLTableElement, order: GridOrder): void {
  const tableId = elementIdOf(table);
  // Whoever sorts rows changes the formulas afterwards.
  if (!tableId || String(order.columns) === String(columnsOf(table))) return;
  recent = recent.filter(({ time }) => time > Date.now() - UNHEARD_MS).slice(1 - MOST_ORDERS);
  recent.push({ tableId, order, time: Date.now() });
}

/** Before a newer version of the page comes. Answers what is to be done afterwards. */
export function holdOrders(): () => void {
  const held = sheetTables().map((table) => ({
    table,
    id: elementIdOf(table),
    rows: gridRows(table),
    sort: table.getAttribute(GRID_VIEW_ATTRS.sort),
    formulas: formulasOf(table),
  }));
  return () => {
    for (const { table, id, rows, sort, formulas } of held) {
      const now = id ? elementsHolding(document, id)[0] : null;
      if (!(now instanceof HTMLTableElement)) continue;
      // Nearly always nothing has moved, and a sheet can have thousands of rows.
      const order = gridRows(now) === rows ? null : gridOrderOf(table, rows, sort);
      const carry = order && carriedSince(now, order);
      if (order && carry) noteOrderBefore(now, order);
      const areRowsSame = !order || String(order.rows) === String(gridOrderOf(now).rows);
      if (areRowsSame && recent.some(({ tableId }) => tableId === id))
        keepFormulas(now, formulas, order, carry);
    }
  };
}

interface Formula extends AuthoredAddress {
  formula: string;
  html: string;
}

function formulasOf(table: HTMLTableElement): Formula[] {
  const cells = table.querySelectorAll<HTMLTableCellElement>(`[${GRID_ATTRS.formula}]`);
  if (cells.length > MOST_FORMULAS) return [];
  return Array.from(addressesOf(table, cells), ([cell, place]) => ({
    ...place,
    formula: cell.getAttribute(GRID_ATTRS.formula)!,
    html: (cell.cloneNode(false) as Element).outerHTML,
  }));
}

/** Where the newer version has one of them as it read before, it is put right, and told with the next results. */
function keepFormulas(
  table: HTMLTableElement,
  formulas: readonly Formula[],
  order: GridOrder | null,
  carry: ReturnType<typeof carriedSince>,
): void {
  const columnNow = order ? columnsSince(table, order.columns) : (c: number) => c;
  const cells = toldCells(
    table,
    formulas.map((one) => ({ ...one, c: columnNow(one.c) })),
  );
  const isAsBefore = formulasBefore(table);
  const kept: HTMLTableCellElement[] = [];
  for (const [at, { formula, rowId = '' }] of formulas.entries()) {
    const cell = cells[at];
    const now = cell?.getAttribute(GRID_ATTRS.formula);
    const wanted = carry?.(formula, rowId) ?? formula;
    if (!cell || !now || now === wanted || !isAsBefore(now, wanted, rowId)) continue;
    cell.setAttribute(GRID_ATTRS.formula, wanted);
    kept.push(cell);
  }
  noteUntold(table, kept);
}

/** Answers whether a formula in the row with that id is the one that stands there, as it read before. */
function formulasBefore(table: HTMLTableElement): (told: string, now: string, rowId: string) => boolean {
  const id = elementIdOf(table);
  const now = gridOrderOf(table);
  const carriers = recent
    .filter(({ tableId, time }) => tableId === id && time > Date.now() - UNHEARD_MS)
    .map(({ order: { columns } }) => carriedSince(table, { ...now, columns }));
  return (told, here, rowId) => carriers.some((carry) => carry?.(told, rowId) === here);
}

let recent: { tableId: string; order: GridOrder; time: number }[] = [];
const UNHEARD_MS = 10_000;
const MOST_ORDERS = 8;
const MOST_FORMULAS = 1000;
