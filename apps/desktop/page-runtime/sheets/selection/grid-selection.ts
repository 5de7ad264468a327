/** The selected block of cells: from the cell where it began to the one where it ends. */
import type { CellAddress } from '#shared/sheets/formula/values.ts';
import { GRID_ATTRS } from '#shared/sheets/grid-attrs.ts';
import { elementOf } from '../../core/frame/runtime-chrome.ts';
import { cellsBetween, rectOf } from '../cells/ranges.ts';
import { addressMapOf, gridRows, isFilteredOut, isSheetHead } from '../cells/table-views.ts';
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

/** In reading order; without those that a filter hides. */
export function gridSelectionCells(): HTMLTableCellElement[] {
  if (!gridSelAnchor?.isConnected || !gridSelFocus?.isConnected) return [];
  return cellsBetween(gridSelAnchor, gridSelFocus).filter((cell) => !isFilteredOut(cell));
}

/** A place of the selected block. A merged cell stands in its first one; the others that it covers are empty. */
export interface SelectedPlace extends CellAddress {
  cell: HTMLTableCellElement | null;
}

/** The same by rows, with a place for each column. */
export function gridSelectionGrid(): SelectedPlace[][] {
  const table = gridSelAnchor?.closest('table');
  const rect = gridSelAnchor && gridSelFocus && rectOf(gridSelAnchor, gridSelFocus);
  if (!table || !rect) return [];
  const { at, anchor } = addressMapOf(table);
  const rows: SelectedPlace[][] = [];
  for (let row = rect.r0; row <= Math.min(rect.r1, at.length - 1); row++) {
    if (gridRows(table)[row]!.some(isFilteredOut)) continue;
    const places: SelectedPlace[] = [];
    for (let col = rect.c0; col <= rect.c1; col++) {
      const cell = at[row]![col] ?? null;
      const first = cell && anchor.get(cell);
      places.push({ row, col, cell: first?.row === row && first.col === col ? cell : null });
    }
    rows.push(places);
  }
  return rows;
}

/** The cell of a sheet that holds a node; not one of its heads. */
export function sheetCellAt(node: EventTarget | null): HTMLTableCellElement | null {
  const cell = elementOf(node)?.closest<HTMLTableCellElement>('td, th');
  const isInSheet = cell?.closest('table')?.matches(`[data-lx-sheet-tab] > table[${GRID_ATTRS.grid}]`);
  return cell && isInSheet && !isSheetHead(cell) ? cell : null;
}
