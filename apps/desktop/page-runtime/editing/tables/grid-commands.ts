/** Commands that hand something to the grid that the person is in. Tables without a grid leave them alone. */

import type { ToolbarAction } from '#shared/frame/toolbar-action.ts';
import { writeAt } from '../../core/input/write-at.ts';
import { blockedByReadOnly } from '../../core/locks/read-only.ts';
import { sheets } from '../../core/neighbours/sheets.ts';
import { elementAt } from '../blocks/chosen-blocks.ts';
import type { ToolbarCommands } from '../toolbar/dispatcher.ts';
import { grids } from './grid-neighbour.ts';
import { gridCellOf } from './table-cells.ts';

export const GRID_COMMANDS: ToolbarCommands = {
  gridPasteText,
  gridCopy,
  gridCut,
  gridInsertFunction,
};

function gridPasteText({ value = '', target }: ToolbarAction): void {
  if (blockedByReadOnly()) return;
  if (grids.pasteIntoGrid(value, target ? gridCellOf(elementAt(target)) : null) || !value) return;
  const cell = entryCell();
  if (cell) grids.commitSheetEntry(cell, value);
}

/** The system's clipboard is not written here: the next paste in this frame finds the cells with their formulas and formats. */
function gridCopy(): void {
  const payload = grids.gridCopyPayload();
  if (payload) grids.setGridClipboard(payload);
}

/** As above. */
function gridCut(): void {
  if (blockedByReadOnly()) return;
  const payload = grids.gridCopyPayload();
  if (payload) grids.setGridClipboard({ ...payload, isCut: true });
  if (grids.applyToGridBlock('clearCells')) return;
  const active = grids.activeGridCell();
  const cell = active && sheets.sheetEntryCell(active);
  if (cell) grids.handleSheetEntryKey(new KeyboardEvent('keydown', { key: 'Delete', cancelable: true }), cell);
}

function gridInsertFunction({ value = 'SUM' }: ToolbarAction): void {
  const cell = entryCell();
  if (!cell || blockedByReadOnly()) return;
  const name = value.toUpperCase().replace(/[^A-Z.]/g, '');
  const steps = [
    () => {
      writeAt(cell.closest<HTMLElement>('[contenteditable="true"]'));
    },
    () => grids.beginSheetEntry(cell, `=${name}(`),
    () => grids.refreshGridSuggestions(cell),
    () => grids.refreshFormulaDecorations(cell),
    () => sheets.refreshFormulaBar(cell),
  ];
  for (const step of steps) {
    try {
      step();
    } catch {
      // The entry stands; what is drawn around it catches up with the next key.
    }
  }
}

function entryCell(): HTMLTableCellElement | null {
  const active = grids.activeGridCell();
  return (active && sheets.sheetEntryCell(active)) ?? grids.sheetIdleCell();
}
