// A new cell of a sheet is named by its column, alike in all windows.
import { cellIdInColumn, columnName } from '#shared/page/cells-of-columns.ts';
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { GRID_ATTRS, SHEET_HEAD_ATTR } from '#shared/sheets/grid-attrs.ts';

/** Null for a cell of the first row, which names the columns, and where the row has such a cell already. */
export function cellIdByColumn(cell: Element): string | null {
  const row = cell.parentElement;
  const table = row?.closest('table');
  const rowId = row && elementIdOf(row);
  if (!rowId || !table?.hasAttribute(GRID_ATTRS.grid)) return null;
  const first = firstRow(table);
  if (!first || first === row) return null;
  const [heads, cells] = [first, row].map((one) => [...one.children].filter((child) => !isDrawn(child)));
  // Beside merged cells, its place in the row isn't its column.
  if (heads!.length !== cells!.length) return null;
  const head = heads![cells!.indexOf(cell)];
  const headId = head && elementIdOf(head);
  const id = headId ? cellIdInColumn(rowId, columnName(headId)) : null;
  return cells!.some((other) => elementIdOf(other) === id) ? null : id;
}

function firstRow({ rows }: HTMLTableElement): Element | null {
  for (const row of rows) if (!isDrawn(row)) return row;
  return null;
}

function isDrawn(el: Element): boolean {
  return el.hasAttribute(OVERLAY_ATTR) || el.hasAttribute(SHEET_HEAD_ATTR);
}
