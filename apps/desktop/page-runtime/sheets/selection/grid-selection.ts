/** The selected block of cells: from the cell where it began to the one where it ends. */
import { GRID_ATTRS } from '#shared/sheets/grid-attrs.ts';
import { elementOf } from '../../core/frame/runtime-chrome.ts';
import { cellsBetween } from '../cells/ranges.ts';
import { gridRowsPos, isSheetHead } from '../cells/table-views.ts';
import { paintGridSelection } from './overlay.ts';
import { gridSelAnchor, gridSelFocus, setSelectionCorners } from './selection-state.ts';

export function setGridSelection(anchor: HTMLTableCellElement, focus = anchor): void {
  setSelectionCorners(anchor, focus);
  paintGridSelection();
}

export function clearGridSelection(): void {
  if (!gridSelAnchor) return;
  setSelectionCorners(null, null);
  paintGridSelection();
}

/** In reading order. */
export function gridSelectionCells(): HTMLTableCellElement[] {
  if (!gridSelAnchor?.isConnected || !gridSelFocus?.isConnected) return [];
  return cellsBetween(gridSelAnchor, gridSelFocus);
}

/** The same, row by row. */
export function gridSelectionGrid(): HTMLTableCellElement[][] {
  const rows = new Map<Element | null, HTMLTableCellElement[]>();
  for (const cell of gridSelectionCells()) {
    const row = rows.get(cell.parentElement);
    if (row) row.push(cell);
    else rows.set(cell.parentElement, [cell]);
  }
  return [...rows.values()];
}

export function gridPositionOf(cell: HTMLTableCellElement): { r: number; c: number } | null {
  const table = cell.closest('table');
  return (table && gridRowsPos(table).get(cell)) ?? null;
}

/** The cell of a sheet that holds a node; not one of its heads. */
export function sheetCellAt(node: EventTarget | null): HTMLTableCellElement | null {
  const cell = elementOf(node)?.closest<HTMLTableCellElement>('td, th');
  const isInSheet = cell?.closest('table')?.matches(`[data-lx-sheet-tab] > table[${GRID_ATTRS.grid}]`);
  return cell && isInSheet && !isSheetHead(cell) ? cell : null;
}
