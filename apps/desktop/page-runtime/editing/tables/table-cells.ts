/** Which cells of a table a command is about. */
import { SHEET_HEAD_ATTR } from '#shared/sheets/grid-attrs.ts';
import { SHEET_PAD_ATTR } from '#shared/sheets/pad-marks.ts';
import { elementOf, isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { selectedElement } from '../../core/selection/selected-element.ts';
import { elementAt } from '../blocks/chosen-blocks.ts';
import { editingElement, savedCaretRange, savedRange } from '../session/editing-state.ts';
import { grids } from './grid-neighbour.ts';
import { ownRows, slotsOf } from './table-slots.ts';

/** "row" and "column" are those of the cell; anything else means the selected block of cells. */
export type CellScope = string | undefined;

/** The table cell around a node. */
export function gridCellOf(node: Node | null): HTMLTableCellElement | null {
  const cell = elementOf(node)?.closest<HTMLTableCellElement>('td, th');
  return cell?.closest('table') && !isOverlayElement(cell) ? cell : null;
}

/**
 * Where a command for a table begins: the cell that it names, else the one that the person is in. While a table is selected and nobody is
 * writing, a place that was left in another one doesn't count.
 */
export function commandCell(target: string | undefined): HTMLTableCellElement | null {
  const caret = getSelection()?.anchorNode ?? null;
  const first = selectedElement?.querySelector<HTMLTableCellElement>('td, th') ?? gridCellOf(selectedElement);
  const held = first && !editingElement ? (selectedElement!.closest('table') ?? selectedElement) : null;
  const isMeant = (cell: HTMLTableCellElement | null) => cell !== null && (!held || held.contains(cell));
  const left = editingElement && caret ? null : (savedCaretRange?.startContainer ?? null);
  return (
    (target ? gridCellOf(elementAt(target)) : null) ??
    [grids.activeGridCell(), gridCellOf(caret), gridCellOf(left)].find(isMeant) ??
    first ??
    grids.sheetIdleCell()
  );
}

/** The cells that a command over a block acts on. */
export function selectedGridCells(cell: HTMLTableCellElement): HTMLTableCellElement[] {
  const chosen = grids.gridSelectionCells();
  if (chosen.length >= 2 && chosen.includes(cell)) return chosen;
  const selection = getSelection();
  const range = selection?.rangeCount && !selection.isCollapsed ? selection.getRangeAt(0) : savedRange;
  const table = cell.closest('table');
  if (!table || !range) return [cell];
  const touched = cellsOf(table).filter((each) => !each.parentElement!.hidden && enters(range, each));
  return touched.length >= 2 ? touched : [cell];
}

export function cellsInScope(cell: HTMLTableCellElement, scope: CellScope): HTMLTableCellElement[] {
  const row = cell.closest('tr');
  if (scope === 'row') return row ? [...row.cells].filter((each) => !isHead(each)) : [cell];
  if (scope !== 'column') return selectedGridCells(cell);
  const table = cell.closest('table');
  if (!table) return [cell];
  const { rows, at, anchor } = slotsOf(table);
  const column = anchor.get(cell)?.col ?? -1;
  const lines = at.filter((_, r) => !rows[r]!.hasAttribute(SHEET_PAD_ATTR));
  const cells = new Set(lines.flatMap((line) => line[column] ?? []));
  return cells.size ? [...cells] : [cell];
}

/** How many rows and columns the cells lie in. */
export function blockSpan(cells: readonly HTMLTableCellElement[]): { spanRows: number; spanCols: number } {
  const places = cells.map(positionOfCell).filter((place) => place !== null);
  return {
    spanRows: new Set(places.map(({ row }) => row)).size || 1,
    spanCols: new Set(places.map(({ col }) => col)).size || 1,
  };
}

export interface CellPosition {
  row: number;
  col: number;
}

/** Counted in the rows of the table and the cells of the row. */
export function positionOfCell(cell: HTMLTableCellElement): CellPosition | null {
  const row = cell.closest('tr');
  const table = cell.closest('table');
  return row && table ? { row: ownRows(table).indexOf(row), col: [...row.cells].indexOf(cell) } : null;
}

/** A table in a cell has cells of its own. */
export function cellsOf(table: HTMLTableElement): HTMLTableCellElement[] {
  return ownRows(table).flatMap((row) => [...row.cells]);
}

function isHead(el: Element): boolean {
  return el.hasAttribute(SHEET_HEAD_ATTR);
}

/** Touching a cell's edge is not enough. */
function enters(range: Range, cell: Element): boolean {
  const inside = document.createRange();
  inside.selectNodeContents(cell);
  return (
    range.compareBoundaryPoints(Range.START_TO_END, inside) > 0 &&
    range.compareBoundaryPoints(Range.END_TO_START, inside) < 0
  );
}
