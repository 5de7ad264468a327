/**
 * Typing in a sheet. The selected cell is open for typing all the time, so that every keyboard and input method works; what
 * is typed first takes the place of what it held. Done with, it is one undo step.
 */

import type { UndoEntry } from '#shared/page/edit-operation.ts';
import { ENTERING_ATTR } from '#shared/page/editor-marks.ts';
import { isWrittenFormula } from '#shared/sheets/formula/written-formula.ts';
import { GRID_ATTRS } from '#shared/sheets/grid-attrs.ts';
import { __EDITOR_READONLY } from '../../core/frame/frame-state.ts';
import { performUndo, undoManager } from '../../core/history/undo-history.ts';
import { writeAt } from '../../core/input/write-at.ts';
import { editingElement, savedCaretRange } from '../../editing/session/editing-state.ts';
import { holdsOnlyFormat } from '../../editing/session/format-holder.ts';
import { startTextEditing } from '../../editing/session/text-session.ts';
import { formattedEntries } from '../../editing/toolbar/format-command.ts';
import { commitGridCell } from '../cells/commit-cell.ts';
import { textHolder } from '../cells/dom-io.ts';
import { takeOlderNumbers } from '../cells/new-amounts.ts';
import { recalcGridTable } from '../cells/recalculate.ts';
import {
  abandonSheetTxn,
  commitSheetEdit,
  noteGridShape,
  noteGrowth,
  noteSheetCells,
  openSheetTxns,
  passOverOthers,
} from '../edits/transaction.ts';
import { setFormulaEditCell } from '../selection/selection-state.ts';
import { paintTableHeads } from '../view/heads.ts';
import { isPadCell, makeReal, padTable, promoteSheetPadRows, reachOf } from '../view/pads.ts';
import type { SheetEntryMode } from './sheet-keys.ts';

export const sheetEntry = {
  mode: 'nav' as SheetEntryMode,
  cell: null as HTMLTableCellElement | null,

  /** The caret is in that cell now. What was typed in another one is done. */
  arrive(cell: HTMLTableCellElement | null): void {
    if (cell === sheetEntry.cell && cell === editingElement) return;
    // Whoever has looked something up elsewhere types on in what they had begun.
    if (cell && cell === sheetEntry.cell && sheetEntry.mode !== 'nav' && !__EDITOR_READONLY) {
      const caret = savedCaretRange?.cloneRange();
      openForTyping(cell);
      if (caret && cell.contains(caret.startContainer)) writeAt(cell, caret);
      return;
    }
    sheetEntry.flush();
    sheetEntry.cell = cell;
    if (cell && !__EDITOR_READONLY) openForTyping(cell);
  },

  /** The caret goes into the cell's text; a formula cell shows its formula. */
  editAt(cell: HTMLTableCellElement): void {
    if (__EDITOR_READONLY) return;
    sheetEntry.arrive(cell);
    open('edit');
    const formula = cell.getAttribute(GRID_ATTRS.formula);
    if (formula !== null) showFormula(cell, formula);
    caretToEnd(cell);
  },

  /** The text takes the place of what the cell held. */
  begin(cell: HTMLTableCellElement, text: string): void {
    if (__EDITOR_READONLY) return;
    sheetEntry.arrive(cell);
    open('enter');
    // Set anew, the caret would forget the look that was chosen for the first letter.
    if (!text && !cell.firstChild && cell.contains(getSelection()!.anchorNode)) return;
    const holder = textHolder(cell);
    if (text) holder.textContent = text;
    // What is typed over bold words is bold. In an emptied element the browser would write beside it.
    else if (holder !== cell && holder.textContent) {
      getSelection()?.selectAllChildren(holder);
      return;
    } else cell.replaceChildren();
    if (text.startsWith('=')) setFormulaEditCell(cell);
    caretToEnd(cell);
  },

  /** Takes what was typed. Answers whether it changed anything. */
  flush(): boolean {
    const { cell, mode } = sheetEntry;
    if (!cell || mode === 'nav') return false;
    const table = cell.closest('table');
    if (table) passOverOthers(table, cell);
    close(cell);
    if (table) return commitTyped(table, cell, mode === 'enter');
    // Others have deleted its row, and the next entry is one of its own.
    for (const [from, { noted }] of openSheetTxns) if (noted.has(cell)) abandonSheetTxn(from);
    return false;
  },

  /** The page is left or written: what was typed so far goes along. Whoever stays types on in it. */
  tell(): void {
    const { cell, mode } = sheetEntry;
    if (!cell || mode === 'nav') return;
    const typed = cell.textContent ?? '';
    const { anchorNode, anchorOffset } = getSelection()!;
    const isInside = anchorNode instanceof Text && cell.contains(anchorNode) && anchorNode.data === typed;
    const [earlier, last] = [toldSteps, undoManager.undoStack.at(-1)];
    sheetEntry.flush();
    if (!cell.isConnected) return;
    open(mode);
    const step = undoManager.undoStack.at(-1);
    toldSteps = step && step !== last ? [...earlier, step] : earlier;
    // A formula shows its result now, and a number its format.
    if (cell.textContent === typed) return;
    if (typed.trim().startsWith('=')) showFormula(cell, typed);
    else textHolder(cell).textContent = typed;
    if (isInside) getSelection()!.collapse(textHolder(cell).firstChild, anchorOffset);
    else caretToEnd(cell);
  },

  /** Gives the typing up: the cell is as it was. */
  revert(): void {
    const { cell, mode } = sheetEntry;
    const table = cell?.closest('table');
    if (!cell || !table || mode === 'nav') return;
    close(cell);
    cell.innerHTML = before;
    abandonSheetTxn(table);
    takeBackTold(toldSteps.splice(0));
    if (cell.isConnected) caretToEnd(cell);
  },
};

/** What was told of a text that is given up is taken back, too, unless something else has been done since. Oldest first. */
export function takeBackTold(steps: readonly UndoEntry[]): void {
  for (const step of steps.toReversed()) if (step === undoManager.undoStack.at(-1)) performUndo();
}

/** Runs whenever a text is done with or given up. */
export function whenEntryEnds(follow: () => void): void {
  ended.push(follow);
}

/** Types a text into a cell and is done with it. */
export function commitSheetEntry(cell: HTMLTableCellElement, text: string): void {
  sheetEntry.begin(cell, text);
  sheetEntry.flush();
}

export function caretToEnd(cell: HTMLElement): void {
  const selection = getSelection();
  selection?.selectAllChildren(cell);
  selection?.collapseToEnd();
}

/** What the cell held when the typing began, or what others have put into it since. */
let before = '';
/** What has been told of the open text, oldest first. */
let toldSteps: UndoEntry[] = [];
const ended: (() => void)[] = [];

function open(mode: SheetEntryMode): void {
  const cell = sheetEntry.cell;
  const table = cell?.closest('table');
  if (!cell || !table) return;
  if (sheetEntry.mode === 'nav') {
    before = holdsOnlyFormat(cell) ? '' : cell.innerHTML;
    toldSteps = [];
    formattedEntries.delete(cell);
    if (isPadCell(cell)) noteGrowth(table, cell);
    else noteSheetCells(table, [cell]);
  }
  sheetEntry.mode = mode;
  if (!cell.hasAttribute(ENTERING_ATTR)) cell.setAttribute(ENTERING_ATTR, before);
}

function close(cell: HTMLTableCellElement): void {
  sheetEntry.mode = 'nav';
  before = cell.getAttribute(ENTERING_ATTR) ?? before;
  cell.removeAttribute(ENTERING_ATTR);
  setFormulaEditCell(null);
  for (const follow of ended) follow();
}

function commitTyped(table: HTMLTableElement, cell: HTMLTableCellElement, isAnew: boolean): boolean {
  // The browser leaves a line break in a cell that was emptied.
  if (!(cell.textContent ?? '').trim() && cell.firstChild) cell.replaceChildren();
  keepLook(cell);
  // Japanese and Chinese keyboards write a wide sign.
  if (/^\s*＝/.test(cell.textContent ?? ''))
    textHolder(cell).textContent = cell.textContent!.replace('＝', '=');
  const typed = (cell.textContent ?? '').trim();
  const reach = isWrittenFormula(typed) ? reachOf(table, typed) : null;
  if (reach) {
    // The step begins before the typing.
    const written = cell.innerHTML;
    cell.innerHTML = before;
    noteGridShape(table);
    cell.innerHTML = written;
    makeReal(table, reach);
  }
  const hasGrown = promoteSheetPadRows(cell) || reach !== null;
  // Nothing more than the text is behind an amount that has no number beside it.
  const isTaken = isAnew && !cell.hasAttribute(GRID_ATTRS.value);
  if (cell.hasAttribute(GRID_ATTRS.formula) || isTaken || !readsAsBefore(cell)) commitGridCell(cell);
  if (takeOlderNumbers(table, [cell]) || hasGrown) recalcGridTable(table);
  // The last spare column has been taken.
  const isAtEnd = !cell.nextElementSibling;
  if (isAtEnd) padTable(table, 0);
  if (isAtEnd || reach) paintTableHeads(table);
  return commitSheetEdit(table, 'Grid');
}

/** What a cell shows may be less than it holds: 1.3 for 1.256. Whoever has only looked at it has typed no other number. */
function readsAsBefore(cell: HTMLTableCellElement): boolean {
  const was = cell.cloneNode(false) as HTMLTableCellElement;
  was.innerHTML = before;
  return was.textContent === cell.textContent;
}

/** The browser makes other elements of what was bold or red. What the person has changed of it stays. */
function keepLook(cell: HTMLTableCellElement): void {
  if (formattedEntries.has(cell)) return;
  const words = cell.textContent ?? '';
  const was = cell.cloneNode(false) as HTMLTableCellElement;
  was.innerHTML = before;
  const holder = textHolder(was);
  if (!words || holder === was || (cell.firstElementChild && textHolder(cell) === cell)) return;
  holder.textContent = words;
  if (cell.innerHTML !== was.innerHTML) cell.replaceChildren(...was.childNodes);
}

function showFormula(cell: HTMLTableCellElement, formula: string): void {
  textHolder(cell).textContent = formula;
  setFormulaEditCell(cell);
}

function openForTyping(cell: HTMLTableCellElement): void {
  startTextEditing(cell, { quiet: true, keepCaret: true });
  writeAt(cell);
  caretToEnd(cell);
}
