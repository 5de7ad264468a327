/**
 * Others delete the row or column in which the person is. Whoever has begun a word there goes on writing: it comes back. Whoever has
 * only chosen a cell goes on in the one that has taken its place.
 */
import { elementIdOf, elementsHolding } from '#shared/page/dom/id-marks.ts';
import { adjustFormulaRefs, type StructuralEdit } from '#shared/sheets/formula/adjust-references.ts';
import { GRID_ATTRS } from '#shared/sheets/grid-attrs.ts';
import { SHEET_PAD_ATTR, SHEET_PADCOL_ATTR } from '#shared/sheets/pad-marks.ts';
import { __EDITOR_READONLY } from '../../core/frame/frame-state.ts';
import { tableOperation } from '../../editing/tables/table-structure.ts';
import { textHolder } from '../cells/dom-io.ts';
import { carriedSince, columnEditsSince, type GridOrder, gridOrderOf, rowIdOf } from '../cells/grid-order.ts';
import { recalcGridTable } from '../cells/recalculate.ts';
import {
  addressMapOf,
  anchorOf,
  gridRows,
  invalidateGridRows,
  isSheetHead,
  shownCellFrom,
} from '../cells/table-views.ts';
import { reindexFormulas } from '../commands/reindex.ts';
import {
  abandonSheetTxn,
  changeGrid,
  noteGrowth,
  noteSheetCells,
  openSheetTxns,
} from '../edits/transaction.ts';
import { arriveAtGridCell } from '../selection/moves.ts';
import { isPadCell } from '../view/pads.ts';
import { typedInBar } from './formula-bar.ts';
import { caretToEnd, sheetEntry } from './sheet-entry.ts';

/** Before a newer version of the page comes. Answers what is to be done afterwards. */
export function holdPlaceOfEntry(): () => void {
  const bar = typedInBar();
  const cell = bar?.cell ?? sheetEntry.cell;
  const isWriting = bar !== null || sheetEntry.mode !== 'nav';
  const row = cell?.parentElement;
  const table = cell?.closest<HTMLTableElement>('[data-lx-sheet-tab] > table');
  const tableId = table && elementIdOf(table);
  const place = cell && anchorOf(cell);
  if (!row || !tableId || !place || __EDITOR_READONLY) return () => {};
  const rows = gridRows(table);
  const width = widthOf(row);
  const column = isWriting ? columnOf(table, cell, place.col) : null;
  return () => {
    const now = elementsHolding(document, tableId)[0];
    const isSame = (typedInBar()?.cell ?? sheetEntry.cell) === cell;
    if (cell.isConnected || !isSame || !(now instanceof HTMLTableElement)) return;
    const rowId = elementIdOf(row);
    const isRowGone = rowId !== null && !elementsHolding(now, rowId).length && row.contains(cell);
    if (isWriting && (isRowGone || (column && widthOf(row) < width && isGone(column)))) {
      for (const [from, { noted }] of openSheetTxns) if (noted.has(cell)) abandonSheetTxn(from);
      const before = gridOrderOf(table, rows);
      if (isRowGone) changeGrid(now, 'Grid', null, () => putRowBack(now, row, before, cell));
      else putColumnBack(now, column!, before);
      if (bar) return;
      if (isPadCell(cell)) noteGrowth(now, cell);
      else noteSheetCells(now, [cell]);
      arriveAtGridCell(cell);
      return;
    }
    const next = shownCellFrom(now, place.row, place.col);
    const isMerged = next && next.colSpan + next.rowSpan > 2;
    if (!next || bar || (isWriting && !isMerged)) return;
    const typed = isWriting ? cell.textContent : '';
    arriveAtGridCell(next);
    if (typed) writeOnIn(next, typed);
  };
}

/** The person's cell has been merged into this one, as its words were. */
function writeOnIn(cell: HTMLTableCellElement, typed: string): void {
  sheetEntry.editAt(cell);
  textHolder(cell).append(cell.textContent?.trim() ? ` ${typed}` : typed);
  caretToEnd(cell);
}

/** `before` is how the rows and columns stood. What the person is writing in `own` stays, also where its column is gone. */
export function putRowBack(
  table: HTMLTableElement,
  row: Element,
  before: GridOrder,
  own: HTMLTableCellElement | null = null,
): void {
  const above = before.rows.slice(0, before.rows.indexOf(elementIdOf(row)!));
  const rows = gridRows(table).map(([cell]) => cell?.parentElement);
  const index = 1 + rows.findLastIndex((each) => each && above.includes(elementIdOf(each) ?? ''));
  putUnderColumns(row, own, columnEditsSince(table, before.columns));
  reindexFormulas(table, { kind: 'insertRow', index }, false);
  if (index) rows[index - 1]!.after(row);
  else rows[0]?.before(row);
  invalidateGridRows(table);
  carryFormulas(table, row.querySelectorAll('td, th'), before);
  recalcGridTable(table);
}

/** The row didn't hear of columns that have come or gone with it. What the person writes in one that is gone stands behind the others. */
function putUnderColumns(
  row: Element,
  own: HTMLTableCellElement | null,
  edits: readonly StructuralEdit[],
): void {
  for (const edit of edits) {
    const cells = [...row.children].filter((cell) => !isSheetHead(cell));
    const end = cells.find((cell) => cell.hasAttribute(SHEET_PADCOL_ATTR)) ?? null;
    if (edit.kind === 'insertCol') row.insertBefore(document.createElement('td'), cells[edit.index] ?? end);
    else if (edit.kind === 'deleteCol' && own && cells[edit.index] === own) row.insertBefore(own, end);
    else if (edit.kind === 'deleteCol') cells[edit.index]?.remove();
  }
}

interface Column {
  index: number;
  /** By their rows. */
  cells: ReadonlyMap<Element, HTMLTableCellElement>;
  /** Of the whole table: those that name the column will have lost it. */
  formulas: readonly (readonly [Element, string])[];
}

function columnOf(table: HTMLTableElement, own: Element, index: number): Column {
  const { at } = addressMapOf(table);
  // A title over several columns outlives this one, and beside one that stands alone in its row there are only spare cells.
  const isOther = (cell: HTMLTableCellElement) =>
    cell.hasAttribute(SHEET_PADCOL_ATTR) || (cell !== own && cell.colSpan > 1);
  const cells = at.flatMap((line) => {
    const [cell, row] = [line[index], line[index]?.parentElement];
    // Of the spare rows, only that counts in which the person is writing.
    if (!cell || !row || (row.hasAttribute(SHEET_PAD_ATTR) && cell !== own) || isOther(cell)) return [];
    return [[row, cell] as const];
  });
  const formulas = [...table.querySelectorAll(`[${GRID_ATTRS.formula}]`)];
  return {
    index,
    cells: new Map(cells),
    formulas: formulas.map((cell) => [cell, cell.getAttribute(GRID_ATTRS.formula)!]),
  };
}

function isGone({ cells }: Column): boolean {
  return cells.size > 0 && [...cells.values()].every((cell) => !cell.isConnected);
}

/** A cell that is merged into another one leaves its place to that. */
function widthOf(row: Element): number {
  return [...(row as HTMLTableRowElement).cells].reduce((sum, { colSpan }) => sum + colSpan, 0);
}

function putColumnBack(table: HTMLTableElement, { index, cells, formulas }: Column, before: GridOrder): void {
  const { at } = addressMapOf(table);
  // Beside a cell that reaches further, the column would come behind its end.
  const plain = index ? at.find((slots) => slots[index - 1] && slots[index - 1] !== slots[index]) : at[0];
  const beside = plain?.[Math.max(0, index - 1)];
  if (!beside) return;
  changeGrid(table, 'Grid', null, () => {
    tableOperation(beside, index ? 'insertColumnRight' : 'insertColumnLeft');
    invalidateGridRows(table);
    for (const line of addressMapOf(table).at) {
      const back = line[index] && cells.get(line[index].parentElement!);
      if (back) line[index]!.replaceWith(back);
      // Beside a title that stands alone, the new one is spare like those behind it.
      else if (line[index + 1]?.hasAttribute(SHEET_PADCOL_ATTR))
        line[index]?.setAttribute(SHEET_PADCOL_ATTR, '');
    }
    invalidateGridRows(table);
    const carry = carriedSince(table, before);
    for (const [cell, formula] of formulas) {
      const without = adjustFormulaRefs(formula, { kind: 'deleteCol', index });
      const left = adjustFormulaRefs(without, { kind: 'insertCol', index });
      const rowId = rowIdOf(cell);
      const [lost, whole] = [left, formula].map((each) => (carry && rowId ? carry(each, rowId) : each));
      // What reads otherwise, somebody has written since.
      if (left !== formula && cell.getAttribute(GRID_ATTRS.formula) === lost)
        cell.setAttribute(GRID_ATTRS.formula, whole!);
    }
    carryFormulas(table, cells.values(), before);
    recalcGridTable(table);
  });
}

/** They were written when the rows and columns stood as `before`. */
function carryFormulas(table: HTMLTableElement, cells: Iterable<Element>, before: GridOrder): void {
  const carry = carriedSince(table, before);
  if (!carry) return;
  for (const cell of cells) {
    const formula = cell.getAttribute(GRID_ATTRS.formula);
    const rowId = cell.parentElement && elementIdOf(cell.parentElement);
    if (formula !== null && rowId) cell.setAttribute(GRID_ATTRS.formula, carry(formula, rowId));
  }
}
