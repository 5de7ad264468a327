/**
 * Formulas in the tables of a document. The text of a document is written in as ever; a cell that is left with a formula in
 * it shows the result, and the other formulas of its table follow. A double click or F2 shows the formula again.
 */
import { looksLikeFormula } from '#shared/sheets/formula/formula-text.ts';
import { GRID_ATTRS } from '#shared/sheets/grid-attrs.ts';
import { __EDITOR_READONLY } from '../../core/frame/frame-state.ts';
import { changeAsStep } from '../../editing/session/text-session.ts';
import { commitGridCell } from '../cells/commit-cell.ts';
import { afterPress, documentCellAt } from '../selection/document-blocks.ts';
import { setFormulaEditCell } from '../selection/selection-state.ts';
import { isFormulaBarFocused, refreshFormulaBar } from './formula-bar.ts';
import { caretToEnd } from './sheet-entry.ts';

export function installDocumentGrids(): void {
  document.addEventListener('selectionchange', () => {
    // Its words are those of the cell in hand.
    if (isFormulaBarFocused()) return;
    const cell = documentCellAt(getSelection()?.anchorNode);
    if (cell === active) return;
    const left = active;
    active = cell;
    if (left?.isConnected) leave(left);
    if (left || cell) afterPress(() => refreshFormulaBar(active));
  });
  document.addEventListener('input', () => {
    hasTyped = active !== null;
    if (active) refreshFormulaBar(active);
  });
  document.addEventListener(
    'keydown',
    (event) => {
      if (event.key === 'F2' && active && showFormula(active)) event.preventDefault();
    },
    true,
  );
}

/** Answers whether there was a formula to show. */
export function showFormula(cell: HTMLTableCellElement): boolean {
  const formula = cell.getAttribute(GRID_ATTRS.formula);
  if (formula === null || __EDITOR_READONLY) return false;
  changeAsStep('Grid', () => {
    cell.textContent = formula;
  });
  setFormulaEditCell(cell);
  hasTyped = true;
  caretToEnd(cell);
  return true;
}

let active: HTMLTableCellElement | null = null;
let hasTyped = false;

function leave(cell: HTMLTableCellElement): void {
  const isGrid = cell.closest('table')?.hasAttribute(GRID_ATTRS.grid);
  if (!hasTyped || __EDITOR_READONLY || (!isGrid && !looksLikeFormula(cell.textContent))) return;
  hasTyped = false;
  setFormulaEditCell(null);
  changeAsStep('Grid', () => void commitGridCell(cell));
}
