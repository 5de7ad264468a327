/**
 * The keys of the element that is being typed in. Rules are offered each press in a fixed order; the first that takes
 * it ends the matter, and a press that nobody takes is the browser's.
 */
import { DOC_HEADER_ATTR } from '#shared/documents/document-markup.ts';
import { commandLetter } from '#shared/frame/command-letter.ts';
import { pressedOf } from '#shared/frame/shortcuts.ts';
import type { CommandName } from '#shared/frame/toolbar-action.ts';
import { isMenuSearchKey } from '#shared/frame/typed-keys.ts';
import { isAppleSystem } from '#shared/frame/zoom-keys.ts';
import { __EDITOR_MODE_DETECT__ } from '../../core/frame/frame-state.ts';
import { elementOf, isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { performRedo, performUndo } from '../../core/history/undo-history.ts';
import { playOwns } from '../../core/locks/play-objects.ts';
import { blockedByReadOnly } from '../../core/locks/read-only.ts';
import { multiSelectedElements } from '../../core/multi-selection/selected-elements.ts';
import { canvas } from '../../core/neighbours/canvas.ts';
import { selectElementForEdit } from '../../core/selection/element-selection.ts';
import { selectedElement } from '../../core/selection/selected-element.ts';
import { nearestListBlock } from '../blocks/chosen-blocks.ts';
import { indentBlocksByMargin } from '../blocks/margin-indent.ts';
import { selectedBlocks } from '../blocks/selected-blocks.ts';
import { caretAtBlockStart } from '../caret/block-edges.ts';
import { createTextElementAtInsertCaret } from '../caret/insert-caret.ts';
import { isEmptyLine } from '../caret/landing-caret.ts';
import { giveCaretLine, isBesideLines } from '../caret/line-at-caret.ts';
import { goToTextEnd, textEndKey } from '../caret/text-ends.ts';
import { typingTargetIn } from '../caret/typing-target.ts';
import { selectAllKey } from '../caret/whole-text.ts';
import { writeOn } from '../caret/writing-on.ts';
import { chosenRows, moveRows } from '../lists/list-rows.ts';
import { installNumbersGoingOn } from '../lists/numbers-going-on.ts';
import { installOwnDirection } from '../lists/own-direction.ts';
import { strikeSelection } from '../review/suggestion-typing.ts';
import { suggestingAs } from '../review/suggestions.ts';
import { editingElement } from '../session/editing-state.ts';
import { BESIDE_TEXT, DOC_TAB, isCaretTextHost } from '../session/text-hosts.ts';
import {
  besideTyping,
  ensureFirstBlock,
  joinForEdit,
  startTextEditing,
  stopTextEditing,
  typedByRuntime,
} from '../session/text-session.ts';
import { applyToolbarAction } from '../toolbar/dispatcher.ts';
import { deleteAcrossBlocks } from './block-deletes.ts';
import { bareCaretIn, cellAround, mergeTextBlockBackwards, SEEN, splitTextBlock } from './block-joins.ts';
import { installControlWords, spaceInControl } from './control-words.ts';
import { backspaceInHost, deleteInHost } from './host-joins.ts';
import { installLabelPresses, keepControls } from './kept-controls.ts';
import { enterIntoWaitingLine, enterOnEmptyLine, repairAfterSplit, splitAroundIslands } from './line-splits.ts';
import { markdownShortcut } from './markdown-shortcuts.ts';
import { arrowPastTable, arrowToTableRow, tabToTableCell } from './table-keys.ts';
import { typeText } from './typed-text.ts';

/** Answers whether the rule took the press. */
export type KeyRule = (event: KeyboardEvent, host: HTMLElement) => boolean;

/** Where other parts of the runtime put their rules, in the order in which they are asked. */
export type KeyStage = 'grid' | 'code' | 'typing-rules' | 'caret-neighbours';

export function offerKeysTo(stage: KeyStage, rule: KeyRule): void {
  offered[stage] = rule;
}

export function installKeyHandler(): void {
  document.addEventListener('keydown', onHistoryKey, true);
  document.addEventListener('keydown', onKey);
  document.addEventListener('beforeinput', onBeforeInput, true);
  document.addEventListener('compositionstart', onComposing, true);
  document.addEventListener('input', keepOneBlock, true);
  document.addEventListener('pointerdown', forgetEscape, true);
  // Before the page's own rules for clicks, which keep this one from others.
  addEventListener('click', notePressedWords, true);
  installOwnDirection();
  installNumbersGoingOn();
  installControlWords();
  installLabelPresses();
}

const offered: Partial<Record<KeyStage, KeyRule>> = {};

const RULES: KeyRule[] = [
  (event, host) => offered.grid?.(event, host) ?? false,
  (event, host) => offered.code?.(event, host) ?? false,
  spaceInControl,
  formatKey,
  (event, host) => offered['typing-rules']?.(event, host) ?? false,
  markdownShortcut,
  (event, host) => offered['caret-neighbours']?.(event, host) ?? false,
  selectAllKey,
  selectionKey,
  listKey,
  tableKey,
  textEndKey,
  lineKey,
  escapeKey,
];

function onKey(event: KeyboardEvent): void {
  const isOpening = !isWriting() && !SELECTED_RULES.some((rule) => rule(event)) && typeIntoSelected(event);
  const host = editingElement;
  if (!host || event.defaultPrevented || event.isComposing || event.keyCode === 229) return;
  // The Enter that opens a text was pressed before that had the keyboard.
  const target = isOpening && event.key === 'Enter' ? host : elementOf(event.target);
  if (!target || !host.contains(target) || isOwnField(target) || isOverlayElement(target) || playOwns(event))
    return;
  if (isAtControl(target, host)) return;
  if (isDeleteKey(event) || event.key === 'Enter') keepControls();
  if (leadsOut(event, host)) return;
  for (const rule of RULES) {
    if (!rule(event, host)) continue;
    event.preventDefault();
    event.stopPropagation();
    return;
  }
}

/** Not while a document is open, but a tap has selected a part of it and left the keyboard with the page. */
function isWriting(): boolean {
  const isInHand = selectedElement !== null && selectedElement !== editingElement;
  const isAtRest = isInHand && document.activeElement === document.body;
  return editingElement !== null && !(isAtRest && editingElement.contains(selectedElement));
}

/** Tab writes in a document. After Escape it is the browser's, and leads out of the text. */
function leadsOut({ key, ctrlKey, metaKey, altKey }: KeyboardEvent, host: HTMLElement): boolean {
  if (key === 'Shift') return false;
  const isLeaving = hasEscaped && key === 'Tab' && !ctrlKey && !metaKey && !altKey;
  hasEscaped = key === 'Escape' && host.matches(DOC_TAB);
  return isLeaving;
}

let hasEscaped = false;

/** Whoever presses into the text writes on. */
function forgetEscape(): void {
  hasEscaped = false;
}

/** Without a caret, Delete and Backspace take away what is selected. Chosen words are taken by themselves. */
function deletesSelected(event: KeyboardEvent): boolean {
  if (!__EDITOR_MODE_DETECT__ || event.defaultPrevented || !isDeleteKey(event) || hasCommandKey(event))
    return false;
  const isSeveral = multiSelectedElements.length > 0;
  const target = elementOf(event.target);
  if (!(selectedElement || isSeveral) || getSelection()?.isCollapsed === false) return false;
  if (!target || isOwnField(target) || isOverlayElement(target) || playOwns(event)) return false;
  event.preventDefault();
  // A key that is held down has selected it, and stops there.
  if (event.repeat) return true;
  applyToolbarAction({ command: isSeveral ? 'deleteMulti' : 'deleteSingleElement' });
  return true;
}

/** Bold and the like are for all words of what is selected, as from the bar. */
function formatsSelected(event: KeyboardEvent): boolean {
  const target = elementOf(event.target);
  const isAsked =
    __EDITOR_MODE_DETECT__ && !event.defaultPrevented && (selectedElement || multiSelectedElements.length);
  if (!isAsked || !target || isOwnField(target) || isOverlayElement(target) || playOwns(event)) return false;
  if (!formatKey(event)) return false;
  event.preventDefault();
  return true;
}

/** Ctrl+A on a selected box chooses its words, not those of everything around it. */
function choosesWords(event: KeyboardEvent): boolean {
  const isAsked = (event.ctrlKey || event.metaKey) && !event.shiftKey && !event.altKey;
  if (!__EDITOR_MODE_DETECT__ || event.defaultPrevented || !isAsked || commandLetter(event) !== 'a')
    return false;
  const target = elementOf(event.target);
  const box = multiSelectedElements[0] ?? selectedElement;
  if (!box || !target || isOwnField(target) || isOverlayElement(target) || playOwns(event)) return false;
  const text = multiSelectedElements.length ? null : typingTargetIn(box);
  // Marked words around a picture or several boxes would keep Delete from them.
  if (!text && !box.closest('[data-lumivex-slide]')) return false;
  event.preventDefault();
  if (text) getSelection()?.selectAllChildren(text);
  return true;
}

/** With a picture selected, Ctrl+End leads to the end of the text, too. */
function leavesSelected(event: KeyboardEvent): boolean {
  const target = elementOf(event.target);
  const tab = __EDITOR_MODE_DETECT__ && selectedElement?.closest<HTMLElement>(DOC_TAB);
  if (!tab || event.defaultPrevented || !target || isOwnField(target) || isOverlayElement(target)) return false;
  if (playOwns(event) || !goToTextEnd(event, tab)) return false;
  event.preventDefault();
  return true;
}

const SELECTED_RULES = [deletesSelected, formatsSelected, choosesWords, leavesSelected];

/** The words in which the last press has left the browser's caret, though nothing was open there. */
let pressedWords: Node | null = null;

function notePressedWords(): void {
  pressedWords = getSelection()?.anchorNode ?? null;
}

/**
 * Typing on what is selected writes in it: where it was pressed, or in place of the words that were chosen there. On a slide, a box is
 * selected as a whole, and written in at its end. Answers whether it has opened the text.
 */
function typeIntoSelected(event: KeyboardEvent): boolean {
  const deletes = isDeleteKey(event);
  const isOnSlide = selectedElement?.closest('[data-lumivex-slide]') != null;
  const breaks = event.key === 'Enter' && !isOnSlide;
  // An input method has the letter for itself.
  const writes = event.key.length === 1 || event.key === 'Process' || event.keyCode === 229 || breaks;
  if (!__EDITOR_MODE_DETECT__ || event.defaultPrevented || !(writes || deletes)) return false;
  const isCommand = hasCommandKey(event) && (deletes || breaks || !writesWithAlt(event));
  if (isCommand || !selectedElement || multiSelectedElements.length) return false;
  const target = elementOf(event.target);
  if (!target || isOwnField(target) || isOverlayElement(target) || playOwns(event)) return false;
  return (!deletes && writeOn()) || openSelected(selectedElement, deletes);
}

function openSelected(selected: Element, deletes: boolean): boolean {
  const text = typingTargetIn(selected) as HTMLElement | null;
  const selection = getSelection();
  const chosen = selection?.isCollapsed === false ? selection.getRangeAt(0).commonAncestorContainer : null;
  const hasChosenWords = chosen !== null && text?.contains(chosen) === true;
  if (!text || (deletes && !hasChosenWords)) return false;
  const isOnSlide = selected.closest('[data-lumivex-slide]') !== null;
  const isPressed = !isOnSlide && text.contains(pressedWords) && selection?.anchorNode === pressedWords;
  startTextEditing(canvas.deckTextBodyFor(text));
  if (hasChosenWords || isPressed) return true;
  selection?.selectAllChildren(text);
  selection?.collapseToEnd();
  return true;
}

/** For what is written without a key: where nothing is open, the text into which a typed letter would go. */
export function openTextToWrite(): void {
  if (editingElement || multiSelectedElements.length) return;
  if (!selectedElement) createTextElementAtInsertCaret();
  else if (!writeOn()) openSelected(selectedElement, false);
}

/** The frame has one history for typing and everything else; the browser's own would undo behind its back. */
function onHistoryKey(event: KeyboardEvent): void {
  const key = commandLetter(event);
  if (!__EDITOR_MODE_DETECT__ || event.altKey || !(event.ctrlKey || event.metaKey)) return;
  const redo = (key === 'z' && event.shiftKey) || (key === 'y' && !event.shiftKey && !event.metaKey);
  if (!redo && key !== 'z') return;
  const target = elementOf(event.target);
  const hasOwnUndo = target && isOwnField(target) && !target.matches(CHOICES);
  if (!target || hasOwnUndo || isOverlayElement(target) || playOwns(event)) return;
  event.preventDefault();
  event.stopPropagation();
  if (blockedByReadOnly()) return;
  if (redo) performRedo();
  else performUndo();
}

/**
 * Undo, redo and formats that come from a menu of the browser or the system instead of a key, and words that are about to
 * take the place of a selection.
 */
function onBeforeInput(event: InputEvent): void {
  if (!editingElement?.contains(event.target as Node)) return;
  if (WRITES.has(event.inputType)) beforeWriting(editingElement);
  const command = FORMAT_INPUTS[event.inputType];
  if (event.inputType === 'historyUndo') performUndo();
  else if (event.inputType === 'historyRedo') performRedo();
  else if (command) applyToolbarAction({ command });
  else return;
  event.preventDefault();
}

const WRITES = new Set([
  'insertText',
  'insertReplacementText',
  'insertFromPaste',
  'insertParagraph',
  'insertLineBreak',
]);

/** An input method sends no such event for its first letter. */
function onComposing(): void {
  if (editingElement) beforeWriting(editingElement);
}

function beforeWriting(host: HTMLElement): void {
  keepControls();
  clearSelectedBlocks(host);
  if (!isCaretTextHost(host) || !isBesideLines(host)) return;
  joinForEdit();
  giveCaretLine(host);
}

/**
 * Deletes a selection over several blocks, so that what is left joins without the browser's styles. While the person
 * suggests, it is struck instead, elsewhere. Answers whether there was one.
 */
function clearSelectedBlocks(host: HTMLElement): boolean {
  if (suggestingAs !== null || !isCaretTextHost(host) || getSelection()?.isCollapsed !== false) return false;
  if (!deleteAcrossBlocks(host)) return false;
  typedByRuntime(host, 'deleteContentBackward');
  return true;
}

const FORMAT_INPUTS: Readonly<Record<string, CommandName>> = {
  formatBold: 'bold',
  formatItalic: 'italic',
  formatUnderline: 'underline',
  formatStrikeThrough: 'strikethrough',
};

function formatKey(event: KeyboardEvent): boolean {
  const command = pressedOf(event, ['bold', 'italic', 'underline']);
  if (!command) return false;
  applyToolbarAction({ command });
  return true;
}

/**
 * Enter and the keys that delete begin with what is selected over several blocks. Which other keys type, and so replace it,
 * only the browser knows.
 */
function selectionKey(event: KeyboardEvent, host: HTMLElement): boolean {
  const deletes = isDeleteKey(event);
  if (!deletes && (event.key !== 'Enter' || hasCommandKey(event))) return false;
  if (suggestingAs !== null) {
    if (event.key === 'Enter') strikeSelection(host);
    return false;
  }
  const takesEmptyLine = deletes && areEmptyLinesSelected(host);
  const isCleared = clearSelectedBlocks(host);
  if (!takesEmptyLine) return isCleared && deletes;
  getSelection()!.collapseToStart();
  deleteInHost(host, event.repeat);
  return true;
}

/** From an empty line to the start of another. A letter would go into it; a key that deletes takes the line itself. */
function areEmptyLinesSelected(host: HTMLElement): boolean {
  const selection = getSelection();
  if (!isCaretTextHost(host) || !selection?.rangeCount || selection.isCollapsed) return false;
  const range = selection.getRangeAt(0);
  const line = nearestListBlock(range.startContainer);
  const isAcross = line !== null && line !== host && !line.contains(range.endContainer);
  return (
    isAcross && isEmptyLine(line) && !/\S/.test(range.toString()) && !range.cloneContents().querySelector(SEEN)
  );
}

function listKey(event: KeyboardEvent, host: HTMLElement): boolean {
  if (event.key !== 'Tab' || hasCommandKey(event)) return false;
  const direction = event.shiftKey ? 'outdent' : 'indent';
  const chosen = chosenRows(direction);
  if (!chosen.length) return false;
  if (moveRows(chosen, direction)) typedByRuntime(host, event.shiftKey ? 'formatOutdent' : 'formatIndent');
  return true;
}

function tableKey(event: KeyboardEvent, host: HTMLElement): boolean {
  if (event.key === 'ArrowLeft' || event.key === 'ArrowRight')
    return !event.shiftKey && !hasCommandKey(event) && arrowPastTable(host, event.key === 'ArrowLeft');
  const cell = cellAround(getSelection()?.anchorNode ?? null);
  if (!cell || !host.contains(cell) || hasCommandKey(event)) return false;
  if (event.key === 'ArrowDown' || event.key === 'ArrowUp')
    return !event.shiftKey && cell !== host && arrowToTableRow(cell, host, event.key === 'ArrowUp');
  if (event.key !== 'Tab') return false;
  tabToTableCell(cell, event.shiftKey);
  return true;
}

function lineKey(event: KeyboardEvent, host: HTMLElement): boolean {
  // At the edge of a block, a key that deletes a word joins like the plain one.
  if (hasCommandKey(event) && !isDeleteKey(event)) return false;
  const inHost = isCaretTextHost(host);
  switch (event.key) {
    case 'Enter':
      if (event.shiftKey) return false;
      if (!inHost) return splitTextBlock(host) || breakLine();
      if (enterOnEmptyLine(host) || enterIntoWaitingLine(host) || splitAroundIslands(host)) return true;
      repairAfterSplit(host);
      return false;
    case 'Backspace':
      return inHost ? backspaceInHost(host, event.repeat) : mergeTextBlockBackwards(host);
    case 'Delete':
      return inHost && deleteInHost(host, event.repeat);
    case 'Tab':
      if (!event.shiftKey && isBehindWords(host)) {
        typeText(' ');
        return true;
      }
      // Whoever writes on a slide goes on there: the next letters would press buttons of the shell.
      return (
        host.matches('[data-lx-shape-text]') ||
        besideTyping(() => indentBlocksByMargin(selectedBlocks(), event.shiftKey ? 'outdent' : 'indent'))
      );
    default:
      return false;
  }
}

/** There is no tab stop to go to, and the words that come next must not stick to these. */
function isBehindWords(host: HTMLElement): boolean {
  const caret = bareCaretIn(host);
  return caret !== null && !caretAtBlockStart(caret, nearestListBlock(caret.startContainer) ?? host);
}

/** A document is written in for as long as it is open; any other element is done with. A placed box is then in hand. */
function escapeKey(event: KeyboardEvent, host: HTMLElement): boolean {
  if (event.key !== 'Escape' || host.matches(DOC_TAB)) return false;
  stopTextEditing();
  const box = canvas.coordinateOwnerFor(host);
  if (box?.isConnected) selectElementForEdit(box);
  return true;
}

function breakLine(): boolean {
  return document.execCommand('insertLineBreak');
}

function isDeleteKey({ key }: KeyboardEvent): boolean {
  return key === 'Backspace' || key === 'Delete';
}

function hasCommandKey(event: KeyboardEvent): boolean {
  return event.ctrlKey || event.metaKey || event.altKey;
}

/** On Apple's keyboards, Alt writes what has no key of its own: "@" on a German one. */
function writesWithAlt(event: KeyboardEvent): boolean {
  const isAlone = event.altKey && !event.ctrlKey && !event.metaKey;
  return isAlone && isAppleSystem(navigator) && !isMenuSearchKey(event);
}

/** Fields without words: they have nothing to take back. */
const CHOICES = 'select, [type="checkbox"], [type="radio"], [type="range"]';

/** A field of the page has typing and an undo of its own. */
function isOwnField(target: Element): boolean {
  return target.closest('input, textarea, select') !== null;
}

/** Somebody has come to a button by key: the caret still stands where they wrote last. In the button's own words they write. */
function isAtControl(target: Element, host: HTMLElement): boolean {
  const control = target.closest('button, summary, a[href], [tabindex]');
  if (!control || control.contains(host)) return false;
  return control === document.activeElement && !control.contains(getSelection()?.anchorNode ?? null);
}

/** Cutting or dragging everything away can leave a host without a block; the next letter needs one. */
function keepOneBlock(): void {
  const host = editingElement;
  if (!host || !isCaretTextHost(host)) return;
  let block = host.firstElementChild;
  const isBesideText = block !== null;
  while (block && (isOverlayElement(block) || block.matches(BESIDE_TEXT))) block = block.nextElementSibling;
  if (block) return;
  const line = isBesideText ? lineBehindHeader(host) : ensureFirstBlock(host);
  if (line) getSelection()?.collapse(line, 0);
}

/** Of a document, nothing is left but what stands in its margins. */
function lineBehindHeader(host: HTMLElement): HTMLElement | null {
  if ([...host.childNodes].some((node) => node instanceof Text && /\S/.test(node.data))) return null;
  const line = document.createElement('p');
  line.append(document.createElement('br'));
  const header = host.querySelector(`:scope > [${DOC_HEADER_ATTR}]`);
  if (header) header.after(line);
  else host.prepend(line);
  return line;
}
