/**
 * Opens one element of the page for typing and closes it again. Everything that a person writes goes through here:
 * the browser edits the open element, the live stream posts what changed, and closing it makes the last undo step.
 */

import { COL_SPLIT_ATTR } from '#shared/documents/document-markup.ts';
import { EDITING_CLASS } from '#shared/page/editor-marks.ts';
import { isElementLockedByAI } from '../../core/ai-edits/ai-locks.ts';
import { noteTypingStart } from '../../core/collaboration/kept-typing.ts';
import { __EDITOR_MODE_DETECT__, __EDITOR_READONLY } from '../../core/frame/frame-state.ts';
import { elementOf } from '../../core/frame/runtime-chrome.ts';
import { layers } from '../../core/history/layers.ts';
import { undoManager } from '../../core/history/undo-history.ts';
import { asWritten } from '../../core/history/written-selection.ts';
import { setGesturePhase, settleGesturePhase } from '../../core/hover/gesture-phase.ts';
import { getElementId } from '../../core/identity/element-ids.ts';
import { buildElementReplaceOp } from '../../core/identity/element-operations.ts';
import { writeAt } from '../../core/input/write-at.ts';
import { blockedByReadOnly } from '../../core/locks/read-only.ts';
import type { EditingOptions } from '../../core/neighbours/text-editing.ts';
import { emitOperation } from '../../core/operations/emit-operation.ts';
import { pushElementReplace } from '../../core/operations/record-edit.ts';
import { lendName, takeNameBack } from '../../core/operations/taken-attributes.ts';
import { clearDeckPlaceholder } from '../../core/selection/deck-placeholder.ts';
import { deselectElement, selectElementForEdit } from '../../core/selection/element-selection.ts';
import { selectedElement } from '../../core/selection/selected-element.ts';
import { markCodeNoSpellcheck } from '../code/code-text.ts';
import { applyEditingCaretColor, ensureEditingLook } from './editing-look.ts';
import {
  editingElement,
  editingOriginalHTML,
  hooksOf,
  setEditingElement,
  setEditingOriginalHTML,
} from './editing-state.ts';
import { leaveFormat } from './format-holder.ts';
import { startLiveTyping, typing } from './live-typing.ts';
import { rememberSelection } from './selection-memory.ts';
import { type ConjuredText, DOC_TAB, isBlank, isCaretTextHost, NEW_TEXT_ATTR } from './text-hosts.ts';
import { untilUsed } from './until-used.ts';

/**
 * Opens the element, and closes the one that was open. A start can be refused (a read-only frame, an AI edit): ask
 * `editingElement` afterwards.
 */
export function startTextEditing(el: HTMLElement, options: EditingOptions = {}): void {
  const { quiet = false, keepCaret = false } = options;
  if (!__EDITOR_MODE_DETECT__ || !el.isConnected) return;
  if (quiet ? __EDITOR_READONLY : blockedByReadOnly()) return;
  if (isElementLockedByAI(el)) return;
  if (editingElement !== el) {
    stopTextEditing();
    open(el);
  } else if (el.getAttribute('contenteditable') !== 'true') {
    el.setAttribute('contenteditable', 'true');
  }
  if (!keepCaret) putCaretInside(el);
  if (quiet || selectedElement === el) return;
  // Whoever writes in a document has no part of it selected, which a later Backspace would take away.
  if (el.matches(DOC_TAB)) deselectElement();
  else selectElementForEdit(el);
}

/** Makes an undo step of what was typed and closes the element. */
export function stopTextEditing(): void {
  const el = editingElement;
  if (!el) return;
  if (getSelection()?.isCollapsed) rememberSelection();
  leaveFormat(el);
  dropCaretBreak(el);
  typing?.commit();
  emptyRows(el);
  hooksOf(el).__veskaruneLiveStreamCleanup?.();
  close(el);
  dropUnwrittenBlock(el);
  settleConjured(el);
}

/** The page was replaced around the open element, or is being put back to a snapshot: nothing is recorded. */
export function forgetEditing(): void {
  const el = editingElement;
  if (!el) return;
  hooksOf(el).__veskaruneLiveStreamCleanup?.();
  close(el);
}

/**
 * Tells the session that our code changed the open element in the browser's place. The change is then posted and
 * undone like typing.
 */
export function typedByRuntime(host: HTMLElement, inputType: string, data: string | null = null): void {
  host.dispatchEvent(new InputEvent('input', { bubbles: true, inputType, data }));
}

/**
 * Runs a change that is not typing: one without an undo step, or one that records its own. What was typed before is
 * closed as a step first, and what is typed afterwards is measured against the new page.
 */
export function besideTyping<T>(change: () => T): T {
  typing?.commit();
  const result = change();
  typing?.takeBaseline();
  return result;
}

/**
 * Column sections are parted for the eye only. Whatever may do more than write within a line finds them whole, or its step would
 * name places that are none once they are joined; the next layout parts them again before anybody sees it.
 */
export function joinForEdit(): void {
  if (document.querySelector(`[${COL_SPLIT_ATTR}]`)) besideTyping(() => layers.joinColumnParts(document));
}

/** Runs changes that record steps of their own, and makes one of them. What was typed before is a step for itself. */
export function changesAsOneStep<T>(label: string, changes: () => T): T {
  if (!stepRuns) typing?.commit();
  return undoManager.together(label, changes);
}

/** The same for a paste and a cut: whoever takes them back finds selected again what was before. */
export function writesAsOneStep<T>(label: string, changes: () => T): T {
  if (!stepRuns) typing?.commit();
  return asWritten(() => changesAsOneStep(label, changes));
}

/**
 * Runs a change of the open element as an undo step of its own under the label, and posts it. One that runs within
 * another is part of that one. Answers whether anything changed.
 */
export function changeAsStep(label: string, change: () => void): boolean {
  if (!stepRuns) joinForEdit();
  return changeLineAsStep(label, change);
}

/** The same for a change within a line, as often as letters are typed: it leaves the pages alone. */
export function changeLineAsStep(label: string, change: () => void): boolean {
  const record = typing;
  if (!record || stepRuns) {
    change();
    return stepRuns;
  }
  record.commit();
  record.begin();
  stepRuns = true;
  try {
    change();
    for (const join of joining) join();
  } finally {
    stepRuns = false;
    record.end();
  }
  return record.commit(label);
}

/** Runs at the end of every such change, for what must go along with it. */
export function joinSteps(join: () => void): void {
  joining.push(join);
}

const joining: (() => void)[] = [];
let stepRuns = false;

/** Opens a new element and selects all in it. Layout after an insertion can reset the selection, so it is set again. */
export function beginInsertedElementEditing(el: HTMLElement): void {
  if (!el.isConnected) return;
  startTextEditing(el);
  const selectAll = () => {
    if (el.isConnected && editingElement === el) getSelection()?.selectAllChildren(el);
  };
  selectAll();
  const waiting = untilUsed();
  const selectAgain = () => !waiting.signal.aborted && selectAll();
  requestAnimationFrame(() => {
    selectAgain();
    requestAnimationFrame(() => {
      selectAgain();
      waiting.abort();
    });
  });
}

function open(el: HTMLElement): void {
  // The prompt of an empty slide box is no text that an undo could bring back.
  clearDeckPlaceholder(el);
  if (el.getAttribute('contenteditable') !== 'true') el.setAttribute('contenteditable', 'true');
  if (!el.classList.contains(EDITING_CLASS)) el.classList.add(EDITING_CLASS);
  if (el.matches(DOC_TAB)) lendName(el, el.getAttribute('data-lx-doc-tab-title') || document.title);
  setEditingElement(el);
  setEditingOriginalHTML(isCaretTextHost(el) ? '' : el.outerHTML);
  ensureEditingLook();
  // Either of these has the page styled: they come one after the other, behind what changes its look.
  document.execCommand('defaultParagraphSeparator', false, 'p');
  applyEditingCaretColor(el);
  if (isCaretTextHost(el)) markCodeNoSpellcheck(el);
  startLiveTyping(el);
  writtenRows.clear();
  el.addEventListener('input', noteWriting);
  if (isCaretTextHost(el)) ensureFirstBlock(el);
  setGesturePhase('editing', el);
  noteTypingStart(el);
}

function close(el: HTMLElement): void {
  const hooks = hooksOf(el);
  delete hooks.__veskaruneLiveStreamCleanup;
  delete hooks.__veskaruneCheckpointFlush;
  delete hooks.__veskaruneCheckpointCancel;
  const takeMarksOff = () => {
    if (editingElement === el) return;
    el.classList.remove(EDITING_CLASS);
    if (!el.classList.length) el.removeAttribute('class');
    takeNameBack(el);
    // The last: it has the browser lay out all of the text at once, as it takes the keyboard away.
    el.removeAttribute('contenteditable');
  };
  // Undo closes a document and opens it again at once. Doing the same to its marks would lay a book out twice.
  if (isCaretTextHost(el)) queueMicrotask(takeMarksOff);
  el.removeEventListener('input', noteWriting);
  setEditingElement(null);
  setEditingOriginalHTML('');
  if (!isCaretTextHost(el)) takeMarksOff();
  settleGesturePhase(true);
}

/** The break that held the caret of an empty line was none of its words. */
function dropCaretBreak(el: HTMLElement): void {
  const line = el as ConjuredText;
  line.__lxCaretBr?.remove();
  delete line.__lxCaretBr;
  // What a deletion has left in a line of a slide that was empty is the same.
  if (el.closest(SLIDE) && !isCaretTextHost(el) && isBlank(el) && !editingOriginalHTML.includes('<br'))
    for (const left of el.querySelectorAll('br')) left.remove();
}

/**
 * A slide's list shows no bullet for a row that holds nothing. What deleting the words leaves there is a break. In the other rows,
 * somebody else may be about to write.
 */
function emptyRows(host: HTMLElement): void {
  for (const row of writtenRows) {
    if (!host.contains(row) || !row.firstChild || !isBlank(row)) continue;
    if (!row.closest(SLIDE) || row.querySelector(`:not(${LEFT_IN_ROW})`)) continue;
    typing?.passOver(() => row.replaceChildren());
    emitOperation(buildElementReplaceOp(row, ''));
  }
}

const SLIDE = '[data-lumivex-slide]';
const LEFT_IN_ROW = 'br, b, strong, i, em, u, s, del, span, font, mark, sub, sup';

/** The rows of lists in which something was written since the element was opened. */
const writtenRows = new Set<Element>();

function noteWriting(): void {
  const row = elementOf(getSelection()?.anchorNode)?.closest('li');
  if (row) writtenRows.add(row);
}

/** Without a block in it, a host would hold loose text, and Enter would make unnamed divisions. */
export function ensureFirstBlock(host: HTMLElement): HTMLElement | null {
  if (host.firstElementChild || !isBlank(host)) return null;
  const line = document.createElement('p');
  line.append(document.createElement('br'));
  host.replaceChildren(line);
  typing?.prepare();
  return line;
}

/** The shell has named everything that it knows; a first block without an id was only there to write in. */
function dropUnwrittenBlock(host: HTMLElement): void {
  const line = host.firstElementChild;
  if (line?.localName !== 'p' || host.children.length > 1 || !isCaretTextHost(host) || !isBlank(host)) return;
  if (!getElementId(line)) line.remove();
}

/** A paragraph that was made to write in goes away empty, or is recorded together with its box. */
function settleConjured(line: HTMLElement): void {
  const conjured = (line as ConjuredText).__lxConjuredIn;
  if (!conjured) return;
  delete (line as ConjuredText).__lxConjuredIn;
  line.removeAttribute(NEW_TEXT_ATTR);
  if (isBlank(line)) line.remove();
  else if (conjured.box.isConnected) {
    pushElementReplace(conjured.box, conjured.prev, undefined, 'Type');
  }
}

function putCaretInside(el: HTMLElement): void {
  const selection = getSelection();
  writeAt(el);
  if (!selection || (selection.anchorNode && el.contains(selection.anchorNode))) return;
  selection.selectAllChildren(el);
  selection.collapseToEnd();
}
