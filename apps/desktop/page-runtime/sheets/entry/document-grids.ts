/**
 * Formulas in the tables of a document. The text of a document is written in as ever; a cell that is left with a formula in
 * it shows the result, and the other formulas of its table follow. A double click or F2 shows the formula again. While one is
 * typed, the cell has the help and the keys of a sheet's.
 */
import { isWrittenFormula } from '#shared/sheets/formula/written-formula.ts';
import { GRID_ATTRS } from '#shared/sheets/grid-attrs.ts';
import { sendContentChanged } from '../../core/frame/content-report.ts';
import { __EDITOR_READONLY } from '../../core/frame/frame-state.ts';
import { onHostMessage } from '../../core/frame/host-link.ts';
import { afterHistoryStep } from '../../core/history/undo-history.ts';
import { buildCssSelector } from '../../core/identity/element-selectors.ts';
import { suggestingAs } from '../../editing/review/suggestions.ts';
import { besideTyping, changeAsStep } from '../../editing/session/text-session.ts';
import { commitGridCell } from '../cells/commit-cell.ts';
import { takeNewAmounts } from '../cells/new-amounts.ts';
import { neighbourCell } from '../cells/ranges.ts';
import { recalcGridTable } from '../cells/recalculate.ts';
import { passOverClick } from '../pointer/passed-click.ts';
import { afterPress, documentCellAt } from '../selection/document-blocks.ts';
import { formulaEditCell, setFormulaEditCell } from '../selection/selection-state.ts';
import { isFormulaBarFocused, refreshFormulaBar } from './formula-bar.ts';
import {
  beginFormulaRangeDrag,
  endFormulaHelp,
  formulaInBar,
  refreshGridSuggestions,
} from './formula-entry.ts';
import { caretToEnd } from './sheet-entry.ts';
import { handleSuggestionKey } from './suggestion-list.ts';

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
  document.addEventListener(
    'beforeinput',
    () => {
      if (active && !isAuthoring(active)) held = active.innerHTML;
    },
    true,
  );
  document.addEventListener('input', () => {
    hasTyped = active !== null;
    if (!active) return;
    refreshFormulaBar(active);
    if (suggestingAs === null && !__EDITOR_READONLY && (formulaEditCell || isAuthoring(active)))
      refreshGridSuggestions(active);
  });
  document.addEventListener('keydown', onKey, true);
  document.addEventListener('pointerdown', onPress, true);
  document.addEventListener('mousedown', onThirdPress, true);
  // Vyr may have changed a figure, or an undo has taken that back.
  for (const channel of ['apply-ai-edit-done', 'apply-ai-range-edit'] as const)
    onHostMessage(channel, () => void setTimeout(followFigures));
  afterHistoryStep(() => void setTimeout(followFigures));
}

/** The results of all tables follow their cells. That is no edit of the person's. */
export function followFigures(): void {
  const tables = document.querySelectorAll<HTMLTableElement>(
    `[data-lx-doc-tab] table[${GRID_ATTRS.grid}]:has([${GRID_ATTRS.formula}])`,
  );
  if (!tables.length || __EDITOR_READONLY || formulaEditCell) return;
  // What is just being typed counts once the person leaves the cell.
  const typedIn = hasTyped ? active : null;
  const changed = besideTyping(() =>
    [...tables].filter((table) => {
      const hasTaken = takeNewAmounts(table, typedIn);
      return recalcGridTable(table, typedIn) || hasTaken;
    }),
  );
  if (changed.length) sendContentChanged(buildCssSelector(changed[0]!), { elements: changed, machine: true });
}

/** Answers whether there was a formula to show. */
export function showFormula(cell: HTMLTableCellElement): boolean {
  const formula = cell.getAttribute(GRID_ATTRS.formula);
  // What is just being typed would give way to what the cell held before.
  const isTyped = formulaEditCell?.isConnected || formulaInBar() !== null;
  if (formula === null || isTyped || __EDITOR_READONLY) return false;
  held = cell.innerHTML;
  changeAsStep('Grid', () => {
    cell.textContent = formula;
  });
  hasTyped = true;
  caretToEnd(cell);
  refreshGridSuggestions(cell);
  return true;
}

let active: HTMLTableCellElement | null = null;
let hasTyped = false;
/** What the cell in hand held before a formula was typed into it. */
let held = '';

function isAuthoring(cell: Element): boolean {
  return (cell.textContent ?? '').trimStart().startsWith('=');
}

function onKey(event: KeyboardEvent): void {
  const cell = active;
  if (!cell || event.isComposing || __EDITOR_READONLY) return;
  const isTaken =
    event.key === 'F2' && formulaEditCell !== cell
      ? showFormula(cell)
      : formulaEditCell === cell && (handleSuggestionKey(event) || endByKey(event, cell));
  if (!isTaken) return;
  event.preventDefault();
  event.stopImmediatePropagation();
}

/** Enter takes the formula and goes on below; Escape gives the cell back what it held. */
function endByKey({ key, shiftKey }: KeyboardEvent, cell: HTMLTableCellElement): boolean {
  if (key === 'Escape') {
    hasTyped = false;
    endEntry();
    changeAsStep('Grid', () => {
      cell.innerHTML = held;
    });
    caretToEnd(cell);
    refreshFormulaBar(cell);
    return true;
  }
  if (key !== 'Enter' || shiftKey) return false;
  leave(cell);
  caretToEnd(neighbourCell(cell, 0, 1) ?? cell);
  return true;
}

function onPress(event: PointerEvent): void {
  const isAsked = formulaEditCell !== null || formulaInBar() !== null;
  const cell = isAsked && event.button === 0 ? documentCellAt(event.target) : null;
  if (cell && event.pointerType !== 'touch' && beginFormulaRangeDrag(event, cell))
    addEventListener('pointerup', passOverClick, { once: true, capture: true });
}

/** The second press has opened a formula, and its column may have grown: the third one is about that, wherever the rows stand by now. */
function onThirdPress(event: MouseEvent): void {
  if (event.detail !== 3 || event.button !== 0 || !formulaEditCell?.isConnected || formulaEditCell !== active)
    return;
  event.preventDefault();
  event.stopImmediatePropagation();
  addEventListener('mouseup', passOverClick, { once: true, capture: true });
  getSelection()!.selectAllChildren(formulaEditCell);
}

function leave(cell: HTMLTableCellElement): void {
  endEntry();
  const table = cell.closest('table');
  const isGrid = table?.hasAttribute(GRID_ATTRS.grid);
  if (!table || !hasTyped || __EDITOR_READONLY || (!isGrid && !isWrittenFormula(cell.textContent))) return;
  hasTyped = false;
  const typed = cell.innerHTML;
  const isOver = cell.hasAttribute(GRID_ATTRS.formula) && !isAuthoring(cell);
  // Once this is taken back, the formula shows its result again: the step has to bring what was typed in its place.
  if (isOver) besideTyping(() => recalcGridTable(table));
  changeAsStep('Grid', () => {
    if (isOver) cell.innerHTML = typed;
    const hasTaken = takeNewAmounts(table, cell);
    commitGridCell(cell);
    if (hasTaken) recalcGridTable(table);
  });
}

function endEntry(): void {
  if (!formulaEditCell) return;
  setFormulaEditCell(null);
  endFormulaHelp();
}
