/**
 * How the rows of a table stand at a moment. Others may sort them before they know of a formula that is being written: it goes along
 * with its row, and so does what it names.
 */
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import { carriedWithRows } from '#shared/sheets/formula/carried-formula.ts';
import { GRID_VIEW_ATTRS } from '#shared/sheets/grid-attrs.ts';
import { gridRows } from './table-views.ts';

export interface RowOrder {
  /** Of the rows that are saved. */
  ids: readonly string[];
  sort: string | null;
}

/** `rows` are those that the table had then. */
export function rowOrderOf(
  table: HTMLTableElement,
  rows = gridRows(table),
  sort = table.getAttribute(GRID_VIEW_ATTRS.sort),
): RowOrder {
  const all = rows.map(([cell]) => cell && rowIdOf(cell));
  const end = all.findIndex((id) => !id);
  const ids = (end < 0 ? all : all.slice(0, end)) as string[];
  // Each formula in the history has such a list, and a sheet can have thousands of rows.
  if (!isSame(ids, last)) last = ids;
  return { ids: last, sort };
}

/** Answers how a formula reads now that was written in the row with that id when they stood like this. Null when they still do. */
export function carriedSince(
  table: HTMLTableElement,
  then: RowOrder,
): ((formula: string, row: string) => string) | null {
  const now = rowOrderOf(table);
  return isSame(then.ids, now.ids) ? null : carriedWithRows(then.ids, now.ids, now.sort !== then.sort);
}

/** Of the row that a cell stands in. */
export function rowIdOf(cell: Element): string | null {
  return cell.parentElement && elementIdOf(cell.parentElement);
}

let last: readonly string[] = [];

function isSame(one: readonly string[], other: readonly string[]): boolean {
  return one === other || (one.length === other.length && one.every((id, at) => id === other[at]));
}
