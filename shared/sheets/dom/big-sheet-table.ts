// In sheets above a certain size the cells carry no element ids, or the page would be twice as long. Their rows do: somebody
// may sort the sheet while others write in it, and a cell is told of by its row and its place there. The frame and the shell
// ask the same questions here, or they would disagree about every cell.
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { IDENTIFIED_SELECTOR } from '#shared/page/element-id.ts';
import { SHEET_PAD_ATTR, SHEET_PADCOL_ATTR } from '#shared/sheets/pad-marks.ts';

/** The most authored cells that a sheet may have when it is first opened, and still give each an id. */
export const MOST_IDENTIFIED_CELLS = 2000;

export const SHEET_TABLE_SELECTOR = '[data-lx-sheet-tab] table';

/** Whether it has an id though its table is a big sheet. */
export function isNamedInBigSheet({ localName }: Element): boolean {
  return localName === 'tr' || localName === 'tbody' || localName === 'thead' || localName === 'tfoot';
}

/**
 * Once its rows have ids, what their cells have settles it, and not their number: others may be writing in it while rows or columns come or go,
 * and would no longer know its cells by what they were called. Only at ten times that size do they lose their ids.
 */
export function isBigSheetTable(el: Element): boolean {
  if (el.localName !== 'table' || !el.matches(SHEET_TABLE_SELECTOR)) return false;
  let [cells, newCells] = [0, 0];
  /** Of the first rows. */
  let [known, named] = [0, 0];
  for (const row of (el as HTMLTableElement).rows) {
    if (row.hasAttribute(SHEET_PAD_ATTR) || row.hasAttribute(OVERLAY_ATTR)) continue;
    const count = cellsIn(row);
    cells += count;
    if (elementIdOf(row) === null) newCells += count;
    else if (known < ROWS_ASKED) {
      known++;
      if (hasNamedCells(row)) named++;
      if (known === ROWS_ASKED && named * 2 < known) return true;
    }
    if (newCells > MOST_IDENTIFIED_CELLS || cells > 10 * MOST_IDENTIFIED_CELLS) return true;
  }
  return named * 2 < known;
}

const ROWS_ASKED = 50;

/** Without those that are only drawn. */
function cellsIn(row: HTMLTableRowElement): number {
  let count = 0;
  for (const cell of row.cells)
    if (!cell.hasAttribute(SHEET_PADCOL_ATTR) && !cell.hasAttribute(OVERLAY_ATTR)) count++;
  return count;
}

/**
 * The rows of another table whose cells go on without ids: thousands were pasted below a few. Of a few others, such as one that was deleted
 * and has come back, the cells get some.
 */
export function rowsWithoutNames(el: Element): ReadonlySet<Element> {
  if (el.localName !== 'table' || !el.matches(SHEET_TABLE_SELECTOR)) return NONE;
  const rows = [...(el as HTMLTableElement).rows].filter(
    (row) => elementIdOf(row) !== null && !row.hasAttribute(OVERLAY_ATTR) && !hasNamedCells(row),
  );
  const cells = rows.reduce((sum, row) => sum + cellsIn(row), 0);
  return cells > MOST_IDENTIFIED_CELLS ? new Set(rows) : NONE;
}

const NONE: ReadonlySet<Element> = new Set();

/** A column may have come whose cells have none yet. */
function hasNamedCells(row: Element): boolean {
  return row.querySelector(NAMED_CELL) !== null;
}

const NAMED_CELL = `:is(td, th):is(${IDENTIFIED_SELECTOR})`;
