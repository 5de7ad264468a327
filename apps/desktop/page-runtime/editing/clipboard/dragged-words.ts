/**
 * Selected words that are dragged through a document, or come from another window. They land as a paste does, so that nothing of
 * the browser's look travels with them, and leave their old place in the same undo step.
 */

import { __EDITOR_MODE_DETECT__ } from '../../core/frame/frame-state.ts';
import { elementOf } from '../../core/frame/runtime-chrome.ts';
import { writeAt } from '../../core/input/write-at.ts';
import { blockedByReadOnly } from '../../core/locks/read-only.ts';
import { suggestingAs } from '../review/suggestions.ts';
import { editingElement } from '../session/editing-state.ts';
import { isCaretTextHost } from '../session/text-hosts.ts';
import { changeAsStep } from '../session/text-session.ts';
import { noteMovedStep } from './cut-lines.ts';
import { writeSelection } from './document-copy.ts';
import { takeSelected } from './whole-lines.ts';

export function installDraggedWords(): void {
  document.addEventListener('dragstart', onStart);
  document.addEventListener('drop', onDrop);
  document.addEventListener('dragend', () => {
    dragged = null;
  });
}

/** What is on its way from this page: selected words, or something else, which is the browser's matter. */
let dragged: Range | 'other' | null = null;

function onStart(event: DragEvent): void {
  dragged = 'other';
  const host = editingElement;
  const selection = getSelection();
  if (
    !event.dataTransfer ||
    event.defaultPrevented ||
    !host ||
    !isCaretTextHost(host) ||
    !selection?.rangeCount
  )
    return;
  const range = selection.getRangeAt(0);
  if (!range.intersectsNode(event.target as Node) || !writeSelection(event.dataTransfer, host)) return;
  dragged = range.cloneRange();
}

/** While the person suggests, the browser announces each half of the move, and both are taken from there. */
function onDrop(event: DragEvent): void {
  const { dataTransfer: data, clientX, clientY } = event;
  const host = editingElement;
  if (!__EDITOR_MODE_DETECT__ || event.defaultPrevented || !data || !host || !isCaretTextHost(host)) return;
  // A picture has no words, but it is one of the letters that may be dragged.
  const isText = data.getData('text/plain') !== '' || dragged instanceof Range;
  if (dragged === 'other' || suggestingAs !== null || data.files.length || !isText) return;
  const place = document.caretPositionFromPoint(clientX, clientY);
  if (!place || !host.contains(place.offsetNode) || !isWritable(place.offsetNode)) return;
  event.preventDefault();
  if (blockedByReadOnly() || dragged?.isPointInRange(place.offsetNode, place.offset)) return;
  const from = event.ctrlKey || event.altKey ? null : dragged;
  // The end of the drag is announced where it began, which may be gone by then.
  dragged = null;
  writeAt(host);
  changeAsStep('Move', () => {
    getSelection()!.collapse(place.offsetNode, place.offset);
    const words = from ? takeAway(from, host) : data;
    const paste = new ClipboardEvent('paste', { clipboardData: words, bubbles: true, cancelable: true });
    if (host.dispatchEvent(paste)) document.execCommand('insertText', false, words.getData('text/plain'));
  });
  if (from) noteMovedStep();
}

/** Answers what they are by now: others may have written among them. The caret stays where it is, whatever is joined around it. */
function takeAway(words: Range, host: HTMLElement): DataTransfer {
  const data = new DataTransfer();
  const selection = getSelection()!;
  const caret = new Comment();
  selection.getRangeAt(0).insertNode(caret);
  selection.removeAllRanges();
  selection.addRange(words);
  writeSelection(data, host);
  takeSelected(host);
  const holder = caret.parentNode;
  if (!holder) return data;
  selection.collapse(holder, [...holder.childNodes].indexOf(caret));
  caret.remove();
  holder.normalize();
  return data;
}

function isWritable(node: Node): boolean {
  const el = elementOf(node);
  return el instanceof HTMLElement && el.isContentEditable;
}
