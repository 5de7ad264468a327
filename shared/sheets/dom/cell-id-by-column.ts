// A new cell of a table is named by its column, alike in all windows.
import { cellIdInColumn, columnName } from '#shared/page/cells-of-columns.ts';
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { SHEET_HEAD_ATTR } from '#shared/sheets/grid-attrs.ts';

/**
 * The ids of a row's new cells. The first row has none, since it names the columns, nor has a cell beside another one that is named so
 * already.
 */
export function cellIdsByColumn(row: Element): ReadonlyMap<Element, string> {
  const ids = new Map<Element, string>();
  const table = row.closest('table');
  const rowId = elementIdOf(row);
  const first = rowId && table && firstRow(table);
  if (!first || first === row) return ids;
  const [heads, cells] = [first, row].map((one) => [...one.children].filter((child) => !isDrawn(child))) as [
    Element[],
    Element[],
  ];
  // Beside merged cells, its place in the row isn't its column.
  if (heads.length !== cells.length) return ids;
  const known = new Set(cells.map(elementIdOf));
  for (const [at, cell] of cells.entries()) {
    const headId = elementIdOf(cell) ? null : elementIdOf(heads[at]!);
    const id = headId && cellIdInColumn(rowId, columnName(headId));
    if (!id || known.has(id)) continue;
    known.add(id);
    ids.set(cell, id);
  }
  return ids;
}

function firstRow({ rows }: HTMLTableElement): Element | null {
  for (const row of rows) if (!isDrawn(row)) return row;
  return null;
}

function isDrawn(el: Element): boolean {
  return el.hasAttribute(OVERLAY_ATTR) || el.hasAttribute(SHEET_HEAD_ATTR);
}
