/**
 * Where a press beside a picture, a table or another object of a document puts the caret. Browsers put it into the object,
 * among whose parts words would get lost; it belongs into the line below or above.
 */
import { __EDITOR_MODE_DETECT__, docShellOn } from '../../core/frame/frame-state.ts';
import { elementOf, isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { editingElement } from '../../editing/session/editing-state.ts';
import { typing } from '../../editing/session/live-typing.ts';
import { isCaretTextHost } from '../../editing/session/text-hosts.ts';
import { caretObjectClickTarget, caretObjectFor } from '../layout/document-objects.ts';

export function installObjectCaret(): void {
  document.addEventListener('mouseup', (event) => {
    if (!__EDITOR_MODE_DETECT__ || !docShellOn || event.button !== 0) return;
    leaveObject(event.clientY);
    // A press on selected words places the caret only now.
    setTimeout(leaveObject, 0, event.clientY);
  });
}

/**
 * By the half of the object on which the pointer is, the caret goes into the line below or above it. Where there is no such
 * line, an empty one is made.
 */
export function caretOutOfObject(range: Range, y: number, host: HTMLElement): Range {
  const object = objectAt(range, y, host);
  if (!object) return range;
  const { top, height } = object.getBoundingClientRect();
  const isBelow = y >= top + height / 2;
  const line = lineBeside(object, isBelow) ?? newLine(object, isBelow);
  const caret = document.createRange();
  caret.selectNodeContents(line);
  caret.collapse(isBelow);
  return caret;
}

const OBJECT = 'figure, [data-lx-object]';
const TEXT_BLOCKS = 'p, li, h1, h2, h3, h4, h5, h6, blockquote, pre, td, th, figcaption';

function leaveObject(y: number): void {
  const host = editingElement;
  const selection = getSelection();
  if (!host || !isCaretTextHost(host) || !selection?.rangeCount || !selection.isCollapsed) return;
  const range = selection.getRangeAt(0);
  const place = elementOf(range.startContainer);
  if (!place || !host.contains(place) || !objectAt(range, y, host)) return;
  // An object can hold lines to write in.
  if (caretObjectFor(place) && !caretObjectClickTarget(place)) return;
  const caret = caretOutOfObject(range, y, host);
  // A new line is saved once something is written there.
  typing?.prepare();
  selection.collapse(caret.startContainer, caret.startOffset);
}

/** The object in which the caret stands, and should not. Captions and cells are there to be written in. */
function objectAt(range: Range, y: number, host: Element): Element | null {
  const anchor = elementOf(range.startContainer);
  if (!anchor || anchor.closest('figcaption')) return null;
  const object = anchor.closest(OBJECT) ?? objectAbove(anchor, y, host);
  if (!object || object === host || !host.contains(object)) return null;
  const holdsTable = object.matches('table') || object.querySelector(':scope > table') !== null;
  return holdsTable && object.contains(anchor) ? null : object;
}

/** The browser puts a caret beside an object into what is around it. */
function objectAbove(anchor: Element, y: number, host: Element): Element | null {
  if (anchor.closest(TEXT_BLOCKS)) return null;
  const above = [...anchor.children].findLast(
    (child) => !isOverlayElement(child) && child.getBoundingClientRect().bottom <= y + 1,
  );
  return above?.matches(`${OBJECT}, hr, nav, table`) && host.contains(above) ? above : null;
}

function lineBeside(object: Element, isBelow: boolean): Element | null {
  let at: Element | null = object;
  do at = isBelow ? at.nextElementSibling : at.previousElementSibling;
  while (at && isOverlayElement(at));
  return at?.matches('p, h1, h2, h3, h4, h5, h6, blockquote, li') ? at : null;
}

function newLine(object: Element, isBelow: boolean): Element {
  const line = document.createElement('p');
  line.append(document.createElement('br'));
  if (isBelow) object.after(line);
  else object.before(line);
  return line;
}
