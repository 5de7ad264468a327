/**
 * A size that is typed into a field of the shell, and left by a press into the page, is meant for what was chosen when the keyboard went
 * to the field. The press has chosen something else by then, and there the person stays.
 */
import { SIZE_WHERE_LEFT, type ToolbarAction } from '#shared/frame/toolbar-action.ts';
import { caretTextOffset, placeCaretAtTextOffset } from '../../core/collaboration/caret-places.ts';
import { blockedByReadOnly } from '../../core/locks/read-only.ts';
import { multiSelectedElements } from '../../core/multi-selection/selected-elements.ts';
import { selectedElement } from '../../core/selection/selected-element.ts';
import { matchPlaces } from '../review/match-select.ts';
import { editingElement, savedRange } from '../session/editing-state.ts';
import { isCaretTextHost } from '../session/text-hosts.ts';
import { besideTyping, changeAsStep, changesAsOneStep } from '../session/text-session.ts';
import { grids } from '../tables/grid-neighbour.ts';
import { applyToolbarAction, type ToolbarCommands } from './dispatcher.ts';
import { formatWhole, styleWords } from './format-command.ts';
import { queryFormattingState } from './formatting-report.ts';

interface Choice {
  elements: readonly Element[];
  /** Those that were selected in them, if any. */
  words: Range | null;
  /** All places of the same words, when they were selected together. */
  matches: readonly (() => Range | null)[];
  /** Those of a selected block. */
  cells: HTMLTableCellElement[];
  /** Somebody has pressed into the page since. */
  isOver: boolean;
}

let left: Choice | null = null;

export function installSizeWhereLeft(): void {
  addEventListener('blur', () => {
    const open = editingElement ?? selectedElement;
    const elements = multiSelectedElements.length > 1 ? [...multiSelectedElements] : open ? [open] : [];
    const selection = getSelection();
    const words = selection && !selection.isCollapsed ? selection.getRangeAt(0) : savedRange;
    const cells = grids.gridSelectionCells();
    left = { elements, words: words?.cloneRange() ?? null, matches: matchPlaces(), cells, isOver: false };
  });
  addEventListener('pointerdown', () => left && (left.isOver = true), true);
}

export const SIZE_COMMANDS: ToolbarCommands = { [SIZE_WHERE_LEFT]: sizeWhereLeft };

function sizeWhereLeft({ value = '' }: ToolbarAction): void {
  if (!left?.isOver) {
    applyToolbarAction({ command: 'fontSize', value });
    return;
  }
  const { elements, words, matches, cells: block } = left;
  // The next size is for what is chosen then, also where the press has left the keyboard in the shell.
  left = null;
  if (blockedByReadOnly()) return;
  const cells = block.filter(({ isConnected }) => isConnected);
  if (cells.length > 1) {
    grids.applyToGridBlock('fontSize', value, cells);
    queryFormattingState();
    return;
  }
  if (matches.length > 1 && editingElement && isCaretTextHost(editingElement)) {
    sizeMatches(editingElement, matches, value);
    queryFormattingState();
    return;
  }
  changesAsOneStep('fontSize', () => {
    for (const el of elements) if (el.isConnected) sizeIn(el as HTMLElement, words, value);
  });
  queryFormattingState();
}

function sizeMatches(text: HTMLElement, places: Choice['matches'], value: string): void {
  const caret = caretTextOffset(text);
  changeAsStep('fontSize', () => {
    for (const place of places) {
      const words = place();
      if (words && text.contains(words.commonAncestorContainer)) styleWords(words, 'fontSize', value);
    }
  });
  if (caret !== null) placeCaretAtTextOffset(text, caret);
}

function sizeIn(el: HTMLElement, words: Range | null, value: string): void {
  const isChosen = words && !words.collapsed && el.contains(words.commonAncestorContainer);
  // At a bare caret it was for the next letter, which is written elsewhere now.
  if (!isChosen && isCaretTextHost(el)) return;
  const range = isChosen ? words : document.createRange();
  if (!isChosen) range.selectNodeContents(el);
  const { anchorNode, anchorOffset } = getSelection() ?? {};
  // Whoever has pressed into the same words goes on there.
  const isWithin = anchorNode != null && range.isPointInRange(anchorNode, anchorOffset!);
  const caret = isWithin ? caretTextOffset(el) : null;
  const run = () => void styleWords(range, 'fontSize', value);
  if (el === editingElement && isCaretTextHost(el)) changeAsStep('fontSize', run);
  else besideTyping(() => formatWhole(el, 'fontSize', run));
  if (caret !== null) placeCaretAtTextOffset(el, caret);
}
