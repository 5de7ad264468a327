/**
 * Selected words that are dragged through a document, or come from another window. They land as a paste does, so that nothing of
 * the browser's look travels with them, and leave their old place in the same undo step.
 */

import { isElementLockedByAI } from '../../core/ai-edits/ai-locks.ts';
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

/**
 * What is on its way from this page: the selected words, or something else, which is the browser's matter. The selection follows what
 * others write among them meanwhile.
 */
let dragged: 'words' | 'other' | null = null;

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
  dragged = 'words';
}

/** While the person suggests, the browser announces each half of the move, and both are taken from there. */
function onDrop(event: DragEvent): void {
  const { dataTransfer: data, clientX, clientY } = event;
  const host = editingElement;
  if (!__EDITOR_MODE_DETECT__ || event.defaultPrevented || !data || !host || !isCaretTextHost(host)) return;
  // A picture has no words, but it is one of the letters that may be dragged.
  const isText = data.getData('text/plain') !== '' || dragged === 'words';
  if (dragged === 'other' || suggestingAs !== null || data.files.length || !isText) return;
  const place = document.caretPositionFromPoint(clientX, clientY);
  if (!place || !host.contains(place.offsetNode) || !isWritable(place.offsetNode)) return;
  event.preventDefault();
  const selection = getSelection()!;
  const words = dragged && !selection.isCollapsed ? selection.getRangeAt(0).cloneRange() : null;
  // Where Vyr is writing, the paste would be refused when the words have left their place already.
  const isLocked = isElementLockedByAI(elementOf(place.offsetNode)!);
  if (blockedByReadOnly() || isLocked || words?.isPointInRange(place.offsetNode, place.offset)) return;
  const from = event.ctrlKey || event.altKey ? null : words;
  // The end of the drag is announced where it began, which may be gone by then.
  dragged = null;
  writeAt(host);
  changeAsStep('Move', () => {
    selection.collapse(place.offsetNode, place.offset);
    const clipboardData = from ? takeAway(from, host) : data;
    const paste = new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true });
    if (host.dispatchEvent(paste))
      document.execCommand('insertText', false, clipboardData.getData('text/plain'));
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
