/**
 * Blocks of cells in the tables of documents. A press that is drawn over several cells selects them, and so does Shift with
 * an arrow where the words of a cell end; the caret stays in the cell where the block began. Everything else in a
 * document's table is text as anywhere.
 */
import { __EDITOR_READONLY } from '../../core/frame/frame-state.ts';
import { elementOf, isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { suggestingAs } from '../../editing/review/suggestions.ts';
import { neighbourCell } from '../cells/ranges.ts';
import { caretToEnd } from '../entry/sheet-entry.ts';
import { arrowStep, blockKeyCommand } from '../entry/sheet-keys.ts';
import { applyToGridBlock } from './block.ts';
import { clearGridSelection, gridSelectionCells, setGridSelection } from './grid-selection.ts';
import { FILL_HANDLE_ATTR } from './overlay.ts';
import { gridSelAnchor, gridSelFocus, setGridSelDragging } from './selection-state.ts';

export function installDocumentBlocks(): void {
  document.addEventListener('mousedown', onPress, true);
  document.addEventListener('mousemove', onDraw, true);
  addEventListener('mouseup', onRelease, true);
  document.addEventListener('keydown', onKey, true);
  document.addEventListener('selectionchange', () => {
    const block = isDrawn ? null : documentBlock();
    const cell = block && documentCellAt(getSelection()?.anchorNode);
    if (block && getSelection()?.rangeCount && !block.includes(cell!)) clearGridSelection();
  });
}

/** The selected cells of a document's table; null unless there are several. */
export function documentBlock(): HTMLTableCellElement[] | null {
  if (!gridSelAnchor?.closest('[data-lx-doc-tab]')) return null;
  const cells = gridSelectionCells();
  return cells.length > 1 ? cells : null;
}

/** The cell of a document's table that holds a node. */
export function documentCellAt(node: Node | EventTarget | null | undefined): HTMLTableCellElement | null {
  const cell = elementOf(node)?.closest<HTMLTableCellElement>('[data-lx-doc-tab] :is(td, th)') ?? null;
  return cell?.closest('table') && !isOverlayElement(cell) ? cell : null;
}

/** Runs now, or when the mouse is released: what moves under it would be taken for a stroke over cells. */
export function afterPress(run: () => void): void {
  if (isPressed) addEventListener('mouseup', () => setTimeout(run), { once: true });
  else run();
}

let isPressed = false;
let pressed: HTMLTableCellElement | null = null;
let isDrawn = false;

function onPress(event: MouseEvent): void {
  isPressed = true;
  const isHandle = elementOf(event.target)?.hasAttribute(FILL_HANDLE_ATTR);
  if (event.button !== 0 || isHandle || isTextOnly()) return;
  const cell = documentCellAt(event.target);
  const from = event.shiftKey ? documentCellAt(getSelection()?.anchorNode) : null;
  if (cell && from && from !== cell && areTogether(from, cell)) {
    event.preventDefault();
    event.stopPropagation();
    select(from, cell);
    return;
  }
  if (documentBlock()) clearGridSelection();
  pressed = cell;
}

function onDraw(event: MouseEvent): void {
  const over = pressed && event.buttons === 1 ? documentCellAt(event.target) : null;
  if (!pressed || !over || !areTogether(pressed, over) || (over === pressed && !isDrawn)) return;
  event.preventDefault();
  if (!isDrawn) setGridSelDragging(true);
  isDrawn = true;
  if (over !== gridSelFocus) setGridSelection(pressed, over);
  // The words between two cells are not what is meant.
  getSelection()?.collapse(pressed, 0);
}

function onRelease(): void {
  isPressed = false;
  const from = pressed;
  pressed = null;
  if (!isDrawn || !from) return;
  setGridSelDragging(false);
  // The browser has its own say about the release first.
  setTimeout(() => {
    isDrawn = false;
    if (from.isConnected && gridSelFocus) select(from, gridSelFocus);
  });
}

function onKey(event: KeyboardEvent): void {
  const hasCommand = event.ctrlKey || event.metaKey || event.altKey;
  const block = documentBlock();
  const from = block ? gridSelFocus : documentCellAt(getSelection()?.focusNode);
  const step = event.shiftKey && !hasCommand && from ? arrowStep(event.key, from) : undefined;
  if (step && !isTextOnly()) {
    const next = from && (block || isAtEdge(from, step)) ? neighbourCell(from, ...step) : null;
    if (next) select(block ? gridSelAnchor! : from!, next);
    if (next || block) take(event);
    return;
  }
  if (!block || MODIFIERS.has(event.key)) return;
  const command = event.isComposing ? 'typeOver' : blockKeyCommand(event);
  if (command && command !== 'typeOver') {
    if (applyToGridBlock(command)) take(event);
    return;
  }
  if (hasCommand) return;
  const anchor = gridSelAnchor!;
  clearGridSelection();
  // What is typed takes the place of what the first cell held.
  if (command) getSelection()?.selectAllChildren(anchor);
  else if (event.key === 'Escape') take(event);
}

/** What is suggested is struck or added letter by letter, never a cell at a time. */
function isTextOnly(): boolean {
  return __EDITOR_READONLY || suggestingAs !== null;
}

const MODIFIERS = new Set(['Shift', 'Control', 'Alt', 'Meta']);

function take(event: Event): void {
  event.preventDefault();
  event.stopImmediatePropagation();
}

function select(from: HTMLTableCellElement, to: HTMLTableCellElement): void {
  caretToEnd(from);
  if (from === to) clearGridSelection();
  else setGridSelection(from, to);
}

function areTogether(one: Element, other: Element): boolean {
  return one.closest('table') === other.closest('table');
}

/** Whether the selection can't go on in the cell's words in that direction. */
function isAtEdge(cell: HTMLTableCellElement, [dx, dy]: readonly [dx: number, dy: number]): boolean {
  const { focusNode, focusOffset } = getSelection()!;
  const rest = document.createRange();
  rest.selectNodeContents(cell);
  const words = rest.getBoundingClientRect();
  if (dx < 0 || dy < 0) rest.setEnd(focusNode!, focusOffset);
  else rest.setStart(focusNode!, focusOffset);
  if (dx || !rest.toString()) return !rest.toString();
  // Another line of the cell lies there.
  rest.collapse(dy > 0);
  const line = rest.getClientRects()[0];
  if (!line) return true;
  return dy > 0 ? line.bottom + line.height / 2 > words.bottom : line.top - line.height / 2 < words.top;
}
