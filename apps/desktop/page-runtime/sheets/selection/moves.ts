/** Takes the person from one cell of a sheet to another. */
import { tellPresence } from '../../core/input/caret-reports.ts';
import { deselectElement } from '../../core/selection/element-selection.ts';
import { selectedElement } from '../../core/selection/selected-element.ts';
import { neighbourCell } from '../cells/ranges.ts';
import { addressMapOf, isFilteredOut } from '../cells/table-views.ts';
import { refreshFormulaBar, takeBarText } from '../entry/formula-bar.ts';
import { sheetEntry } from '../entry/sheet-entry.ts';
import { ensureShown } from '../view/row-window.ts';
import { showCell } from '../view/show-cell.ts';
import { setGridSelection } from './grid-selection.ts';
import { activeGridCell, gridSelAnchor, gridSelFocus, setActiveGridCell } from './selection-state.ts';

/** What was typed in the cell that is left is taken. */
export function arriveAtGridCell(next: HTMLTableCellElement): void {
  drawnTo = null;
  takeBarText();
  ensureShown(next);
  // The keyboard may come to the page with this press, and goes to the cell in hand.
  setActiveGridCell(next);
  sheetEntry.arrive(next);
  tellPresence(next);
  setGridSelection(next);
  showCell(next);
  refreshFormulaBar(next);
}

/** Whoever goes on in the cells is done with the chart that a menu was about. */
export function leaveSelectedObject(): void {
  if (selectedElement) deselectElement();
}

/** Selects a block that ends where the person is now: they go on from there. */
export function drawGridBlock(from: HTMLTableCellElement, to: HTMLTableCellElement): void {
  setGridSelection(from, to);
  drawnTo = to;
}

/** The cell in hand, or the end of a block that was drawn. A whole row or sheet ends where nobody has been. */
export function cellToGoOnFrom(): HTMLTableCellElement | null {
  return drawnTo && drawnTo === gridSelFocus ? drawnTo : (activeGridCell ?? gridSelFocus);
}

/** Answers whether there was a cell to go to. */
export function moveGridActive(dx: number, dy: number, extend = false, from = cellToGoOnFrom()): boolean {
  const origin = (extend ? gridSelFocus : null) ?? from;
  const target = origin && neighbourCell(origin, dx, dy);
  if (!target) return false;
  goTo(target, extend);
  return true;
}

/** To the edge of the data in that direction, as spreadsheets do. */
export function jumpGridActive(dx: number, dy: number, extend: boolean): void {
  const origin = (extend ? gridSelFocus : null) ?? cellToGoOnFrom();
  const table = origin?.closest('table');
  const place = origin && table && addressMapOf(table).anchor.get(origin);
  if (!place || !table) return;
  const { at } = addressMapOf(table);
  const isFilled = (row: number, col: number) => (at[row]?.[col]?.textContent ?? '').trim() !== '';
  let { row, col } = place;
  /** The next row in that direction that no filter hides. */
  const rowAhead = () => {
    let next = row + dy;
    while (dy && isFilteredOut(at[next]?.[col])) next += dy;
    return next;
  };
  const isThere = () => at[rowAhead()]?.[col + dx] != null;
  const startsInBlock = isFilled(row, col) && isFilled(rowAhead(), col + dx);
  while (isThere()) {
    if (startsInBlock && !isFilled(rowAhead(), col + dx)) break;
    row = rowAhead();
    col += dx;
    if (!startsInBlock && isFilled(row, col)) break;
  }
  const target = at[row]?.[col];
  if (target) goTo(target, extend);
}

export function selectWholeSheet(): void {
  const table = activeGridCell?.closest('table');
  if (!table || !activeGridCell) return;
  const filled = [...addressMapOf(table).anchor].filter(([cell]) => (cell.textContent ?? '').trim() !== '');
  const { at } = addressMapOf(table);
  const [rows, cols] = [filled.map(([, { row }]) => row), filled.map(([, { col }]) => col)];
  const first = at[0]?.[0];
  const last = at[Math.max(0, ...rows.slice(-1))]?.[cols.reduce((widest, col) => Math.max(widest, col), 0)];
  if (!first || !last) return;
  drawnTo = null;
  setGridSelection(first, last);
}

let drawnTo: HTMLTableCellElement | null = null;

function goTo(target: HTMLTableCellElement, extend: boolean): void {
  if (!extend) {
    arriveAtGridCell(target);
    return;
  }
  ensureShown(target);
  drawGridBlock(gridSelAnchor ?? activeGridCell ?? target, target);
  showCell(target);
}
