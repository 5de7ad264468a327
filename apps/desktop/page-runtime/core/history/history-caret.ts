/**
 * Puts the caret of a document where the person was writing, after an undo or redo has changed the text around it.
 * The place is kept as offsets in the text of the document's tab, because the elements may be replaced.
 */

import { FOOTNOTE_ATTR, FOOTNOTE_NOTE_ATTR, FOOTNOTES_ATTR } from '#shared/documents/document-markup.ts';
import type { UndoEntry } from '#shared/page/edit-operation.ts';
import { computeMinimalEdit } from '#shared/text/text-merge.ts';
import { idOfMarkup } from '../collaboration/blocks.ts';
import { docShellOn } from '../frame/frame-state.ts';
import { getElementId, getOrAssignElementId } from '../identity/element-ids.ts';
import { liveElementsByIds } from '../identity/live-elements.ts';
import { writeAt } from '../input/write-at.ts';
import { documents } from '../neighbours/documents.ts';
import { textEditing } from '../neighbours/text-editing.ts';
import { historyTarget } from './history-target.ts';
import { layers } from './layers.ts';
import { endOfChange, textPieces } from './text-pieces.ts';

export const TEXT_BLOCK = 'p, h1, h2, h3, h4, h5, h6, li, td, th, blockquote, pre, figcaption, dt, dd';

export interface TextSelection {
  start: number;
  end: number;
}

/** The line with the caret. Nothing but itself tells an empty one from the end of the line before. */
export interface CaretLine {
  el: Element;
  text: string;
  /** Where in it the caret stands. */
  at: number;
}

export interface LiveSelection extends TextSelection {
  tab: Element;
  line: CaretLine | null;
}

/** A line that the step puts into the page, which may have no words to be found by. */
interface ComingLine {
  id: string;
  /** Undo brings it back. Otherwise it is made again. */
  isBack: boolean;
}

/** The note that the person is writing, and where in the text its mark stands. */
interface WrittenNote {
  name: string;
  markAt: number;
}

export interface HistoryCaret {
  tabId: string;
  /** The tab's text before the step. */
  text: readonly string[];
  /** That of it before the notes. */
  textAbove: readonly string[];
  /** Null when the selection was not in this tab. */
  sel: TextSelection | null;
  line: CaretLine | null;
  comingLine: ComingLine | null;
  note: WrittenNote | null;
  /** The elements that the step gives other content. */
  changedIds: string[];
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
    const isCaret = startContainer === endContainer && startOffset === endOffset;
    const end = isCaret ? start : layers.textOffsetAt(tab, endContainer, endOffset);
    return start === null || end === null
      ? null
      : { tab, start, end, line: lineAt(tab, endContainer, endOffset) };
  } catch {
    return null;
  }
}

/** Null when the place is in no line below `root`. */
export function lineAt(root: Element, node: Node, offset: number, lines = TEXT_BLOCK): CaretLine | null {
  const el = (node instanceof Element ? node : node.parentElement)?.closest(lines);
  if (!el || el === root || !root.contains(el)) return null;
  return { el, text: el.textContent, at: layers.textOffsetAt(el, node, offset) ?? 0 };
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
    return {
      tabId: getOrAssignElementId(tab),
      ...textsOf(tab),
      sel,
      line: sel && live!.line,
      comingLine: comingLineOf(entry),
      note: sel && writtenNote(tab, live!.line),
      changedIds: operationsOf(entry).flatMap((operation) =>
        operation.type === 'elementReplace' ? (operation.elementId ?? []) : [],
      ),
      scrollTop,
      scrollLeft,
    };
  } catch {
    return null;
  }
}

/** `known` is what was selected on this side of the step, where that is known: its two ends, the caret's last. */
export function restoreHistoryCaret(caret: HistoryCaret | null, known: [Range, Range] | null = null): void {
  if (!caret) return;
  try {
    const tab = liveElementsByIds([caret.tabId])[0];
    if (!(tab instanceof HTMLElement)) return;
    if (!tab.isContentEditable) documents.armDocumentWritingSurface();
    if (!tab.isContentEditable) return;
    const isThere = known?.every(({ startContainer }) => tab.contains(startContainer));
    const ends = isThere ? known : endsAtChange(caret, tab);
    if (!ends) return;
    const [start, end] = ends;
    const range = document.createRange();
    range.setStart(start.startContainer, start.startOffset);
    range.setEnd(end.startContainer, end.startOffset);
    if (document.activeElement !== tab) writeAt(tab);
    // Without a selection in between: of a long text that was selected, the browser would lay out all once more.
    document
      .getSelection()
      ?.setBaseAndExtent(start.startContainer, start.startOffset, end.startContainer, end.startOffset);
    showRange(range, tab, caret);
  } catch (error) {
    console.warn('[history-caret] could not place the caret', String(error).slice(0, 80));
  }
}

function endsAtChange(caret: HistoryCaret, tab: Element): [Range, Range] | null {
  const now = textsOf(tab);
  const at = caret.sel?.end;
  const changed = endOfChange(caret.text, now.text, at);
  // Notes come and go with their marks: the person is where those are.
  const changedAt = markOfGone(caret.note, tab) ?? endOfChange(caret.textAbove, now.textAbove, at) ?? changed;
  const place = changedAt === null ? caret.sel : { start: changedAt, end: changedAt };
  const start = place && layers.rangeAtTextOffset(tab, place.start);
  const end = place && (place.end === place.start ? start : layers.rangeAtTextOffset(tab, place.end));
  if (!start || !end) return null;
  const isAsItWas = changed === null && place!.start === place!.end;
  const stayed = placeInLine(caret.line, end, isAsItWas);
  const come = isAsItWas ? placeInComingLine(caret, stayed ?? end) : null;
  const inLine = come ?? stayed ?? (changed === null ? null : emptiedLine(caret));
  return inLine ? [inLine, inLine] : [start, end];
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

function textsOf(tab: Element): Pick<HistoryCaret, 'text' | 'textAbove'> {
  const text = textPieces(tab);
  const notes = tab.querySelector(`:scope > [${FOOTNOTES_ATTR}]`);
  return { text, textAbove: notes ? textPieces(tab, notes) : text };
}

function writtenNote(tab: Element, line: CaretLine | null): WrittenNote | null {
  const name = line?.el.closest(`[${FOOTNOTE_NOTE_ATTR}]`)?.getAttribute(FOOTNOTE_NOTE_ATTR);
  const mark = name ? tab.querySelector(`[${FOOTNOTE_ATTR}="${CSS.escape(name)}"]`) : null;
  const markAt = mark && layers.textOffsetAt(tab, mark, 0);
  return markAt === null ? null : { name: name!, markAt };
}

function markOfGone(note: WrittenNote | null, tab: Element): number | null {
  return note && !tab.querySelector(`[${FOOTNOTE_NOTE_ATTR}="${CSS.escape(note.name)}"]`) ? note.markAt : null;
}

const DOC_TAB = '[data-lx-doc-tab]';

function operationsOf(entry: UndoEntry) {
  return entry.type === 'composite' ? entry.operations : [entry];
}

/** Of a line whose words have gone, the text tells nothing: the change could as well be in the lines beside it. */
function emptiedLine({ changedIds, comingLine }: HistoryCaret): Range | null {
  const ids = comingLine ? [...changedIds, comingLine.id] : changedIds;
  const emptied = liveElementsByIds(ids).filter(
    (el) => el?.matches(TEXT_BLOCK) && !el.textContent && !el.querySelector(':not(br)'),
  );
  return emptied.length === 1 ? layers.rangeAtTextOffset(emptied[0]!, 0) : null;
}

function comingLineOf(entry: UndoEntry): ComingLine | null {
  const operations = operationsOf(entry);
  const made = operations.findLast((operation) => operation.type === 'elementInsert');
  const taken = operations.findLast((operation) => operation.type === 'elementDelete');
  const madeId = made ? idOfMarkup(made.insertedOuterHTML) : null;
  if (madeId && !liveElementsByIds([madeId]).length) return { id: madeId, isBack: false };
  const takenId = taken ? idOfMarkup(taken.deletedOuterHTML) : null;
  return takenId && !liveElementsByIds([takenId]).length ? { id: takenId, isBack: true } : null;
}

/**
 * Whoever does Enter again writes on behind it. The line that a table took the place of has the caret again when the table goes.
 */
function placeInComingLine({ comingLine, line }: HistoryCaret, caret: Range): Range | null {
  const el = comingLine ? liveElementsByIds([comingLine.id])[0] : undefined;
  if (!comingLine || !el?.matches(TEXT_BLOCK)) return null;
  const isMeant = comingLine.isBack ? line !== null && !lineNow(line) : caret.comparePoint(el, 0) > 0;
  const holdsObject = !el.textContent && el.querySelector(':not(br)') !== null;
  return isMeant && !holdsObject ? layers.rangeAtTextOffset(el, 0) : null;
}

/** Another element may stand in its place. */
function lineNow({ el }: CaretLine): Element | undefined {
  if (el.isConnected) return el;
  const id = getElementId(el);
  return id ? liveElementsByIds([id])[0] : undefined;
}

/**
 * A step may change several places: where one of them is in the line with the caret, the person stays there. They also do when no
 * words have changed anywhere.
 */
export function placeInLine(line: CaretLine | null, place: Range, isAsItWas: boolean): Range | null {
  const now = line && lineNow(line);
  if (!now || now.contains(place.endContainer)) return null;
  if (now.textContent === line.text) return isAsItWas ? layers.rangeAtTextOffset(now, line.at) : null;
  const at = selectionAfterHistory(line.text, now.textContent, null);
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
