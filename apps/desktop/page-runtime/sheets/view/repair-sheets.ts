import { selectorForElementId } from '#shared/page/element-id.ts';
import { getElementId } from '../../core/identity/element-ids.ts';
import { addressMapOf, anchorOf, isFilteredOut, shownCellFrom } from '../cells/table-views.ts';
import { sheetJournal } from '../edits/journal.ts';
import { openSheetTxns } from '../edits/transaction.ts';
import { refreshFormulaBar, sheetIdleCell } from '../entry/formula-bar.ts';
import { setGridSelection } from '../selection/grid-selection.ts';
import { arriveAtGridCell } from '../selection/moves.ts';
import { paintGridSelection } from '../selection/overlay.ts';
import { activeGridCell, setActiveGridCell } from '../selection/selection-state.ts';
import { keepShownWidths } from './columns.ts';
import { applyGridFreeze } from './frozen-panes.ts';
import { paintSheetHeads } from './heads.ts';
import { padSheetRows, padTable, sheetTables } from './pads.ts';
import { refreshRowWindows } from './row-window.ts';

/**
 * After an undo or new content: tables have come back without what the editor draws around them. Where a colleague has hidden or
 * deleted the cell in hand, nobody is led to another one: the rest of what they type would be written there.
 */
export function repairSheets(areTheirs = false): void {
  for (const table of openSheetTxns.keys()) sheetJournal.passOver(table);
  // Of a long one that was put in anew, most rows are parked before the others get their heads.
  refreshRowWindows();
  padSheetRows();
  paintSheetHeads();
  keepShownWidths();
  for (const table of sheetTables()) applyGridFreeze(table);
  refreshRowWindows();
  const next = cellToGoOnIn(areTheirs);
  if (next && document.hasFocus()) arriveAtGridCell(next);
  else if (next) {
    // The caret follows when somebody comes back to the page.
    setActiveGridCell(next);
    setGridSelection(next);
  }
  paintGridSelection();
  if (activeGridCell?.isConnected) refreshFormulaBar(activeGridCell);
}

/** Null while the cell in hand can be seen: it may have been replaced or hidden, have gone with its tab, or lie in another one. */
function cellToGoOnIn(areTheirs: boolean): HTMLTableCellElement | null {
  const active = activeGridCell;
  if (!active) return null;
  if (!active.isConnected) return sameCellNow(active) ?? (areTheirs ? null : sheetIdleCell());
  const place = !areTheirs && isFilteredOut(active) ? anchorOf(active) : null;
  if (place) return shownCellFrom(active.closest('table')!, place.row, place.col);
  const idle = sheetIdleCell();
  const tab = idle?.closest('[data-lx-sheet-tab]');
  return tab && active.closest('[data-lx-sheet-tab]') && !tab.contains(active) ? idle : null;
}

/** The cell that stands where a cell stood whose table was written anew. */
function sameCellNow(cell: HTMLTableCellElement): HTMLTableCellElement | null {
  const old = cell.closest('table');
  const place = anchorOf(cell);
  const id = old && getElementId(old);
  const table = id ? document.querySelector(selectorForElementId(id)) : null;
  if (!place || !(table instanceof HTMLTableElement)) return null;
  // It may have been one of the spare rows that a long sheet has only where somebody is.
  if (sheetTables().includes(table)) padTable(table, place.row + 1);
  return addressMapOf(table).at[place.row]?.[place.col] ?? null;
}
