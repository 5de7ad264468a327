/**
 * The bar over a sheet that names the cell in hand and shows what it really holds: its formula, or its text. What is typed
 * there goes into the cell with Enter. In a document it floats above a table that calculates, while the caret is in it.
 */
import type { UndoEntry } from '#shared/page/edit-operation.ts';
import { GRID_ATTRS } from '#shared/sheets/grid-attrs.ts';
import { __EDITOR_READONLY } from '../../core/frame/frame-state.ts';
import { chromeElement } from '../../core/frame/runtime-chrome.ts';
import { undoManager } from '../../core/history/undo-history.ts';
import { writeAt } from '../../core/input/write-at.ts';
import { tkRoot } from '../../core/tool-kit/tool-elements.ts';
import { tr } from '../../core/tool-kit/tool-strings.ts';
import { defineToolCss, tkCss } from '../../core/tool-kit/tool-styles.ts';
import { editingElement } from '../../editing/session/editing-state.ts';
import { changeAsStep, startTextEditing, typedByRuntime } from '../../editing/session/text-session.ts';
import { commitGridCell } from '../cells/commit-cell.ts';
import { textHolder } from '../cells/dom-io.ts';
import { rangeBetween } from '../cells/ranges.ts';
import { addressMapOf } from '../cells/table-views.ts';
import { gridSelectionCells, setGridSelection } from '../selection/grid-selection.ts';
import { formulaEditCell, gridSelAnchor, gridSelFocus } from '../selection/selection-state.ts';
import { reserveFormulaBarSpace } from './bar-space.ts';
import { commitSheetEntry, sheetEntry, takeBackTold } from './sheet-entry.ts';

export const BAR_PX = 34;

/** `move` is 1 after Enter, which goes on to the cell below, and 0 after Escape. */
export function whenBarIsDone(follow: (cell: HTMLTableCellElement, move: 0 | 1) => void): void {
  done = follow;
}

/** Without a cell it stays on the sheet's first one. */
export function refreshFormulaBar(cell: Element | null): void {
  const shown = (cell as HTMLTableCellElement | null) ?? sheetIdleCell();
  if (shown !== held && hasTyped) {
    const { cell: caretCell } = sheetEntry;
    takeBarText();
    if (caretCell?.isConnected) sheetEntry.arrive(caretCell);
  }
  const isDocked = shown?.closest('[data-lx-sheet-tab]') != null;
  const table = shown?.closest('table');
  following = !isDocked && table?.matches(`[data-lx-doc-tab] [${GRID_ATTRS.grid}]`) ? table : null;
  reserveFormulaBarSpace(following);
  if (!shown || !(isDocked || following)) {
    if (bar) bar.root.hidden = true;
    return;
  }
  if (isDocked && !gridSelAnchor?.isConnected) setGridSelection(shown);
  if (!bar?.root.isConnected) bar = build();
  const { root, input } = bar;
  held = shown;
  // It may have been built before the texts of the person's language were here.
  for (const el of [root, input]) el.ariaLabel = tr('toolDialogs.grid.formulaBar');
  root.hidden = false;
  root.toggleAttribute('data-docked', isDocked);
  if (isDocked) tkCss(root, { top: '', left: '', width: '' });
  else placeFloatingBar();
  setFormulaBarRef(selectionRefFor(shown));
  const content = contentOf(shown);
  if (!(isFormulaBarFocused() && hasTyped) && input.value !== content) input.value = content;
  input.readOnly = __EDITOR_READONLY;
}

export function setFormulaBarRef(text: string): void {
  if (bar) bar.reference.textContent = text;
}

/** After each change of the selection. */
export function followSelectedBlock(): void {
  if (held?.isConnected && bar && !bar.root.hidden) setFormulaBarRef(selectionRefFor(held));
}

/** Whoever leaves the bar for another cell is done with what they typed, as in a cell. */
export function takeBarText(): void {
  if (!hasTyped || !bar) return;
  noteTyped(false);
  if (held?.isConnected && !__EDITOR_READONLY) commit(held, bar.input.value);
}

/** A press on the cell that was open before: there, one types on in what was written in the bar. Answers whether it was one. */
export function goBackToCell(_: PointerEvent, cell: HTMLTableCellElement): boolean {
  if (!hasTyped || cell !== held || cell !== sheetEntry.cell || sheetEntry.mode === 'nav') return false;
  const { value } = bar!.input;
  noteTyped(false);
  sheetEntry.begin(cell, value);
  sheetEntry.mode = 'edit';
  typedByRuntime(cell, 'insertText');
  return true;
}

/** The page is left or written: what was typed so far goes into its cell. Whoever stays types on in the bar. */
export function tellBarText(): void {
  if (!hasTyped || !bar) return;
  const { input } = bar;
  const { value, selectionStart, selectionEnd } = input;
  const [earlier, last] = [toldSteps, undoManager.undoStack.at(-1)];
  takeBarText();
  const step = undoManager.undoStack.at(-1);
  toldSteps = step && step !== last ? [...earlier, step] : earlier;
  input.value = value;
  input.setSelectionRange(selectionStart, selectionEnd);
  writeAt(input);
  taken = value;
  noteTyped(true);
}

/** Runs whenever something is typed there, and when that is done with or given up. */
export function whenBarIsTypedIn(follow: () => void): void {
  followTyping.push(follow);
}

/** Puts a text into the bar for the person who is typing there. It is no more in the cell than theirs. */
export function typeInBar(text: string, caret: number): void {
  if (!bar) return;
  bar.input.value = text;
  bar.input.setSelectionRange(caret, caret);
  noteTyped(true);
}

/** What has been typed there, and for which cell. */
export function typedInBar(): { cell: HTMLTableCellElement; input: HTMLInputElement } | null {
  return hasTyped && held && bar ? { cell: held, input: bar.input } : null;
}

/** The same, unless the cell has taken it while the person stayed in the bar. */
export function untakenInBar(): ReturnType<typeof typedInBar> {
  const typed = typedInBar();
  return typed?.input.value === taken ? null : typed;
}

export function isFormulaBarFocused(): boolean {
  return bar !== null && document.activeElement === bar.input;
}

/** What a shown sheet has in hand while the caret is elsewhere. */
export function sheetIdleCell(): HTMLTableCellElement | null {
  const tab =
    document.querySelector('[data-lx-sheet-tab][data-lxp-on-stage]') ??
    document.querySelector('[data-lx-sheet-tab]');
  if (!tab) return null;
  if (gridSelFocus && tab.contains(gridSelFocus)) return gridSelFocus;
  const table = tab.querySelector<HTMLTableElement>(':scope > table');
  return table ? (addressMapOf(table).at[0]?.[0] ?? null) : null;
}

/** The block that a cell lies in, or the cell's own place. */
export function selectionRefFor(cell: HTMLTableCellElement | null): string {
  if (!cell) return '';
  const isInBlock =
    gridSelAnchor !== gridSelFocus && gridSelAnchor && gridSelFocus && gridSelectionCells().includes(cell);
  return (isInBlock ? rangeBetween(gridSelAnchor!, gridSelFocus!) : rangeBetween(cell, cell)) ?? '';
}

/** Above the table; once that has gone out of sight, at the top of the window for as long as the table is there. */
function placeFloatingBar(): void {
  const table = following?.isConnected ? following.getBoundingClientRect() : null;
  if (!table || !bar || bar.root.hidden) return;
  const top = Math.min(Math.max(4, table.top - BAR_PX - 4), table.bottom - BAR_PX - 4);
  const px = { top, left: table.left, width: table.width };
  tkCss(bar.root, Object.fromEntries(Object.entries(px).map(([side, at]) => [side, `${Math.round(at)}px`])));
}

let following: HTMLTableElement | null = null;

interface Bar {
  root: HTMLElement;
  reference: HTMLElement;
  input: HTMLInputElement;
}

let bar: Bar | null = null;
let held: HTMLTableCellElement | null = null;
/** Something stands in the bar that its cell doesn't hold yet. */
let hasTyped = false;
/** What its cell has taken of that already. */
let taken: string | null = null;
/** The steps by which it did, oldest first. */
let toldSteps: readonly UndoEntry[] = [];
const followTyping: (() => void)[] = [];
let done: (cell: HTMLTableCellElement, move: 0 | 1) => void = () => {};

function noteTyped(has: boolean): void {
  hasTyped = has;
  if (!has) [taken, toldSteps] = [null, []];
  for (const follow of followTyping) follow();
}

/** Of an open cell, what is being typed there: it can be gone on with in the bar. */
function contentOf(cell: Element): string {
  const isOpen = cell === formulaEditCell || (cell === sheetEntry.cell && sheetEntry.mode !== 'nav');
  return (isOpen ? null : cell.getAttribute(GRID_ATTRS.formula)) ?? inOneLine(cell);
}

/** The words of two lines stay apart. */
function inOneLine(cell: Element): string {
  if (!cell.querySelector('br')) return cell.textContent ?? '';
  const copy = cell.cloneNode(true) as Element;
  for (const br of copy.querySelectorAll('br')) if (br.nextSibling) br.replaceWith(' ');
  return copy.textContent ?? '';
}

function build(): Bar {
  defineToolCss('grid-bar', LOOK);
  const root = tkRoot('lxk-gridbar', 'grid-formula-bar');
  const reference = chromeElement('span', 'grid-formula-ref');
  const mark = chromeElement('span', 'grid-formula-fx');
  const input = chromeElement('input', 'grid-formula-input');
  reference.className = 'lxk-grid-ref';
  mark.className = 'lxk-grid-fx';
  input.className = 'lxk-grid-input';
  mark.textContent = 'fx';
  mark.setAttribute('aria-hidden', 'true');
  root.setAttribute('role', 'group');
  addEventListener('scroll', () => following && requestAnimationFrame(placeFloatingBar), {
    capture: true,
    passive: true,
  });
  root.dir = 'ltr';
  input.spellcheck = false;
  input.autocomplete = 'off';
  input.addEventListener('keydown', onKey);
  input.addEventListener('input', () => noteTyped(true));
  root.addEventListener('mousedown', (event) => {
    if (event.target === input) return;
    event.preventDefault();
    input.focus();
    input.setSelectionRange(input.value.length, input.value.length);
  });
  root.append(reference, mark, input);
  document.body.append(root);
  return { root, reference, input };
}

/** No key that is typed here reaches the page. */
function onKey(event: KeyboardEvent): void {
  event.stopPropagation();
  if (event.isComposing || !held || (event.key !== 'Enter' && event.key !== 'Escape')) return;
  event.preventDefault();
  const { input } = bar!;
  const told = toldSteps;
  noteTyped(false);
  input.blur();
  const isTaken = event.key === 'Enter' && !__EDITOR_READONLY;
  if (isTaken && input.value !== contentOf(held)) commit(held, input.value);
  if (event.key === 'Escape') {
    // It may have been begun in the cell itself.
    if (sheetEntry.cell === held) sheetEntry.revert();
    takeBackTold(told);
  }
  done(held, isTaken ? 1 : 0);
}

function commit(cell: HTMLTableCellElement, text: string): void {
  if (!following) {
    commitSheetEntry(cell, text);
    return;
  }
  // While the bar has the keyboard, nothing is open for typing.
  const tab = cell.closest<HTMLElement>('[data-lx-doc-tab]')!;
  if (editingElement !== tab) startTextEditing(tab, { quiet: true, keepCaret: true });
  changeAsStep('Grid', () => {
    textHolder(cell).textContent = text;
    commitGridCell(cell);
  });
}

const LOOK = `
.lxk-gridbar {
  position: fixed;
  inset: 0 0 auto;
  z-index: 30;
  display: flex;
  align-items: center;
  box-sizing: border-box;
  height: ${BAR_PX}px;
  border-bottom: 1px solid var(--ds-line-strong);
  background: var(--ds-paper);
  color: var(--ds-ink);
  font: 13px/18px var(--ds-font);
}
.lxk-gridbar[hidden] { display: none; }
.lxk-gridbar:not([data-docked]) {
  inset: auto;
  border: 1px solid var(--ds-line-strong);
  border-radius: var(--ds-radius);
  box-shadow: var(--ds-shadow-1);
}
.lxk-grid-ref {
  flex: none;
  box-sizing: border-box;
  width: 84px;
  padding: 0 10px;
  overflow: hidden;
  border-right: 1px solid var(--ds-line-strong);
  font-weight: 600;
  font-variant-numeric: tabular-nums;
  text-align: center;
  text-overflow: ellipsis;
}
.lxk-grid-fx { flex: none; padding: 0 10px; color: var(--ds-ink-3); font-style: italic; }
.lxk-grid-input {
  flex: 1;
  min-width: 0;
  height: 100%;
  padding: 0 8px 0 0;
  border: 0;
  outline: 0;
  background: none;
  color: inherit;
  font: inherit;
}`;
