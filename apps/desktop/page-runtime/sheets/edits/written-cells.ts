/** The cells to which the person has given or taken a formula of late, and how the rows and columns stood then. */
import { GRID_ATTRS } from '#shared/sheets/grid-attrs.ts';
import { type AuthoredAddress, addressesOf } from '../cells/addresses.ts';
import { type GridOrder, gridOrderOf } from '../cells/grid-order.ts';
import { cleanCell } from './cell-changes.ts';

export interface WrittenCell extends AuthoredAddress {
  /** Null when there is none any more, and the one from before. */
  formula: string | null;
  was: string | null;
  html: string;
}

export interface WrittenCells {
  tableId: string;
  order: GridOrder;
  cells: WrittenCell[];
  time: number;
  /** Rows or columns have been moved since. */
  isMoved?: boolean;
}

/** To be called when an edit of these cells is done, with what they were before it. */
export function noteWrittenCells(
  table: HTMLTableElement,
  tableId: string,
  noted: ReadonlyMap<HTMLTableCellElement, string>,
): void {
  const hasFormula = ([cell, before]: [HTMLTableCellElement, string]) =>
    cell.hasAttribute(GRID_ATTRS.formula) || before.includes(GRID_ATTRS.formula);
  dropOlder();
  if (!written.length && ![...noted].some(hasFormula)) return;
  const places = addressesOf(table, noted.keys());
  const anew = new Set(Array.from(places.values(), keyOf));
  written = written
    .map((one) => ({ ...one, cells: one.cells.filter((cell) => !anew.has(keyOf(cell))) }))
    .filter(({ cells }) => cells.length > 0);
  const cells = [...noted].filter(hasFormula).flatMap(([cell, before]) => {
    const place = places.get(cell);
    const formula = cell.getAttribute(GRID_ATTRS.formula);
    return place ? [{ ...place, formula, was: formulaIn(before), html: cleanCell(cell) }] : [];
  });
  if (cells.length) written.push({ tableId, order: gridOrderOf(table), cells, time: Date.now() });
}

/** Keeps those that there are until they are followed, however long that takes. Answers whether there are any. */
export function holdWrittenCells(): boolean {
  dropOlder();
  isHeld = written.length > 0;
  return isHeld;
}

/** Goes through them, and keeps what it answers. */
export function followWrittenCells(follow: (one: WrittenCells) => WrittenCells | null): void {
  const all = written;
  written = [];
  written.push(...all.map(follow).filter((one) => one !== null));
  isHeld = false;
}

/** By then, whoever changes a formula has seen it as it is. */
function dropOlder(): void {
  if (!isHeld) written = written.filter(({ time }) => time > Date.now() - LATELY_MS);
}

let written: WrittenCells[] = [];
let isHeld = false;
const LATELY_MS = 20_000;

function keyOf({ r, c, rowId }: AuthoredAddress): string {
  return `${rowId ?? r} ${c}`;
}

function formulaIn(html: string): string | null {
  if (!html.includes(GRID_ATTRS.formula)) return null;
  const template = document.createElement('template');
  template.innerHTML = html;
  return template.content.firstElementChild?.getAttribute(GRID_ATTRS.formula) ?? null;
}
