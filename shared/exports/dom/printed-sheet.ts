// A sheet on its way to paper: its numbers stand below each other, also in a table that nobody has worked out yet.
import { parseNumericText } from '../../sheets/formula/numeric-text.ts';
import { GRID_ATTRS, GRID_NUM_ATTR } from '../../sheets/grid-attrs.ts';

export function alignNumbers(): void {
  for (const cell of document.querySelectorAll(`[${GRID_ATTRS.grid}] :is(td, th):not([${GRID_NUM_ATTR}])`))
    if (parseNumericText(cell.textContent?.trim() ?? '') !== null) cell.setAttribute(GRID_NUM_ATTR, '');
}

/**
 * A word that was typed far to the right or far below and deleted again leaves columns and rows up to there. All letters would be printed
 * smaller to make room for them, and sheets of paper would show empty cells alone.
 */
export function leaveOutEmptyEdges(): void {
  for (const table of document.querySelectorAll<HTMLTableElement>(`table[${GRID_ATTRS.grid}]`)) {
    if (table.querySelector('[rowspan]:not([rowspan="1"])')) continue;
    let used = 0;
    for (const row of table.rows) used = Math.max(used, endOfUse(row));
    if (!used) continue;
    for (const row of [...table.rows].reverse()) {
      if (endOfUse(row)) break;
      row.remove();
    }
    for (const row of table.rows) {
      let end = endOf(row.cells);
      for (const cell of [...row.cells].reverse()) {
        if (end <= used) break;
        end -= cell.colSpan;
        if (end >= used) cell.remove();
        else cell.colSpan = used - end;
      }
    }
    for (const column of [...table.querySelectorAll('col')].slice(used)) column.remove();
  }
}

/** How many columns of a row reach up to the last cell that shows something. */
function endOfUse({ cells }: HTMLTableRowElement): number {
  return endOf([...cells].slice(0, [...cells].findLastIndex(showsSomething) + 1));
}

function endOf(cells: Iterable<HTMLTableCellElement>): number {
  let end = 0;
  for (const { colSpan } of cells) end += colSpan;
  return end;
}

function showsSomething(cell: HTMLTableCellElement): boolean {
  const hasLook = cell.className !== '' || /background|border/.test(cell.getAttribute('style') ?? '');
  return hasLook || /\S/.test(cell.textContent) || cell.querySelector(':not(br)') !== null;
}
