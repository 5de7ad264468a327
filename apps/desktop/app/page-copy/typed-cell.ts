// Puts what is being typed into a cell into the page copy, as if it were done with. The frame only tells the cell: rows and columns that
// a sheet has until then only on screen are made here.

import type { TypedCell } from '#shared/frame/typed-cell.ts';
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import { soleHolder } from './id-index.ts';
import { oneCell, toldCell } from './sheet-cells.ts';
import { beforeChange } from './source-text.ts';

/** Answers how to take it out again, which must come before any other change; null when the copy has no place for it. */
export function putTypedCell(
  copy: Document,
  { tableId, below = 0, html, ...place }: TypedCell,
): (() => void) | null {
  const table = soleHolder(copy, tableId);
  const next = oneCell(copy, html);
  if (!(table instanceof HTMLTableElement) || !next) return null;
  beforeChange(copy);
  const cell = below ? null : toldCell(table, place, elementIdOf(next));
  if (cell) {
    cell.replaceWith(next);
    return () => next.replaceWith(cell);
  }
  if (!isInReach(table, below, place.c)) return null;
  const made = below ? rowsBelow(table, below, place.c) : columnsUpTo(table, place);
  const spare = made?.row.cells[place.c];
  if (!spare) return null;
  spare.replaceWith(next);
  return () => {
    next.replaceWith(spare);
    for (const el of made.added) el.remove();
  };
}

/** Pages are other people's: one could ask for rows without end. */
function isInReach(table: HTMLTableElement, below: number, c: number): boolean {
  const wider = Math.max(0, c + 1 - (table.rows[0]?.cells.length ?? 0));
  const areCounts = [below, c].every((count) => Number.isInteger(count) && count >= 0);
  return areCounts && below * (c + 1) + table.rows.length * wider <= MOST_NEW_CELLS;
}

const MOST_NEW_CELLS = 500_000;

interface Made {
  row: HTMLTableRowElement;
  added: Element[];
}

function rowsBelow(table: HTMLTableElement, below: number, c: number): Made | null {
  const body = [...table.tBodies].at(-1);
  if (!body) return null;
  const width = [...(table.rows[0]?.cells ?? [])].reduce((sum, { colSpan }) => sum + colSpan, 0);
  const added: Element[] = widened(table, c + 1 - width);
  let row = body.insertRow();
  for (let n = 1; ; n++) {
    added.push(row);
    while (row.cells.length < Math.max(width, c + 1)) row.insertCell();
    if (n === below) return { row, added };
    row = body.insertRow();
  }
}

/** Null where another cell stands at that place, or another row. */
function columnsUpTo(
  table: HTMLTableElement,
  { r, c, rowId }: Pick<TypedCell, 'r' | 'c' | 'rowId'>,
): Made | null {
  const same = rowId ? soleHolder(table.ownerDocument, rowId) : table.rows[r];
  if (!(same instanceof HTMLTableRowElement) || !table.contains(same) || same.cells[c]) return null;
  return { row: same, added: widened(table, c + 1 - same.cells.length) };
}

function widened(table: HTMLTableElement, by: number): Element[] {
  return [...table.rows].flatMap((row) => Array.from({ length: Math.max(0, by) }, () => row.insertCell()));
}
