/** Cells that are pasted into empty cells fill these, and need no table of their own within one of them. */
import { GRID_ATTRS, GRID_VIEW_ATTRS } from '#shared/sheets/grid-attrs.ts';
import { isEmptyLine } from '../caret/landing-caret.ts';
import { SEEN } from '../keys/block-joins.ts';
import { cellsOf, gridCellOf, positionOfCell } from '../tables/table-cells.ts';
import { ownRows } from '../tables/table-slots.ts';
import { tableOperation } from '../tables/table-structure.ts';
import type { CaretPlace } from './pasted-blocks.ts';

/** The table gets the rows that it lacks. Null, and nothing is changed, when the blocks are no such cells or find no room. */
export function fillEmptyCells(place: Node, blocks: readonly Element[]): CaretPlace | null {
  const [given] = blocks;
  const cell = gridCellOf(place);
  const table = cell?.closest('table');
  const from = cell && positionOfCell(cell);
  if (blocks.length !== 1 || !(given instanceof HTMLTableElement) || !table || !from) return null;
  // A title has no place in a cell.
  if (given.caption?.textContent?.trim()) return null;
  if ([...cellsOf(given), ...cellsOf(table)].some(({ colSpan, rowSpan }) => colSpan > 1 || rowSpan > 1))
    return null;
  // A formula names cells of the table that it was copied with, and its result alone would not follow them any more.
  const calculates = table.hasAttribute(GRID_ATTRS.grid);
  if (calculates && given.querySelector(`[${GRID_ATTRS.formula}]`)) return null;
  const rows = ownRows(given).map(({ cells }) => [...cells]);
  const targetsIn = (row: HTMLTableRowElement, count: number) =>
    [...row.cells].slice(from.col, from.col + count);
  const hasRoom = ownRows(table)
    .slice(from.row, from.row + rows.length)
    .every((row, at) => {
      const targets = targetsIn(row, rows[at]!.length);
      return targets.length === rows[at]!.length && targets.every(isEmpty);
    });
  if (!hasRoom) return null;
  addRows(table, from.row + rows.length - ownRows(table).length);
  const into = ownRows(table).slice(from.row);
  let last = cell;
  for (const [at, cells] of rows.entries()) {
    for (const [column, target] of targetsIn(into[at]!, cells.length).entries()) {
      const source = cells[column]!;
      target.replaceChildren(...source.childNodes);
      // The text shows only a part of some numbers.
      for (const name of calculates ? OF_NUMBERS : []) {
        const value = source.getAttribute(name);
        if (value !== null) target.setAttribute(name, value);
      }
      last = target;
    }
  }
  const { length } = last.childNodes;
  return { node: last, offset: last.lastChild?.nodeName === 'BR' ? length - 1 : length };
}

/** Like its last one. Only the first is made as a person makes one: each of these has the whole table counted anew. */
function addRows(table: HTMLTableElement, missing: number): void {
  if (missing <= 0) return;
  tableOperation(ownRows(table).at(-1)!.cells[0]!, 'insertRowBelow');
  const added = ownRows(table).at(-1)!;
  added.after(...Array.from({ length: missing - 1 }, () => added.cloneNode(true)));
}

const OF_NUMBERS = [
  GRID_ATTRS.value,
  GRID_VIEW_ATTRS.format,
  GRID_VIEW_ATTRS.currency,
  GRID_VIEW_ATTRS.decimals,
];

/** A formula that shows nothing now would write over what was pasted. */
function isEmpty(cell: Element): boolean {
  return isEmptyLine(cell) && !cell.querySelector(SEEN) && !cell.hasAttribute(GRID_ATTRS.formula);
}
