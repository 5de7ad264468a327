/** Cells that are pasted into empty cells fill these, and need no table of their own within one of them. */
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
  while (ownRows(table).length < from.row + rows.length)
    tableOperation(ownRows(table).at(-1)!.cells[0]!, 'insertRowBelow');
  let last = cell;
  for (const [at, cells] of rows.entries()) {
    for (const [column, target] of targetsIn(ownRows(table)[from.row + at]!, cells.length).entries()) {
      target.replaceChildren(...cells[column]!.childNodes);
      last = target;
    }
  }
  const { length } = last.childNodes;
  return { node: last, offset: last.lastChild?.nodeName === 'BR' ? length - 1 : length };
}

function isEmpty(cell: Element): boolean {
  return isEmptyLine(cell) && !cell.querySelector(SEEN);
}
