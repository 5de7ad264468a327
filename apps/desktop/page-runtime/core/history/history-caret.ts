/**
 * Puts the caret of a document where the person was writing, after an undo or redo has changed the text around it.
 * The place is kept as offsets in the text of the document's tab, because the elements may be replaced.
 */

import type { UndoEntry } from '#shared/page/edit-operation.ts';
import { computeMinimalEdit } from '#shared/text/text-merge.ts';
import { docShellOn } from '../frame/frame-state.ts';
import { getOrAssignElementId } from '../identity/element-ids.ts';
import { liveElementsByIds } from '../identity/live-elements.ts';
import { writeAt } from '../input/write-at.ts';
import { documents } from '../neighbours/documents.ts';
import { textEditing } from '../neighbours/text-editing.ts';
import { historyTarget } from './history-target.ts';
import { layers } from './layers.ts';

export const TEXT_BLOCK = 'p, h1, h2, h3, h4, h5, h6, li, td, th, blockquote, pre, figcaption, dt, dd';

export interface TextSelection {
  start: number;
  end: number;
}

export interface LiveSelection extends TextSelection {
  tab: Element;
}

export interface HistoryCaret {
  tabId: string;
  /** The tab's text before the step. */
  text: string;
  /** Null when the selection was not in this tab. */
  sel: TextSelection | null;
  /** The block that held the caret, and its text before the step. */
  block: { id: string; text: string } | null;
  scrollTop: number;
  scrollLeft: number;
}

/** The selection in the document's tab; null outside documents. */
export function liveDocSelection(): LiveSelection | null {
  if (!docShellOn) return null;
  try {
    const selection = document.getSelection();
    if (!selection?.rangeCount) return null;
    const { startContainer, startOffset, endContainer, endOffset } = selection.getRangeAt(0);
    const at = startContainer instanceof Element ? startContainer : startContainer.parentElement;
    const tab = at?.closest(DOC_TAB);
    if (!tab) return null;
    const start = layers.textOffsetAt(tab, startContainer, startOffset);
    const end = layers.textOffsetAt(tab, endContainer, endOffset);
    return start === null || end === null ? null : { tab, start, end };
  } catch {
    return null;
  }
}

export function captureHistoryCaret(
  entry: UndoEntry | undefined,
  live: LiveSelection | null,
): HistoryCaret | null {
  if (!entry || !docShellOn) return null;
  try {
    const tab = historyTarget(entry)?.closest(DOC_TAB) ?? live?.tab;
    if (!tab || !textEditing.isCaretTextHost(tab)) return null;
    const { scrollTop = 0, scrollLeft = 0 } = document.scrollingElement ?? {};
    const sel = live?.tab === tab ? { start: live.start, end: live.end } : null;
    const block = sel && blockAt(tab, sel.end);
    return {
      tabId: getOrAssignElementId(tab),
      text: tab.textContent,
      sel,
      block: block && { id: getOrAssignElementId(block), text: block.textContent },
      scrollTop,
      scrollLeft,
    };
  } catch {
    return null;
  }
}

export function restoreHistoryCaret(caret: HistoryCaret | null): void {
  if (!caret) return;
  try {
    const tab = liveElementsByIds([caret.tabId])[0];
    if (!(tab instanceof HTMLElement)) return;
    if (!tab.isContentEditable) documents.armDocumentWritingSurface();
    if (!tab.isContentEditable) return;
    const place = selectionAfterHistory(caret.text, tab.textContent, caret.sel);
    let start = place && layers.rangeAtTextOffset(tab, place.start);
    let end = place && (place.end === place.start ? start : layers.rangeAtTextOffset(tab, place.end));
    if (!start || !end) return;
    const stayed = placeInBlock(caret, end);
    if (stayed) start = end = stayed;
    const range = document.createRange();
    range.setStart(start.startContainer, start.startOffset);
    range.setEnd(end.startContainer, end.startOffset);
    if (document.activeElement !== tab) writeAt(tab);
    // Without a selection in between: of a long text that was selected, the browser would lay out all once more.
    const { startContainer, startOffset, endContainer, endOffset } = range;
    document.getSelection()?.setBaseAndExtent(startContainer, startOffset, endContainer, endOffset);
    showRange(range, tab, caret);
  } catch (error) {
    console.warn('[history-caret] could not place the caret', String(error).slice(0, 80));
  }
}

/** Where the text changed, the caret stands at the end of the change; an unchanged text keeps its selection. */
export function selectionAfterHistory(
  before: string,
  now: string,
  selection: TextSelection | null,
): TextSelection | null {
  const change = computeMinimalEdit(before, now);
  if (!change) return selection;
  const end = change.index + change.insert.length;
  return { start: end, end };
}

const DOC_TAB = '[data-lx-doc-tab]';

function blockAt(tab: Element, offset: number): Element | null {
  const node = layers.rangeAtTextOffset(tab, offset)?.startContainer;
  const block = (node instanceof Element ? node : node?.parentElement)?.closest(TEXT_BLOCK);
  return block && tab.contains(block) ? block : null;
}

/** A step may change several places: where one of them is in the block with the caret, the person stays there. */
function placeInBlock({ block }: HistoryCaret, place: Range): Range | null {
  const now = block && liveElementsByIds([block.id])[0];
  if (!now || now.contains(place.endContainer) || now.textContent === block.text) return null;
  const at = selectionAfterHistory(block.text, now.textContent, null);
  return at && layers.rangeAtTextOffset(now, at.end);
}

/** Leaves the page where it was scrolled to, unless the caret would be out of sight: then it stands a third down. */
function showRange(range: Range, tab: Element, { scrollTop, scrollLeft }: HistoryCaret): void {
  const page = document.scrollingElement;
  if (!page) return;
  page.scrollTop = scrollTop;
  page.scrollLeft = scrollLeft;
  const { startContainer } = range;
  const holder = startContainer instanceof Element ? startContainer : startContainer.parentElement;
  const box = firstPart(range).getClientRects()[0] ?? (holder ?? tab).getBoundingClientRect();
  const isOutside = box.top > innerHeight || box.bottom < 0;
  if (box.height && isOutside) page.scrollTop += box.top - innerHeight / 3;
}

/** A selection can hold a book, and the browser would look up every line of it. */
function firstPart(range: Range): Range {
  const { startContainer: text, endContainer } = range;
  if (!(text instanceof Text) || text === endContainer) return range;
  const part = range.cloneRange();
  part.setEnd(text, text.length);
  return part;
}
