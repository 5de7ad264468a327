/**
 * The columns of long tables, as they stood when their rows were measured. As long as they stay where they are, a change in one
 * cell leaves all other rows as high as they were.
 */
import { isOverlayElement } from '../../core/frame/runtime-chrome.ts';

/** Of shorter ones, all rows are measured again. */
const LONG = 200;

/** The rows are known with the columns as they stand now. */
export function noteColumns(tables: Iterable<HTMLTableElement>): void {
  for (const table of tables) {
    const widths = table.rows.length > LONG ? widthsOf(table) : null;
    if (widths === null) known.delete(table);
    else known.set(table, widths);
  }
}

/** Whether they are known to stand where they did. */
export function haveSameColumns(table: HTMLTableElement): boolean {
  const widths = known.get(table);
  return widths !== undefined && widths === widthsOf(table);
}

const known = new WeakMap<HTMLTableElement, string>();

/** One of the first rows tells, unless cells are merged in it. */
function widthsOf({ rows }: HTMLTableElement): string | null {
  for (let at = 0; at < FIRST; at++) {
    const row = rows[at];
    if (!row) return null;
    const cells = [...row.cells];
    if (isOverlayElement(row) || cells.some(({ colSpan, rowSpan }) => colSpan > 1 || rowSpan > 1)) continue;
    return cells.map((cell) => cell.getBoundingClientRect().width.toFixed(2)).join();
  }
  return null;
}

const FIRST = 8;
