/** A tap selects a cell of a sheet, a second one goes into its text. */
import { takeTappedReference } from '../entry/formula-entry.ts';
import { sheetEntry } from '../entry/sheet-entry.ts';
import { sheetCellAt } from '../selection/grid-selection.ts';
import { arriveAtGridCell, leaveSelectedObject } from '../selection/moves.ts';

export function sheetTouchTap(el: Element, isDouble: boolean): void {
  const cell = sheetCellAt(el);
  if (cell) leaveSelectedObject();
  if (!cell || (!isDouble && sheetEntry.cell === cell && sheetEntry.mode === 'edit')) return;
  if (takeTappedReference(cell)) return;
  if (isDouble) {
    if (sheetEntry.cell !== cell) arriveAtGridCell(cell);
    sheetEntry.editAt(cell);
    return;
  }
  arriveAtGridCell(cell);
  // The keyboard comes only for whoever wants to type.
  (document.activeElement as HTMLElement | null)?.blur();
}
