/**
 * Rows, columns and merged cells of one table. Each change keeps the widths of the columns and the places that formulas name
 * in step. The page alone changes; whoever calls records it.
 */

import { PAIR_ATTR, PAIR_LANGUAGE_ATTR } from '#shared/documents/linked/markup.ts';
import { removeElementIds } from '#shared/page/dom/id-marks.ts';
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import type { LineEdit } from '#shared/sheets/formula/adjust-references.ts';
import { SHEET_HEAD_ATTR } from '#shared/sheets/grid-attrs.ts';
import { SHEET_PAD_ATTR, SHEET_PADCOL_ATTR } from '#shared/sheets/pad-marks.ts';
import { isEmptyLine } from '../caret/landing-caret.ts';
import { INNER_BLOCKS } from '../session/text-hosts.ts';
import { grids } from './grid-neighbour.ts';
import { cellBehind, slotsOf } from './table-slots.ts';

/** Answers whether the table changed. Without its last row or column a table goes. */
export function tableOperation(cell: HTMLTableCellElement, command: string): boolean {
  const table = cell.closest('table');
  const place = table && slotsOf(table).anchor.get(cell);
  if (!table || !place) return false;
  const { row, col } = place;
  switch (command) {
    case 'insertRowAbove':
      return insertRow(table, row, row);
    case 'insertRowBelow':
      return insertRow(table, modelBelow(table, row + cell.rowSpan), row + cell.rowSpan);
    case 'insertColumnLeft':
      return insertColumn(table, col, col);
    case 'insertColumnRight':
      return insertColumn(table, col + cell.colSpan - 1, col + cell.colSpan);
    case 'deleteRow':
      return deleteRow(table, row);
    case 'deleteColumn':
      return deleteColumn(table, col);
    case 'deleteTable':
      return removeTable(table);
    default:
      return false;
  }
}

/**
 * The smallest rectangle that holds the cells becomes its first cell, with all that they hold. Null when there is none, or
 * when a filter hides a part of it.
 */
export function mergeCells(cells: readonly HTMLTableCellElement[]): HTMLTableCellElement | null {
  const table = cells[0]?.closest('table');
  if (!table || cells.length < 2) return null;
  const { at, anchor } = slotsOf(table);
  const merged = new Set(cells.filter((cell) => anchor.has(cell)));
  if (merged.size < 2) return null;
  let [top, left, bottom, right] = [Number.POSITIVE_INFINITY, Number.POSITIVE_INFINITY, 0, 0];
  // A cell that reaches out of the rectangle makes it larger.
  for (let count = 0; count !== merged.size; ) {
    count = merged.size;
    for (const cell of merged) {
      const { row, col } = anchor.get(cell)!;
      [top, left] = [Math.min(top, row), Math.min(left, col)];
      [bottom, right] = [Math.max(bottom, row + cell.rowSpan - 1), Math.max(right, col + cell.colSpan - 1)];
    }
    for (const slots of at.slice(top, bottom + 1)) {
      for (const cell of slots.slice(left, right + 1)) if (cell) merged.add(cell);
    }
  }
  const kept = at[top]?.[left];
  const inOrder = [...anchor.keys()].filter((cell) => merged.has(cell));
  if (!kept || inOrder.some((cell) => cell.parentElement!.hasAttribute('hidden'))) return null;
  const holding = inOrder.filter((cell) => cell.hasAttribute('data-lx-grid-formula') || !isEmptyLine(cell));
  const only = holding.length === 1 ? holding[0]! : null;
  // The only formula goes on; one among words is its result, as it would write over them.
  const formula = only?.getAttribute('data-lx-grid-formula') ?? null;
  const number = only?.getAttribute('data-lx-grid-value') ?? null;
  joinContents(kept, inOrder);
  if (formula !== null) kept.setAttribute('data-lx-grid-formula', formula);
  else for (const name of ['data-lx-grid-formula', 'data-lx-grid-error']) kept.removeAttribute(name);
  for (const cell of merged) if (cell !== kept) cell.remove();
  kept.colSpan = right - left + 1;
  kept.rowSpan = bottom - top + 1;
  // What stood alone keeps the number behind it. Behind other words than before, it would take their place.
  if (number !== null) kept.setAttribute('data-lx-grid-value', number);
  else if (formula === null) kept.removeAttribute('data-lx-grid-value');
  return kept;
}

/** Plain words are joined to one line; a cell of a document that holds more gives all of it. */
function joinContents(kept: HTMLElement, cells: readonly HTMLElement[]): void {
  const filled = cells.filter((cell) => !isEmptyLine(cell));
  const content: (Node | string)[] = [];
  if (kept.closest('[data-lx-sheet-tab]') || filled.every((cell) => !cell.childElementCount)) {
    content.push(filled.map((cell) => (cell.textContent ?? '').trim()).join(' '));
  } else {
    for (const cell of filled) {
      if (cell.lastChild?.nodeName === 'BR') cell.lastChild.remove();
      const [last, next] = [content.at(-1), cell.firstChild];
      if (last instanceof Node && next && ![last, next].some(isBlock)) content.push(' ');
      content.push(...cell.childNodes);
    }
  }
  kept.replaceChildren(...content);
  if (!filled.length && !kept.closest('[data-lx-sheet-tab]')) kept.append(document.createElement('br'));
}

function isBlock(node: Node): boolean {
  return node instanceof Element && node.matches(INNER_BLOCKS);
}

/** Gives a merged cell's places cells of their own again; answers whether it was merged. */
export function splitCell(cell: HTMLTableCellElement): boolean {
  const table = cell.closest('table');
  const { colSpan, rowSpan } = cell;
  if (!table || (colSpan <= 1 && rowSpan <= 1)) return false;
  const anchor = slotsOf(table).anchor.get(cell);
  if (!anchor) return false;
  cell.removeAttribute('colspan');
  cell.removeAttribute('rowspan');
  for (let row = anchor.row; row < anchor.row + rowSpan; row++) {
    for (let col = anchor.col; col < anchor.col + colSpan; col++) {
      const slots = slotsOf(table);
      const line = slots.rows[row];
      if (!line || (row === anchor.row && col === anchor.col)) continue;
      line.insertBefore(blankCellLike(cell), cellBehind(slots, row, col));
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
/** What only the one cell is: its result, how far it reaches, of which text it is the translation. */
const OF_ONE_CELL = [
  'data-lx-grid-formula',
  'data-lx-grid-value',
  'data-lx-grid-error',
  'colspan',
  'rowspan',
  PAIR_ATTR,
  PAIR_LANGUAGE_ATTR,
];

/** The row that a new one is like: the one above it, but below the head of a table the next one, as the head is no row of it. */
function modelBelow(table: HTMLTableElement, index: number): number {
  const { rows } = slotsOf(table);
  const [above, next] = [rows[index - 1], rows[index]];
  const isBelowHead = above?.closest('thead') && next && !next.closest('thead') && isAuthored(next);
  return isBelowHead ? index : index - 1;
}

/** A merged cell that reaches over the line grows, and keeps what it holds. */
function insertRow(table: HTMLTableElement, model: number, index: number): boolean {
  const { rows, at } = slotsOf(table);
  const like = rows[model]!;
  const row = copyWithoutId(like);
  // A filter may hide the row below the head.
  row.removeAttribute('hidden');
  const grown = new Set<HTMLTableCellElement>();
  for (const [col, cell] of at[model]!.entries()) {
    const above = at[index - 1]?.[col];
    if (above && above === at[index]?.[col]) grown.add(above);
    else if (cell) row.append(blankCellLike(cell));
  }
  for (const cell of grown) cell.rowSpan++;
  const next = rows[index];
  if (next) next.before(row);
  else like.after(row);
  grids.reindexFormulas(table, { kind: 'insertRow', index });
  return true;
}

function insertColumn(table: HTMLTableElement, model: number, index: number): boolean {
  const slots = slotsOf(table);
  const grown = new Set<HTMLTableCellElement>();
  for (const [r, row] of slots.rows.entries()) {
    const line = slots.at[r]!;
    const before = line[index - 1];
    if (before && before === line[index]) {
      grown.add(before);
      continue;
    }
    const like = line[model] ?? line.findLast((cell) => cell !== null);
    if (like) row.insertBefore(blankCellLike(like), cellBehind(slots, r, index));
  }
  for (const cell of grown) cell.colSpan++;
  syncColgroup(table, { kind: 'insertCol', index });
  grids.reindexFormulas(table, { kind: 'insertCol', index });
  return true;
}

export function deleteRow(table: HTMLTableElement, index: number): boolean {
  const slots = slotsOf(table);
  if (!isSheet(table) && slots.rows.filter(isAuthored).length <= 1) return removeTable(table);
  const next = slots.rows[index + 1];
  for (const cell of new Set(slots.at[index])) {
    if (!cell || cell.rowSpan <= 1) continue;
    const { row, col } = slots.anchor.get(cell)!;
    cell.rowSpan--;
    // What begins in the row goes on in the next one.
    if (row === index && next) next.insertBefore(cell, cellBehind(slots, index + 1, col + cell.colSpan));
  }
  slots.rows[index]!.remove();
  grids.reindexFormulas(table, { kind: 'deleteRow', index });
  return true;
}

export function deleteColumn(table: HTMLTableElement, index: number): boolean {
  const { rows, at } = slotsOf(table);
  const widest = Math.max(...rows.filter(isAuthored).map((row) => [...row.cells].filter(isAuthored).length));
  const isLast = widest <= 1 && at.every((line) => !line[index] || line[index].colSpan <= 1);
  if (isLast && !isSheet(table)) return removeTable(table);
  for (const cell of new Set(at.map((line) => line[index]))) {
    if (!cell) continue;
    if (cell.colSpan > 1) cell.colSpan--;
    else cell.remove();
  }
  syncColgroup(table, { kind: 'deleteCol', index });
  grids.reindexFormulas(table, { kind: 'deleteCol', index });
  return true;
}

/** Not one of the spare rows and cells around a sheet, nor of its heads. */
function isAuthored(el: Element): boolean {
  return ![SHEET_HEAD_ATTR, SHEET_PAD_ATTR, SHEET_PADCOL_ATTR].some((name) => el.hasAttribute(name));
}

/** It goes on past its data, and without its table nobody could write in it. */
function isSheet(table: HTMLTableElement): boolean {
  return table.matches('[data-lx-sheet-tab] > table');
}

function removeTable(table: HTMLTableElement): boolean {
  if (isSheet(table)) return false;
  table.remove();
  return true;
}

/** An empty cell of the same kind and look. */
export function blankCellLike(model: HTMLTableCellElement): HTMLTableCellElement {
  const cell = copyWithoutId(model);
  for (const name of OF_ONE_CELL) cell.removeAttribute(name);
  // An empty cell of a sheet holds nothing: a number that is typed while a colleague sorts would stand below the break.
  if (!model.closest('[data-lx-sheet-tab]')) cell.append(document.createElement('br'));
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
