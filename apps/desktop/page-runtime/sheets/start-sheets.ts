/** Installs the grids of sheets, in the order in which they hear events. */

import { provideToHistory } from '../core/history/layers.ts';
import { whenParsed } from '../core/hygiene/page-watch.ts';
import { provideSheets } from '../core/neighbours/sheets.ts';
import { provideGrids } from '../editing/tables/grid-neighbour.ts';
import { recalcAllGridsOnLoad } from './cells/on-load.ts';
import { reindexFormulas } from './commands/reindex.ts';
import { applyRemoteSheetCells, replaySheetCells } from './edits/replay.ts';
import { handleSheetEntryKey, installSheetKeys } from './entry/entry-keys.ts';
import { refreshFormulaBar, sheetIdleCell, whenBarIsDone } from './entry/formula-bar.ts';
import {
  beginFormulaRangeDrag,
  installFormulaEntry,
  refreshFormulaDecorations,
  refreshGridSuggestions,
} from './entry/formula-entry.ts';
import { commitSheetEntry, sheetEntry } from './entry/sheet-entry.ts';
import { installSheetPresses, offerSheetPresses } from './pointer/press.ts';
import { applyToGridBlock, gridCopyPayload } from './selection/block.ts';
import { gridSelectionCells, sheetCellAt } from './selection/grid-selection.ts';
import { arriveAtGridCell, moveGridActive } from './selection/moves.ts';
import { paintGridSelection } from './selection/overlay.ts';
import { activeGridCell } from './selection/selection-state.ts';
import { autoFitSheetColumns } from './view/columns.ts';
import { paintSheetHeads, paintTableHeads } from './view/heads.ts';
import { growScrolledSheet, padSheetRows } from './view/pads.ts';
import { installSheetLook } from './view/sheet-look.ts';

/** What must hear a press or a key before the page's own selecting and typing do. */
export function startSheetPresses(): void {
  offerSheetPresses(beginFormulaRangeDrag);
  installSheetPresses();
  installSheetKeys();
}

export function startSheets(): void {
  provideSheets({
    padSheetRows() {
      installSheetLook();
      padSheetRows();
    },
    paintSheetHeads,
    refreshFormulaBar,
    autoFitSheetColumns,
    growScrolledSheet: (event) => growScrolledSheet(event).forEach(paintTableHeads),
    sheetEntryCell: sheetCellAt,
    applyRemoteSheetCells,
  });
  provideGrids({
    gridSelectionCells,
    activeGridCell: () => (activeGridCell?.isConnected ? activeGridCell : null),
    sheetIdleCell,
    reindexFormulas,
    gridCopyPayload,
    applyToGridBlock,
    beginSheetEntry: (cell, text) => sheetEntry.begin(cell, text),
    commitSheetEntry,
    handleSheetEntryKey,
    refreshGridSuggestions,
    refreshFormulaDecorations,
  });
  provideToHistory({ flushSheetEntry: () => void sheetEntry.flush(), replaySheetCells, repairSheets });
  installFormulaEntry();
  whenBarIsDone((cell, move) => {
    arriveAtGridCell(cell);
    if (move) moveGridActive(0, 1);
  });
  whenParsed(recalcAllGridsOnLoad);
}

/** After an undo or new content: tables have come back without what the editor draws around them. */
function repairSheets(): void {
  padSheetRows();
  paintSheetHeads();
  paintGridSelection();
  if (activeGridCell?.isConnected) refreshFormulaBar(activeGridCell);
}
