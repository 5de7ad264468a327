/**
 * Pictures and players in a document's text. A click chooses one as a letter, so that it is copied, moved and typed over like
 * words, and selects it, so that its own tools are at hand. The next key or press gives the text back.
 */

import { FORM_GROUP_CLASS, SAVE_ATTR } from '#shared/documents/form-markup.ts';
import { __EDITOR_MODE_DETECT__, __EDITOR_READONLY, docShellOn } from '../../core/frame/frame-state.ts';
import { elementOf, isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { forgetObjectPress, objectOfClick } from '../../core/input/document-press.ts';
import { writeAt } from '../../core/input/write-at.ts';
import { playOwns } from '../../core/locks/play-objects.ts';
import { canvas } from '../../core/neighbours/canvas.ts';
import { deselectElement, selectElementForEdit } from '../../core/selection/element-selection.ts';
import { selectedElement } from '../../core/selection/selected-element.ts';
import { suggestsIn } from '../../editing/caret/caret-neighbours.ts';
import { lineBehind } from '../../editing/caret/landing-caret.ts';
import { nextAuthored, previousAuthored } from '../../editing/keys/block-joins.ts';
import { editingElement, savedCaretRange } from '../../editing/session/editing-state.ts';
import { typing } from '../../editing/session/live-typing.ts';
import { DOC_TAB, isBlank, isCaretTextHost, isTextLeafBlock } from '../../editing/session/text-hosts.ts';
import { startTextEditing } from '../../editing/session/text-session.ts';
import { applyToolbarAction } from '../../editing/toolbar/dispatcher.ts';

export function installObjectChoice(): void {
  document.addEventListener('click', chooseObject, true);
  document.addEventListener('keydown', objectKey, true);
  document.addEventListener('keydown', ({ key, shiftKey }) => {
    // The key moves the selection after it was heard.
    if (shiftKey && key.startsWith('Arrow')) setTimeout(chooseMarked);
  });
}

const FORM_PARTS = `.${FORM_GROUP_CLASS} :is(input, select, textarea), form [${SAVE_ATTR}]`;

/** A field of a form in a document's text, or the button that sends the form. Both go on working while they are selected. */
function formPartFor(el: Element): HTMLElement | null {
  const part = docShellOn && !isOverlayElement(el) ? el.closest<HTMLElement>(FORM_PARTS) : null;
  return part?.closest(DOC_TAB) ? part : null;
}

function chooseObject(event: MouseEvent): void {
  const target = elementOf(event.target);
  if (!target || !__EDITOR_MODE_DETECT__ || __EDITOR_READONLY || event.shiftKey || event.detail === 0) return;
  // A game keeps the keyboard while it is played.
  if (playOwns(event)) return;
  const control = formPartFor(target);
  if (control) {
    if (control !== selectedElement) selectElementForEdit(control);
    return;
  }
  if (selectedElement && formPartFor(selectedElement)) deselectElement();
  const object = objectOfClick(event) ?? canvas.caretObjectClickTarget(target);
  if (object) choose(object);
}

/** A picture that is all that was marked by keyboard is selected, as a press does it. */
function chooseMarked(): void {
  const selection = getSelection();
  if (!editingElement || !selection?.rangeCount || selection.isCollapsed || selection.toString()) return;
  const range = selection.getRangeAt(0);
  const line = elementOf(range.commonAncestorContainer);
  if (!line || !isTextLeafBlock(line)) return;
  const marked = [...line.querySelectorAll('img, video')].filter((el) => range.intersectsNode(el));
  const object = marked.length === 1 ? canvas.caretObjectFor(marked[0]!) : null;
  if (object && object !== selectedElement) selectElementForEdit(object);
}

/** Takes it as a letter of the text, and selects it. */
function choose(object: HTMLElement): void {
  const tab = object.closest<HTMLElement>(DOC_TAB);
  if (!tab) return;
  // The press has closed the text, in case the object was to be dragged.
  if (!editingElement) startTextEditing(tab, { quiet: true, keepCaret: true });
  if (editingElement !== tab) return;
  getSelection()?.setBaseAndExtent(...aroundOf(object));
  if (object !== selectedElement) selectElementForEdit(object);
}

/** Whoever has just used a player's controls hasn't selected it, but means it. */
function choosePlayer({ target, key }: KeyboardEvent): void {
  const isUsed = target instanceof HTMLMediaElement && !selectedElement?.contains(target);
  if (!isUsed || !__EDITOR_MODE_DETECT__ || __EDITOR_READONLY || (key !== 'Delete' && key !== 'Backspace'))
    return;
  const object = canvas.caretObjectFor(target);
  if (object) choose(object as HTMLElement);
}

function objectKey(event: KeyboardEvent): void {
  choosePlayer(event);
  const object = selectedElement as HTMLElement | null;
  const host = editingElement;
  if (!object || !host || object === host || !isCaretTextHost(host) || !host.contains(object)) return;
  const target = elementOf(event.target);
  // A player that has the keyboard takes the keys that it knows.
  const isInPlayer = target !== null && object.contains(target);
  const isCommand = (event.ctrlKey || event.metaKey || event.altKey) && !event.getModifierState('AltGraph');
  if ((target !== host && !isInPlayer) || event.isComposing || isCommand) return;
  // An accent, or the first key of an input method, begins a letter.
  const writes = event.key.length === 1 || /^(?:Dead|Process|Unidentified)$/.test(event.key);
  if (canvas.caretObjectFor(object) !== object) {
    // Backspace has selected a line to sign beside the caret: whoever writes on there has left it.
    if (writes) deselectElement();
    return;
  }
  const deletes = event.key === 'Delete' || event.key === 'Backspace';
  if (isInPlayer && !deletes && event.key !== 'Escape') return;
  // Shift and F10 open its menu.
  if (/^(?:Shift|Control|Alt|AltGraph|Meta|CapsLock|ContextMenu|F\d+)$/.test(event.key)) return;
  const standsAlone = object.parentElement === host;
  const block = standsAlone ? object : lineOfItsOwn(object, host);
  if (deletes && suggestsIn(object)) {
    // It stays where it is, and selected.
  } else if (standsAlone && deletes) {
    const below = nextAuthored(object);
    const line = below ?? previousAuthored(object);
    applyToolbarAction({ command: 'deleteSingleElement' });
    if (isInPlayer) writeAt(host);
    if (line?.isConnected) getSelection()?.collapse(line, below ? 0 : line.childNodes.length);
  } else if (event.key === 'Escape' || (block && (writes || event.key === 'Enter'))) {
    forgetObjectPress();
    deselectElement();
    if (block && event.key !== 'Escape') getSelection()?.collapse(lineToGoOnIn(block), 0);
    else if (standsAlone) goBackToLine(object, host);
    else getSelection()?.collapseToEnd();
    if (writes) return;
  } else {
    forgetObjectPress();
    deselectElement();
    if (!isInPlayer) return;
    writeAt(host);
    getSelection()?.setBaseAndExtent(...aroundOf(object));
    document.execCommand('delete');
  }
  event.preventDefault();
  event.stopImmediatePropagation();
}

/** A pasted picture mostly has a paragraph for itself, and is no word among others there. */
function lineOfItsOwn(object: Element, host: Element): Element | null {
  const line = object.parentElement;
  const isOwn = line?.localName === 'p' && line.parentElement === host && !/\S/.test(line.textContent);
  return isOwn && [...line.children].every((el) => el === object || el.localName === 'br') ? line : null;
}

/** Nothing is written yet, so no line is made: the caret stands where one wrote before, else in the line next to the object. */
export function goBackToLine(object: Element, host: Element): void {
  const { startContainer: node, startOffset = 0 } = savedCaretRange ?? {};
  const [above, below] = [previousAuthored(object), nextAuthored(object)];
  const selection = getSelection();
  const isOwn = node && node !== host && host.contains(node) && !isOpeningCaret(node, startOffset);
  if (isOwn) selection?.collapse(node, startOffset);
  else if (above && isTextLeafBlock(above)) selection?.collapse(above, above.childNodes.length);
  else selection?.collapse(below && isTextLeafBlock(below) ? below : lineToGoOnIn(object), 0);
}

/** A document opens with the caret in front of its first words. Whoever puts it there has it in the words themselves. */
export function isOpeningCaret(node: Node, offset: number): boolean {
  return node instanceof Element && offset === 0 && !isBlank(node);
}

/** The shell hears of a new line together with what is written there. */
function lineToGoOnIn(object: Element): Element {
  const line = lineBehind(object);
  typing?.prepare();
  return line;
}

function aroundOf(object: Element): [Node, number, Node, number] {
  const parent = object.parentElement!;
  const index = [...parent.childNodes].indexOf(object);
  return [parent, index, parent, index + 1];
}
