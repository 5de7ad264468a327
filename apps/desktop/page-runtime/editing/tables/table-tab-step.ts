/** Where Tab leads in a table: past rows that a filter hides. Behind the last cell it adds an empty copy of its row, below all others. */
import { cellsOf } from './table-cells.ts';
import { cellBehind, ownRows, slotsOf } from './table-slots.ts';

/** What only the one cell is: its result, how far it reaches down, of which text it is the translation. */
const OF_ONE_CELL = [
  'data-lx-grid-formula',
  'data-lx-grid-value',
  'data-lx-grid-error',
  'rowspan',
  'data-lx-pair',
  'data-lx-pair-lang',
];

export interface TabStep {
  next: HTMLTableCellElement | null;
  addedRow: HTMLTableRowElement | null;
}

/** Null for a cell outside a table. A new row carries none of the id attributes. */
export function tableTabStep(
  cell: HTMLTableCellElement,
  backwards: boolean,
  idAttributes: readonly string[],
): TabStep | null {
  const table = cell.closest('table');
  const row = cell.closest('tr');
  if (!table || !row) return null;
  const cells = cellsOf(table).filter((each) => each === cell || !each.closest('tr')!.hidden);
  const next = cells[cells.indexOf(cell) + (backwards ? -1 : 1)] ?? null;
  if (next || backwards) return { next, addedRow: null };
  const addedRow = wholeCopy(table, row);
  addedRow.removeAttribute('hidden');
  for (const el of [addedRow, ...addedRow.querySelectorAll('*')]) {
    for (const name of ['id', ...idAttributes]) el.removeAttribute(name);
  }
  for (const each of addedRow.cells) {
    for (const name of OF_ONE_CELL) each.removeAttribute(name);
    each.replaceChildren(document.createElement('br'));
  }
  (ownRows(table).findLast((each) => each.parentElement === row.parentElement) ?? row).after(addedRow);
  return { next: addedRow.cells[0] ?? null, addedRow };
}

/** With a cell also where one from above reaches into the row. */
function wholeCopy(table: HTMLTableElement, row: HTMLTableRowElement): HTMLTableRowElement {
  const copy = row.cloneNode(true) as HTMLTableRowElement;
  const copies = new Map([...row.cells].map((cell, at) => [cell, copy.cells[at]!]));
  const slots = slotsOf(table);
  const at = slots.rows.indexOf(row);
  const places = slots.at[at] ?? [];
  for (const cell of new Set(places)) {
    if (!cell || cell.parentElement === row) continue;
    const behind = cellBehind(slots, at, places.indexOf(cell));
    copy.insertBefore(cell.cloneNode(true), (behind && copies.get(behind)) ?? null);
  }
  return copy;
}
