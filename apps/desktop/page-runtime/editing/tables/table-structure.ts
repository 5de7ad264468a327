/**
 * Rows, columns and merged cells of one table. Each change keeps the widths of the columns and the places that formulas name
 * in step. The page alone changes; whoever calls records it.
 */

import { removeElementIds } from '#shared/page/dom/id-marks.ts';
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import type { LineEdit } from '#shared/sheets/formula/adjust-references.ts';
import { grids } from './grid-neighbour.ts';
import { positionOfCell } from './table-cells.ts';

/** Answers whether the table changed. Without its last row or column a table goes. */
export function tableOperation(cell: HTMLTableCellElement, command: string): boolean {
  const table = cell.closest('table');
  const place = positionOfCell(cell);
  if (!table || !place) return false;
  const { row, col } = place;
  switch (command) {
    case 'insertRowAbove':
      return insertRow(table, row, row);
    case 'insertRowBelow':
      return insertRow(table, row, row + 1);
    case 'insertColumnLeft':
      return insertColumn(table, col, col);
    case 'insertColumnRight':
      return insertColumn(table, col, col + 1);
    case 'deleteRow':
      if (table.rows.length <= 1) return removeTable(table);
      table.rows[row]!.remove();
      grids.reindexFormulas(table, { kind: 'deleteRow', index: row });
      return true;
    case 'deleteColumn':
      return deleteColumn(table, col);
    case 'deleteTable':
      return removeTable(table);
    default:
      return false;
  }
}

/** The smallest rectangle that holds the cells becomes its first cell, with all their words. Null when there is none. */
export function mergeCells(cells: readonly HTMLTableCellElement[]): HTMLTableCellElement | null {
  const table = cells[0]?.closest('table');
  if (!table || cells.length < 2) return null;
  const slots = slotsOf(table);
  const held = places(slots).filter(({ row, col }) => cells.includes(slots[row]![col]!));
  if (held.length < 2) return null;
  const rows = held.map(({ row }) => row);
  const cols = held.map(({ col }) => col);
  const [top, bottom, left, right] = [
    Math.min(...rows),
    Math.max(...rows),
    Math.min(...cols),
    Math.max(...cols),
  ];
  const kept = slots[top]?.[left];
  if (!kept) return null;
  const merged = new Set(
    places(slots)
      .filter(({ row, col }) => row >= top && row <= bottom && col >= left && col <= right)
      .map(({ row, col }) => slots[row]![col]!),
  );
  const words = [...merged].map((cell) => (cell.textContent ?? '').trim()).filter(Boolean);
  for (const cell of merged) if (cell !== kept) cell.remove();
  kept.colSpan = right - left + 1;
  kept.rowSpan = bottom - top + 1;
  kept.textContent = words.join(' ');
  if (!words.length) kept.append(document.createElement('br'));
  return kept;
}

/** Gives a merged cell's places cells of their own again; answers whether it was merged. */
export function splitCell(cell: HTMLTableCellElement): boolean {
  const table = cell.closest('table');
  const { colSpan, rowSpan } = cell;
  if (!table || (colSpan <= 1 && rowSpan <= 1)) return false;
  const slots = slotsOf(table);
  const anchor = places(slots).find(({ row, col }) => slots[row]![col] === cell);
  if (!anchor) return false;
  cell.removeAttribute('colspan');
  cell.removeAttribute('rowspan');
  for (let row = anchor.row; row < anchor.row + rowSpan; row++) {
    for (let col = anchor.col; col < anchor.col + colSpan; col++) {
      const line = table.rows[row];
      if (!line || (row === anchor.row && col === anchor.col)) continue;
      const behind = slotsOf(table)
        [row]?.slice(col)
        .find((each) => each?.parentElement === line);
      line.insertBefore(blankCellLike(cell), behind ?? null);
    }
  }
  return true;
}

/** One column element for each column; the runtime's own are not counted. */
export function oneColPerColumn(group: Element): HTMLTableColElement[] {
  for (const col of group.querySelectorAll<HTMLTableColElement>(AUTHORED_COL)) {
    const { span } = col;
    col.removeAttribute('span');
    for (let i = 1; i < span; i++) col.after(copyWithoutId(col));
  }
  return [...group.querySelectorAll<HTMLTableColElement>(AUTHORED_COL)];
}

export function syncColgroup(table: HTMLTableElement, change: LineEdit): void {
  const group = table.querySelector('colgroup');
  const cols = group ? oneColPerColumn(group) : [];
  if (!group || !cols.length) return;
  if (change.kind === 'deleteCol') {
    cols[change.index]?.remove();
  } else {
    const copy = copyWithoutId(cols[change.index] ?? cols.at(-1)!);
    group.insertBefore(copy, cols[change.index] ?? null);
  }
  shareWidths(oneColPerColumn(group));
}

const AUTHORED_COL = `col:not([${OVERLAY_ATTR}])`;
const COMPUTED = ['data-lx-grid-formula', 'data-lx-grid-value', 'data-lx-grid-error', 'colspan', 'rowspan'];

function insertRow(table: HTMLTableElement, model: number, index: number): boolean {
  const like = table.rows[model]!;
  const row = copyWithoutId(like);
  row.append(...[...like.cells].map(blankCellLike));
  const next = table.rows[index];
  if (next) next.before(row);
  else like.after(row);
  grids.reindexFormulas(table, { kind: 'insertRow', index });
  return true;
}

function insertColumn(table: HTMLTableElement, model: number, index: number): boolean {
  for (const row of table.rows) {
    const like = row.cells[model] ?? row.cells[row.cells.length - 1];
    if (like) row.insertBefore(blankCellLike(like), row.cells[index] ?? null);
  }
  syncColgroup(table, { kind: 'insertCol', index });
  grids.reindexFormulas(table, { kind: 'insertCol', index });
  return true;
}

function deleteColumn(table: HTMLTableElement, index: number): boolean {
  if ((table.rows[0]?.cells.length ?? 0) <= 1) return removeTable(table);
  for (const row of table.rows) row.cells[index]?.remove();
  syncColgroup(table, { kind: 'deleteCol', index });
  grids.reindexFormulas(table, { kind: 'deleteCol', index });
  return true;
}

function removeTable(table: HTMLTableElement): boolean {
  table.remove();
  return true;
}

/** An empty cell of the same kind and look. */
function blankCellLike(model: HTMLTableCellElement): HTMLTableCellElement {
  const cell = copyWithoutId(model);
  for (const name of COMPUTED) cell.removeAttribute(name);
  cell.append(document.createElement('br'));
  return cell;
}

function copyWithoutId<E extends Element>(el: E): E {
  const copy = el.cloneNode(false) as E;
  copy.removeAttribute('id');
  removeElementIds(copy);
  return copy;
}

/** Widths in percent go on filling the table; others stay as they are. */
function shareWidths(cols: readonly HTMLTableColElement[]): void {
  const widths = cols.map((col) => {
    const written = col.style.width || col.getAttribute('width') || '';
    return /^\s*\d+(?:\.\d+)?%\s*$/.test(written) ? Number.parseFloat(written) : 0;
  });
  const total = widths.reduce((sum, width) => sum + width, 0);
  if (widths.some((width) => width <= 0)) return;
  for (const [i, col] of cols.entries()) {
    col.style.width = `${((widths[i]! / total) * 100).toFixed(2)}%`;
    col.removeAttribute('width');
  }
}

type Slots = (HTMLTableCellElement | undefined)[][];

/** The cell at each place of the table; a merged cell is at all the places that it covers. */
function slotsOf(table: HTMLTableElement): Slots {
  const slots: Slots = [...table.rows].map(() => []);
  for (const [r, row] of [...table.rows].entries()) {
    let c = 0;
    for (const cell of row.cells) {
      while (slots[r]![c]) c++;
      for (let down = 0; down < cell.rowSpan; down++) {
        for (let across = 0; across < cell.colSpan; across++) {
          const line = slots[r + down];
          if (line) line[c + across] = cell;
        }
      }
    }
  }
  return slots;
}

function places(slots: Slots): { row: number; col: number }[] {
  return slots.flatMap((line, row) => line.flatMap((cell, col) => (cell ? [{ row, col }] : [])));
}
