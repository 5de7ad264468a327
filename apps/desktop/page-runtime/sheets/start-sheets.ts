/** Installs the grids of sheets, in the order in which they hear events. */

import { toRef } from '#shared/sheets/formula/references.ts';
import { __EDITOR_READONLY, __IS_TOUCH } from '../core/frame/frame-state.ts';
import { provideToHistory } from '../core/history/layers.ts';
import { whenParsed } from '../core/hygiene/page-watch.ts';
import { isPressed, writeAt } from '../core/input/write-at.ts';
import { provideSheets } from '../core/neighbours/sheets.ts';
import { provideGrids } from '../editing/tables/grid-neighbour.ts';
import { registerToolbarCommands } from '../editing/toolbar/dispatcher.ts';
import { takeCellText } from './cells/commit-cell.ts';
import { gridOrderOf } from './cells/grid-order.ts';
import { recalcAllGridsOnLoad, settleResultsSoon, workOutGrids } from './cells/on-load.ts';
import { neighbourCell } from './cells/ranges.ts';
import { recalcGridTable } from './cells/recalculate.ts';
import { addressMapOf, anchorOf, gridRows, shownCellFrom } from './cells/table-views.ts';
import { installSheetClipboard } from './commands/clipboard.ts';
import { cellMenuFor, SHEET_COMMANDS } from './commands/grid-commands.ts';
import { followInClipboard, pasteIntoGrid, setGridClipboard } from './commands/paste.ts';
import { reindexFormulas } from './commands/reindex.ts';
import { followFilter } from './commands/sort-and-filter.ts';
import { carryFormulasSoon } from './edits/carried-formulas.ts';
import { takeReturned } from './edits/deleted-rows.ts';
import { noteTableReplaced } from './edits/heard-columns.ts';
import { isWorkedOut } from './edits/own-results.ts';
import { holdOrders, noteOrderBefore } from './edits/recent-orders.ts';
import { applyRemoteSheetCells, replaySheetCells } from './edits/replay.ts';
import { mendRowsSoon } from './edits/returned-rows.ts';
import { changeGrid, emitSheetCells, sheetCellsTable } from './edits/transaction.ts';
import { bringBackUnheard, holdToldRows } from './edits/unheard-cells.ts';
import { followFigures, installDocumentGrids, showFormula } from './entry/document-grids.ts';
import { handleSheetEntryKey, installSheetKeys } from './entry/entry-keys.ts';
import {
  followSelectedBlock,
  goBackToCell,
  refreshFormulaBar,
  sheetIdleCell,
  takeBarText,
  tellBarText,
  whenBarIsDone,
} from './entry/formula-bar.ts';
import {
  beginFormulaRangeDrag,
  installFormulaEntry,
  keepingPressed,
  refreshFormulaDecorations,
  refreshGridSuggestions,
} from './entry/formula-entry.ts';
import { holdPlaceOfEntry } from './entry/lost-place.ts';
import { bringWordsHome } from './entry/lost-words.ts';
import { holdRowOfEntry, installMovingEntry } from './entry/moving-entry.ts';
import { caretToEnd, commitSheetEntry, sheetEntry } from './entry/sheet-entry.ts';
import { installToldEntry, tellEntryNow } from './entry/told-entry.ts';
import { installDocumentColumns } from './pointer/document-columns.ts';
import { installFillHandle } from './pointer/fill.ts';
import { installSheetPresses, offerSheetPresses } from './pointer/press.ts';
import { beginSheetResize, installSheetResize } from './pointer/resize.ts';
import { beginRowCarry } from './pointer/row-carry.ts';
import { sheetTouchTap } from './pointer/touch-taps.ts';
import { applyToGridBlock, gridCopyPayload } from './selection/block.ts';
import { documentCellAt, installDocumentBlocks } from './selection/document-blocks.ts';
import { gridSelectionCells, sheetCellAt } from './selection/grid-selection.ts';
import { arriveAtGridCell, moveGridActive } from './selection/moves.ts';
import { afterSelectionPainted, followSheetScroll } from './selection/overlay.ts';
import { activeGridCell } from './selection/selection-state.ts';
import { installStatusLine } from './selection/status-line.ts';
import { autoFitSheetColumns } from './view/columns.ts';
import { applyGridFreeze } from './view/frozen-panes.ts';
import { paintSheetHeads, paintTableHeads } from './view/heads.ts';
import {
  growScrolledSheet,
  keepNamedCells,
  LEAST_ROWS,
  makeReal,
  padSheetRows,
  padTable,
  reachOf,
  sheetTables,
} from './view/pads.ts';
import { repairSheets } from './view/repair-sheets.ts';
import { holdBackLayout, installRowWindow, letLayoutBegin, refreshRowWindows } from './view/row-window.ts';
import { installSheetLook } from './view/sheet-look.ts';

/** What must hear a press or a key before the page's own selecting and typing do. */
export function startSheetPresses(): void {
  // The order of the calls in this function matters, because listeners on one target run in the
  // order in which they were added. A new kind of press needs its place chosen among them.
  installFillHandle();
  installSheetResize();
  installDocumentColumns();
  offerSheetPresses(beginSheetResize);
  offerSheetPresses(beginFormulaRangeDrag);
  offerSheetPresses(beginRowCarry);
  offerSheetPresses(goBackToCell);
  installSheetPresses();
  installSheetKeys();
}

/**
 * Hands sets of functions to the page, the table editing and the history, then installs entry,
 * commands and the status line. Several of those functions read activeGridCell, which is a live
 * import, so each call sees the cell active at that moment and not the one at startup.
 */
export function startSheets(): void {
  // The counterpart is letLayoutBegin, called in paintSheetHeads below once the heads are painted.
  // A start that never reaches that step would leave the layout held back.
  holdBackLayout();
  provideSheets({
    // Inside a shorthand method its own name still means the import, so the call to padSheetRows
    // below goes to view/pads.ts and does not recurse. The same holds for the other methods here
    // that share a name with an import.
    padSheetRows() {
      installSheetLook();
      // Before the first layout, which a long sheet would make slow.
      refreshRowWindows();
      padSheetRows();
    },
    paintSheetHeads() {
      paintSheetHeads();
      letLayoutBegin();
      for (const table of sheetTables()) applyGridFreeze(table);
    },
    refreshFormulaBar,
    takeBarText,
    autoFitSheetColumns(isOpening) {
      autoFitSheetColumns(isOpening);
      // Fitting can change the column widths, so the freeze is applied after it, as it is after
      // painting the heads.
      for (const table of sheetTables()) applyGridFreeze(table);
    },
    // forEach also passes the index and the list, so a second parameter added to paintTableHeads
    // would receive the index here.
    growScrolledSheet: (event) => growScrolledSheet(event).forEach(paintTableHeads),
    sheetEntryCell: sheetCellAt,
    typeOnInCell,
    cellMenuFor,
    sheetTouchTap,
    gridDoubleClick({ target }) {
      const cell = documentCellAt(target);
      return cell !== null && showFormula(cell);
    },
    applyRemoteSheetCells(table, op, ack) {
      applyRemoteSheetCells(table, op, ack);
      // An operation that isWorkedOut recognises settles with false, any other with true.
      settleSoon(!isWorkedOut(op));
    },
    bringBackUnheard: (ack) =>
      bringBackUnheard(
        ack,
        (table, { tableId, cells, tableAttrs = [], tail }) =>
          emitSheetCells(table, tableId, cells, tableAttrs, tail),
        bringWordsHome,
      ),
    // Works in two halves: the call itself takes hold before a change, and the function it returns
    // must be called after the change. The release does not mirror the taking: orders are noted
    // first, then the entry goes on, and last the row is followed.
    holdRowOfEntry() {
      holdToldRows();
      const [goOn, followRow, noteOrders] = [holdPlaceOfEntry(), holdRowOfEntry(), holdOrders()];
      return () => {
        noteOrders();
        goOn();
        followRow();
      };
    },
    followFigures,
    settleResults() {
      workOutGrids();
      settleSoon(true);
    },
  });
  provideGrids({
    gridSelectionCells,
    // A cell that has been removed from the page counts as no active cell, so callers never get a
    // detached element.
    activeGridCell: () => (activeGridCell?.isConnected ? activeGridCell : null),
    sheetIdleCell,
    goToSheetCell: (cell) => sheetCellAt(cell) && arriveAtGridCell(cell),
    reindexFormulas(table, edit) {
      reindexFormulas(table, edit);
      followInClipboard(table, edit);
      followFilter(table, edit);
    },
    // Makes the sheet reach as far as the given cells. They must come in reading order, as the
    // first is taken for the top left corner and the last for the bottom right one. An empty list,
    // or cells outside a sheet, change nothing.
    keepSpareCells(cells) {
      const table = cells[0]?.closest<HTMLTableElement>('[data-lx-sheet-tab] > table');
      if (!table) return;
      const { at, anchor } = addressMapOf(table);
      // Cells the address map does not know are dropped here, and the maxima below start from 0,
      // so an empty result gives row 0 and column 0.
      const places = cells.flatMap((cell) => anchor.get(cell) ?? []);
      const row = places.reduce((most, place) => Math.max(most, place.row), 0);
      const col = places.reduce((most, place) => Math.max(most, place.col), 0);
      // A whole row or column has no end: the sheet gets no wider or longer by it.
      const isWholeRow = places[0]?.col === 0 && cells.at(-1) === at[row]?.findLast((cell) => cell !== null);
      const isWholeColumn = places[0]?.row === 0 && cells.at(-1) === at.at(-1)?.[col];
      // Rows and columns count from 0. A block from row 1, column 1 to row 3, column 2 asks for
      // row 3, column 2. The whole of column 2 in a sheet of 100 rows would give row 99, but
      // isWholeColumn turns that into row 0, so just the column counts.
      const reach = reachOf(table, `=${toRef(isWholeColumn ? 0 : row, isWholeRow ? 0 : col)}`);
      if (!reach) return;
      makeReal(table, reach);
      // There is always one more to write in.
      padTable(table, 0);
      paintTableHeads(table);
    },
    // Returns false without running the change when sheetCellsTable finds nothing for the table,
    // and true once the change is done.
    changeSheet(table, label, change) {
      if (!sheetCellsTable(table)) return false;
      // Read before the change, since the active cell may be gone from the table afterwards and
      // its place could no longer be looked up.
      const place = activeGridCell && anchorOf(activeGridCell);
      changeGrid(table, label, null, () => {
        change();
        // Rows and columns that come and go have done it already.
        if (label === 'mergeCells' || label === 'splitCell') recalcGridTable(table);
      });
      // Whatever was deleted, there are cells to write in.
      if (gridRows(table).length < LEAST_ROWS || !addressMapOf(table).at[0]?.length) {
        padTable(table, LEAST_ROWS);
        paintTableHeads(table);
      }
      // One goes on at the same place: in the row that has just come, or in the one that follows a deleted row.
      const next = place && shownCellFrom(table, place.row, place.col);
      // When the same element still stands at that place, the selection is left alone.
      if (next && next !== activeGridCell) arriveAtGridCell(next);
      return true;
    },
    changeCells(table, cells, label, change) {
      changeGrid(table, label, cells, () => {
        change();
        // The change may have removed some of the cells, and those are skipped. The recalculation
        // waits until the loop is through, so it runs once with all the new texts in place.
        for (const cell of cells) if (cell.isConnected) takeCellText(table, cell);
        recalcGridTable(table);
      });
    },
    pasteIntoGrid,
    setGridClipboard,
    gridCopyPayload,
    applyToGridBlock,
    beginSheetEntry: (cell, text) => sheetEntry.begin(cell, text),
    commitSheetEntry,
    tellSheetEntry() {
      keepingPressed(() => {
        tellBarText();
        sheetEntry.tell();
      });
      tellEntryNow();
    },
    handleSheetEntryKey,
    refreshGridSuggestions,
    refreshFormulaDecorations,
  });
  provideToHistory({
    flushSheetEntry: () => void sheetEntry.flush(),
    replaySheetCells,
    repairSheets,
    settleTable(old, table, wanted) {
      // Other tables have no formulas to settle. In a grid, the named cells are kept first, so
      // that the recalculation already finds them.
      if (!table.hasAttribute('data-lx-grid')) return;
      keepNamedCells(old, table, wanted);
      recalcGridTable(table);
    },
    noteTableReplaced(step, side, old, table) {
      noteTableReplaced(step, side, old, table);
      // The order is read from the old table but noted for the new one, which takes its place.
      noteOrderBefore(table, gridOrderOf(old));
      // The person has brought them back themselves.
      takeReturned(table);
    },
  });
  installFormulaEntry();
  installMovingEntry();
  installToldEntry();
  installDocumentGrids();
  installDocumentBlocks();
  registerToolbarCommands(SHEET_COMMANDS);
  installSheetClipboard();
  // Confirming in the bar ends differently in the two kinds of grid. In a document the editable
  // element is focused and the caret goes to the end of the right-hand neighbour, or of the cell
  // itself if there is no neighbour or no move. In a sheet the cell must become active first,
  // because the move by one column starts from the active cell.
  whenBarIsDone((cell, move) => {
    if (documentCellAt(cell)) {
      writeAt(cell.closest<HTMLElement>('[contenteditable="true"]'));
      caretToEnd((move && neighbourCell(cell, 0, 1)) || cell);
      return;
    }
    arriveAtGridCell(cell);
    if (move) moveGridActive(0, 1);
  });
  installStatusLine();
  afterSelectionPainted(followSelectedBlock);
  installRowWindow();
  followSheetScroll();
  // After a menu of the shell, one types on in the cell, and after opening a sheet in its first one. On a phone, the keys would come up
  // over a cell that was only tapped.
  addEventListener('focus', () => {
    // Without touch this runs on each focus of the window; with touch it is skipped while the
    // entry is in 'nav' mode.
    if (!__IS_TOUCH || sheetEntry.mode !== 'nav') typeOnInCell();
  });
  // recalcAllGridsOnLoad runs at once when the page is parsed; what it returns is handed to
  // setTimeout and runs in a later task.
  whenParsed(() => setTimeout(recalcAllGridsOnLoad()));
}

/**
 * Shared by remote changes and settleResults, so both schedule the same steps in the same order,
 * with the results last.
 */
function settleSoon(isAnew: boolean): void {
  carryFormulasSoon();
  mendRowsSoon();
  settleResultsSoon(isAnew);
}

function typeOnInCell(): void {
  // Focus in a field, a menu or an editor is never taken away: body is the active element when
  // nothing else has the focus.
  if (document.activeElement !== document.body) return;
  const cell = activeGridCell;
  // A first cell is looked for only if none is active, no press is under way, and the page is
  // neither on touch nor read-only. Otherwise the existing active cell is used, provided it is
  // still connected and in a sheet.
  const first = cell || isPressed || __IS_TOUCH || __EDITOR_READONLY ? null : sheetIdleCell();
  if (first) arriveAtGridCell(first);
  else if (cell?.isConnected && sheetCellAt(cell)) sheetEntry.arrive(cell);
}
