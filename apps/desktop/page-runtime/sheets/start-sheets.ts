/** Installs the grids of sheets, in the order in which they hear events. */

import { selectorForElementId } from '#shared/page/element-id.ts';
import { toRef } from '#shared/sheets/formula/references.ts';
import { isElementLockedByAI } from '../core/ai-edits/ai-locks.ts';
import { __EDITOR_READONLY, __IS_TOUCH } from '../core/frame/frame-state.ts';
import { provideToHistory } from '../core/history/layers.ts';
import { whenParsed } from '../core/hygiene/page-watch.ts';
import { getElementId } from '../core/identity/element-ids.ts';
import { isPressed, writeAt } from '../core/input/write-at.ts';
import { blockedByReadOnly } from '../core/locks/read-only.ts';
import { provideSheets } from '../core/neighbours/sheets.ts';
import { OWN_COPY_TYPE } from '../editing/clipboard/document-copy.ts';
import { offerPastesTo } from '../editing/clipboard/paste-handler.ts';
import { suggestingAs } from '../editing/review/suggestions.ts';
import { provideGrids } from '../editing/tables/grid-neighbour.ts';
import { registerToolbarCommands } from '../editing/toolbar/dispatcher.ts';
import { takeCellText } from './cells/commit-cell.ts';
import { gridOrderOf } from './cells/grid-order.ts';
import { recalcAllGridsOnLoad, settleResultsSoon, workOutGrids } from './cells/on-load.ts';
import { neighbourCell } from './cells/ranges.ts';
import { recalcGridTable } from './cells/recalculate.ts';
import { addressMapOf, anchorOf, gridRows } from './cells/table-views.ts';
import { asTable } from './commands/copied-table.ts';
import { cellMenuFor, SHEET_COMMANDS } from './commands/grid-commands.ts';
import { followInClipboard, pasteIntoGrid, setGridClipboard } from './commands/paste.ts';
import { reindexFormulas } from './commands/reindex.ts';
import { followFilter } from './commands/sort-and-filter.ts';
import { carryFormulasSoon } from './edits/carried-formulas.ts';
import { takeReturned } from './edits/deleted-rows.ts';
import { noteTableReplaced } from './edits/heard-columns.ts';
import { sheetJournal } from './edits/journal.ts';
import { isWorkedOut } from './edits/own-results.ts';
import { holdOrders, noteOrderBefore } from './edits/recent-orders.ts';
import { applyRemoteSheetCells, replaySheetCells } from './edits/replay.ts';
import { mendRowsSoon } from './edits/returned-rows.ts';
import { changeGrid, emitSheetCells, openSheetTxns, sheetCellsTable } from './edits/transaction.ts';
import { bringBackUnheard, holdToldRows } from './edits/unheard-cells.ts';
import { followFigures, installDocumentGrids, showFormula } from './entry/document-grids.ts';
import { handleSheetEntryKey, installSheetKeys } from './entry/entry-keys.ts';
import {
  followSelectedBlock,
  refreshFormulaBar,
  sheetIdleCell,
  tellBarText,
  whenBarIsDone,
} from './entry/formula-bar.ts';
import {
  beginFormulaRangeDrag,
  installFormulaEntry,
  refreshFormulaDecorations,
  refreshGridSuggestions,
} from './entry/formula-entry.ts';
import { holdPlaceOfEntry } from './entry/lost-place.ts';
import { holdRowOfEntry, installMovingEntry } from './entry/moving-entry.ts';
import { caretToEnd, commitSheetEntry, sheetEntry } from './entry/sheet-entry.ts';
import { installToldEntry, tellEntryNow } from './entry/told-entry.ts';
import { installDocumentColumns } from './pointer/document-columns.ts';
import { installFillHandle } from './pointer/fill.ts';
import { installSheetPresses, offerSheetPresses } from './pointer/press.ts';
import { beginSheetResize, installSheetResize } from './pointer/resize.ts';
import { beginRowCarry } from './pointer/row-carry.ts';
import { sheetTouchTap } from './pointer/touch-taps.ts';
import { applyToGridBlock, gridCopyPayload, holdsNothing } from './selection/block.ts';
import { documentBlock, documentCellAt, installDocumentBlocks } from './selection/document-blocks.ts';
import { gridSelectionCells, setGridSelection, sheetCellAt } from './selection/grid-selection.ts';
import { arriveAtGridCell, moveGridActive } from './selection/moves.ts';
import { afterSelectionPainted, followSheetScroll, paintGridSelection } from './selection/overlay.ts';
import { activeGridCell, setActiveGridCell } from './selection/selection-state.ts';
import { installStatusLine } from './selection/status-line.ts';
import { autoFitSheetColumns, keepShownWidths } from './view/columns.ts';
import { applyGridFreeze } from './view/frozen-panes.ts';
import { paintSheetHeads, paintTableHeads } from './view/heads.ts';
import {
  growScrolledSheet,
  LEAST_ROWS,
  makeReal,
  padSheetRows,
  padTable,
  reachOf,
  sheetTables,
} from './view/pads.ts';
import { holdBackLayout, installRowWindow, letLayoutBegin, refreshRowWindows } from './view/row-window.ts';
import { installSheetLook } from './view/sheet-look.ts';

/** What must hear a press or a key before the page's own selecting and typing do. */
export function startSheetPresses(): void {
  installFillHandle();
  installSheetResize();
  installDocumentColumns();
  offerSheetPresses(beginSheetResize);
  offerSheetPresses(beginFormulaRangeDrag);
  offerSheetPresses(beginRowCarry);
  installSheetPresses();
  installSheetKeys();
}

export function startSheets(): void {
  holdBackLayout();
  provideSheets({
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
    autoFitSheetColumns(isOpening) {
      autoFitSheetColumns(isOpening);
      for (const table of sheetTables()) applyGridFreeze(table);
    },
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
      settleSoon(!isWorkedOut(op));
    },
    bringBackUnheard: (ack) =>
      bringBackUnheard(ack, (table, { tableId, cells, tableAttrs = [], tail }) =>
        emitSheetCells(table, tableId, cells, tableAttrs, tail),
      ),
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
    activeGridCell: () => (activeGridCell?.isConnected ? activeGridCell : null),
    sheetIdleCell,
    goToSheetCell: (cell) => sheetCellAt(cell) && arriveAtGridCell(cell),
    reindexFormulas(table, edit) {
      reindexFormulas(table, edit);
      followInClipboard(table, edit);
      followFilter(table, edit);
    },
    keepSpareCells(cells) {
      const table = cells[0]?.closest<HTMLTableElement>('[data-lx-sheet-tab] > table');
      if (!table) return;
      const { at, anchor } = addressMapOf(table);
      const places = cells.flatMap((cell) => anchor.get(cell) ?? []);
      const row = places.reduce((most, place) => Math.max(most, place.row), 0);
      const col = places.reduce((most, place) => Math.max(most, place.col), 0);
      // A whole row or column has no end: the sheet gets no wider or longer by it.
      const isWholeRow = places[0]?.col === 0 && cells.at(-1) === at[row]?.findLast((cell) => cell !== null);
      const isWholeColumn = places[0]?.row === 0 && cells.at(-1) === at.at(-1)?.[col];
      const reach = reachOf(table, `=${toRef(isWholeColumn ? 0 : row, isWholeRow ? 0 : col)}`);
      if (!reach) return;
      makeReal(table, reach);
      // There is always one more to write in.
      padTable(table, 0);
      paintTableHeads(table);
    },
    changeSheet(table, label, change) {
      if (!sheetCellsTable(table)) return false;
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
      const next = place && addressMapOf(table).at[place.row]?.[place.col];
      if (next && next !== activeGridCell) arriveAtGridCell(next);
      return true;
    },
    changeCells(table, cells, label, change) {
      changeGrid(table, label, cells, () => {
        change();
        for (const cell of cells) takeCellText(table, cell);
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
      tellBarText();
      sheetEntry.tell();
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
    noteTableReplaced(step, side, old, table) {
      noteTableReplaced(step, side, old, table);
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
  offerPastesTo('grid', onPaste);
  for (const type of ['copy', 'cut'] as const) document.addEventListener(type, onCopy, true);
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
  // After a menu of the shell, one types on in the cell, and after opening a sheet in its first one.
  addEventListener('focus', typeOnInCell);
  whenParsed(() => setTimeout(recalcAllGridsOnLoad()));
}

function settleSoon(isAnew: boolean): void {
  carryFormulasSoon();
  mendRowsSoon();
  settleResultsSoon(isAnew);
}

function typeOnInCell(): void {
  if (document.activeElement !== document.body) return;
  const cell = activeGridCell;
  const first = cell || isPressed || __IS_TOUCH || __EDITOR_READONLY ? null : sheetIdleCell();
  if (first) arriveAtGridCell(first);
  else if (cell?.isConnected && sheetCellAt(cell)) sheetEntry.arrive(cell);
}

/** Several cells are placed as a block; a single value takes the place of what the cell held. */
function onPaste(event: ClipboardEvent): boolean {
  const cell = sheetEntry.mode === 'nav' ? sheetCellAt(event.target) : null;
  if (!cell) return pasteIntoDocumentTable(event);
  if (!event.clipboardData) return false;
  // Otherwise the browser writes the whole text into the cell, too.
  event.preventDefault();
  if (blockedByReadOnly() || isElementLockedByAI(cell)) return true;
  const text = event.clipboardData.getData('text/plain');
  // A picture is newer than the cells that were copied here, and has no place in a cell.
  if (!text && event.clipboardData.files.length) return true;
  if (!pasteIntoGrid(text, cell, event.clipboardData.getData('text/html')) && text)
    commitSheetEntry(cell, text);
  return true;
}

/** Cells go into cells. */
function pasteIntoDocumentTable(event: ClipboardEvent): boolean {
  const cell = suggestingAs === null ? documentCellAt(getSelection()?.anchorNode) : null;
  const text = event.clipboardData?.getData('text/plain');
  // Between cells that hold pictures alone, there are tabs.
  if (!cell || !text || !/[^ ]/.test(text) || __EDITOR_READONLY || isElementLockedByAI(cell)) return false;
  // What was copied in a document keeps its looks.
  if (event.clipboardData!.types.includes(OWN_COPY_TYPE)) return false;
  if (!pasteIntoGrid(text, cell, event.clipboardData!.getData('text/html'))) return false;
  event.preventDefault();
  return true;
}

function onCopy(event: ClipboardEvent): void {
  const isForCells = documentBlock() !== null || sheetCellAt(event.target) !== null;
  const payload = isForCells && sheetEntry.mode === 'nav' ? gridCopyPayload() : null;
  if (!payload || !event.clipboardData) return;
  event.preventDefault();
  event.stopImmediatePropagation();
  const isCut = event.type === 'cut';
  if (isCut && holdsNothing(payload)) return;
  event.clipboardData.setData('text/plain', payload.text);
  event.clipboardData.setData('text/html', asTable(payload));
  setGridClipboard({ ...payload, isCut });
  if (isCut) applyToGridBlock('clearCells');
}

/** After an undo or new content: tables have come back without what the editor draws around them. */
function repairSheets(): void {
  for (const table of openSheetTxns.keys()) sheetJournal.passOver(table);
  padSheetRows();
  paintSheetHeads();
  keepShownWidths();
  for (const table of sheetTables()) applyGridFreeze(table);
  refreshRowWindows();
  const next = cellToGoOnIn();
  if (next && document.hasFocus()) arriveAtGridCell(next);
  else if (next) {
    // The caret follows when somebody comes back to the page.
    setActiveGridCell(next);
    setGridSelection(next);
  }
  paintGridSelection();
  if (activeGridCell?.isConnected) refreshFormulaBar(activeGridCell);
}

/** Null while the cell in hand can be seen: it may have been replaced, or lie in another tab. */
function cellToGoOnIn(): HTMLTableCellElement | null {
  const active = activeGridCell;
  if (!active) return null;
  if (!active.isConnected) return sameCellNow(active);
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
