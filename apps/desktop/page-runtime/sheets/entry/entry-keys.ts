/** The keys of a sheet: they move from cell to cell, begin and end typing, and act on a selected block. */
import { blockedByReadOnly } from '../../core/locks/read-only.ts';
import { applyToGridBlock } from '../selection/block.ts';
import { gridSelectionCells, sheetCellAt } from '../selection/grid-selection.ts';
import {
  arriveAtGridCell,
  cellToGoOnFrom,
  jumpGridActive,
  leaveSelectedObject,
  moveGridActive,
  selectWholeSheet,
} from '../selection/moves.ts';
import { activeGridCell, formulaEditCell } from '../selection/selection-state.ts';
import { refreshFormulaBar } from './formula-bar.ts';
import { refreshGridSuggestions } from './formula-entry.ts';
import { sheetEntry } from './sheet-entry.ts';
import { arrowStep, blockKeyCommand, decideSheetKey } from './sheet-keys.ts';
import { handleSuggestionKey } from './suggestion-list.ts';

export function installSheetKeys(): void {
  document.addEventListener(
    'keydown',
    (event) => {
      const cell = sheetCellAt(event.target);
      if (!cell || event.isComposing || event.keyCode === 229) return;
      if (!MODIFIERS.has(event.key)) leaveSelectedObject();
      const isLeaving = leadsOut(event, cell);
      if (!isLeaving && !handleSheetEntryKey(event, cell)) return;
      if (!isLeaving) event.preventDefault();
      event.stopImmediatePropagation();
    },
    true,
  );
  // Whatever brings letters into a cell that is only selected, they take the place of what it held; and whatever deletes there, such as
  // Ctrl+Backspace or the keyboard of a phone, empties it.
  document.addEventListener('beforeinput', (event) => {
    const cell = sheetCellAt(event.target);
    if (!cell || cell !== sheetEntry.cell || sheetEntry.mode !== 'nav') return;
    if (TYPES.test(event.inputType)) sheetEntry.begin(cell, '');
    else if (DELETES.test(event.inputType)) {
      event.preventDefault();
      applyToGridBlock('clearCells');
    }
  });
  document.addEventListener('compositionstart', ({ target }) => {
    const cell = sheetCellAt(target);
    if (cell && cell === sheetEntry.cell && sheetEntry.mode === 'nav') sheetEntry.begin(cell, '');
  });
  document.addEventListener('input', ({ target }) => {
    const cell = sheetCellAt(target);
    if (!cell || cell !== sheetEntry.cell) return;
    refreshFormulaBar(cell);
    refreshGridSuggestions(cell);
  });
}

/** Tab goes from cell to cell. After an Escape that had nothing to end it is the browser's, and leads out of the sheet. */
function leadsOut({ key, ctrlKey, metaKey, altKey }: KeyboardEvent, cell: Element): boolean {
  if (key === 'Shift') return false;
  // The keys of an input method aren't heard here: something may have been typed since.
  const isChosen = escapedIn === cell && sheetEntry.mode === 'nav';
  const isLeaving = isChosen && key === 'Tab' && !ctrlKey && !metaKey && !altKey;
  escapedIn = null;
  return isLeaving;
}

let escapedIn: Element | null = null;

export function handleSheetEntryKey(event: KeyboardEvent, cell: HTMLTableCellElement): boolean {
  const block = gridSelectionCells().length > 1;
  const isFormula = formulaEditCell === cell || (cell.textContent ?? '').trimStart().startsWith('=');
  if (sheetEntry.mode !== 'nav' && handleSuggestionKey(event)) return true;
  // In a formula, the arrows move the caret; it is done with by the same keys as any text.
  const formula = isFormula && event.key !== 'Enter' && event.key !== 'Tab';
  const decision = decideSheetKey(sheetEntry.mode, event, { block, formula });
  if ('dx' in decision) [decision.dx, decision.dy] = arrowStep(event.key, cell) ?? [decision.dx, decision.dy];
  switch (decision.kind) {
    case 'jump':
      jumpGridActive(decision.dx, decision.dy, decision.extend);
      return true;
    case 'move':
      moveGridActive(decision.dx, decision.dy, decision.extend);
      return true;
    case 'commitMove':
      sheetEntry.flush();
      if (!moveGridActive(decision.dx, decision.dy, false, cell)) arriveAtGridCell(cell);
      return true;
    case 'selectAll':
      selectWholeSheet();
      return true;
    case 'beginEdit':
      if (!blockedByReadOnly()) sheetEntry.editAt(activeGridCell ?? cell);
      return true;
    case 'clear':
      return applyToGridBlock('clearCells');
    case 'revert':
      sheetEntry.revert();
      refreshFormulaBar(cell);
      return true;
    case 'replace':
      return false;
    case 'pass':
      return sheetEntry.mode === 'nav' && restOfNavKeys(event, cell, block);
  }
}

const MODIFIERS = new Set(['Shift', 'Control', 'Alt', 'Meta']);
const TYPES = /^insert(?!FromPaste|FromDrop)/;
const DELETES = /^delete(?!By|Composition)/;

function restOfNavKeys(event: KeyboardEvent, cell: HTMLTableCellElement, block: boolean): boolean {
  const { key } = event;
  if (key === 'Tab' && !event.ctrlKey && !event.metaKey && !event.altKey) {
    // In the last column one stays: for the keys of other tables, the numbers of the rows are cells, too.
    if (!moveGridActive(event.shiftKey ? -1 : 1, 0)) arriveAtGridCell(cell);
    return true;
  }
  if (key === 'Escape') {
    if (block) arriveAtGridCell(cellToGoOnFrom() ?? cell);
    // The cell stays chosen: the arrows go on from there, and the next letter writes in it.
    else escapedIn = cell;
    return true;
  }
  const command = blockKeyCommand(event);
  // What is typed over a block goes into the cell where it began.
  if (command === 'typeOver') {
    arriveAtGridCell(activeGridCell ?? cell);
    return false;
  }
  return command !== null && applyToGridBlock(command);
}
