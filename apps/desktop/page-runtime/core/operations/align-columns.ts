/**
 * Cells of a long sheet have no ids, and are settled by their places. Where others have put in or taken out columns, these have to
 * make room first: or whoever is in a cell would write in the column beside it.
 */
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { columnChange, ROWS_COMPARED, type RowPair } from '#shared/sheets/column-change.ts';
import { SHEET_HEAD_ATTR } from '#shared/sheets/grid-attrs.ts';
import { SHEET_PAD_ATTR, SHEET_PADCOL_ATTR } from '#shared/sheets/pad-marks.ts';

/** Afterwards, the table has as many columns as the next one, and each cell stands where its column does there. */
export function alignColumns(table: HTMLTableElement, next: HTMLTableElement): void {
  const rows = [...table.rows].filter((row) => !isDrawn(row));
  const first = rows[0] && cellsOf(rows[0])[0];
  if (!first || !next.rows[0] || elementIdOf(first)) return;
  const change = columnChange(pairsOf(rows, next));
  if (!change) return;
  const { at, more } = change;
  for (const row of rows) {
    const cells = cellsOf(row);
    if (more < 0) for (const cell of cells.slice(at, at - more)) cell.remove();
    const behind = cells[at] ?? cells.at(-1)?.nextElementSibling ?? null;
    for (let made = 0; made < more; made++) row.insertBefore(row.ownerDocument.createElement('td'), behind);
  }
}

/** What some of the rows say now, and then. */
function pairsOf(rows: readonly HTMLTableRowElement[], next: HTMLTableElement): RowPair[] {
  const nextRows = new Map(Array.from(next.rows, (row) => [elementIdOf(row), row]));
  const known = rows.filter((row) => elementIdOf(row) && nextRows.has(elementIdOf(row)));
  return known.slice(0, ROWS_COMPARED).map((row) => {
    const [old, now] = [row, nextRows.get(elementIdOf(row))!].map((one) =>
      cellsOf(one).map((cell) => cell.textContent),
    );
    return [old!, now!];
  });
}

function cellsOf(row: HTMLTableRowElement): HTMLTableCellElement[] {
  return [...row.cells].filter((cell) => !isDrawn(cell));
}

function isDrawn(el: Element): boolean {
  return DRAWN.some((name) => el.hasAttribute(name));
}

const DRAWN = [OVERLAY_ATTR, SHEET_HEAD_ATTR, SHEET_PAD_ATTR, SHEET_PADCOL_ATTR];
