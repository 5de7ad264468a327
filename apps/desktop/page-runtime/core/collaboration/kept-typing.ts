/**
 * The words a person is typing, kept while a newer version of the page takes the place of what is shown. What the
 * shell has not yet received is put into the newer version where it belongs, and the caret stays in its place.
 */

import type { FrameDocMeta } from '#shared/frame/report-stamp.ts';
import { ENTERING_ATTR } from '#shared/page/editor-marks.ts';
import { GRID_ATTRS } from '#shared/sheets/grid-attrs.ts';
import { withIdsOnce } from '../history/replay/ids-once.ts';
import { assignIdsToDescendants, generateVeskaruneId } from '../identity/element-ids.ts';
import { writeAt } from '../input/write-at.ts';
import { mayHoldChrome } from '../operations/clean-markup.ts';
import {
  ANCHOR_MARK,
  CARET_MARK,
  innerPieces,
  joinPieces,
  opInnerHTML,
  type Piece,
  withoutMarks,
} from '../operations/inner-markup.ts';
import { putInner } from '../operations/put-inner.ts';
import { followAttributes } from '../operations/settle-children.ts';
import { caretTextOffset, markupBefore, placeCaretAtMarks, placeCaretAtTextOffset } from './caret-places.ts';
import type { FindByKey, KeyOf } from './element-keys.ts';
import { followedPieces } from './followed-markup.ts';
import { withSelection } from './kept-selection.ts';
import { mergeTyping } from './merge-typing.ts';
import type { ChangedPlace } from './own-changes.ts';
import { withOneValueEach } from './own-values.ts';
import type { KnownInner } from './partly-reported.ts';
import { beginReportLog, hostKnown } from './report-stamp.ts';

export interface KeptTyping {
  /** The element being typed in. It stays on the page as it is while everything around it is replaced. */
  el: HTMLElement;
  key: string;
  /** What the element is to hold afterwards, with `CARET_MARK` where the caret was, and `ANCHOR_MARK` where the selection began. */
  merged: string;
  /** What the incoming page holds there. */
  remoteInner: string;
  hadFocus: boolean;
  caretText: number | null;
  /** What the shell held there when it sent the page. */
  base: string | null;
}

/** What the last document changed in the element being typed in. */
export let lastRemoteChange: { base: string; remote: string } | null = null;

/** Text editing calls this when typing begins: what the element holds now is what later typing is measured against. */
export function noteTypingStart(el: Element): void {
  beginReportLog(el);
}

/** The element's inner markup without the runtime's chrome and marks. */
export function cleanInner(el: Element): string {
  const html = opInnerHTML(el);
  return mayHoldChrome(html) ? joinPieces(innerPieces(el)) : html;
}

/** The same, with `CARET_MARK` at the caret when the caret is inside. The page itself never holds the mark. */
export function innerWithCaret(el: Element, pieces: readonly Piece[] = innerPieces(el)): string {
  const inner = joinPieces(pieces);
  const selection = document.getSelection();
  const at = markupBefore(el, pieces, selection?.focusNode ?? null, selection?.focusOffset ?? 0);
  return at === null ? inner : inner.slice(0, at) + CARET_MARK + inner.slice(at);
}

/** Null when there is nothing to keep, or the incoming page has no such element any more. */
export function captureTyping(
  el: HTMLElement | null,
  incoming: Document,
  keyOf: KeyOf,
  find: FindByKey,
  meta: FrameDocMeta,
): KeptTyping | null {
  const key = el?.isConnected ? keyOf(el) : null;
  const counterpart = key && find(incoming, key);
  return el && key && counterpart ? keepTyping({ el, key, counterpart }, hostKnown(el, meta?.ack)) : null;
}

/** `known` is what both sides have started from. What the person `isWriting` in stays, whoever deletes it. */
export function keepTyping(place: ChangedPlace, known: KnownInner | null, isWriting = false): KeptTyping {
  const { el, key, counterpart } = place;
  const remoteInner = known?.newer ?? cleanInner(counterpart);
  const local = known && innerWithCaret(el, followedPieces(el));
  const isEntering = el.hasAttribute(ENTERING_ATTR);
  // Nobody types in it: what it shows was worked out here, from cells that may stand elsewhere by now.
  const isResult = !isEntering && el.matches(SHEET_CELL) && el.hasAttribute(GRID_ATTRS.formula);
  if (isEntering) el.setAttribute(ENTERING_ATTR, remoteInner);
  // What is typed into a sheet's cell takes the place of what it held, whoever wrote that.
  const merged = isEntering
    ? innerWithCaret(el, followedPieces(el))
    : isResult
      ? remoteInner
      : known && mergeKnown(place, known, local!, remoteInner, isWriting);
  // The selected cell has its formula and its look in attributes, which others may have changed.
  const isAsThere = isEntering || (merged !== null && withoutMarks(merged) === remoteInner);
  if (isAsThere && el.matches(SHEET_CELL)) followAttributes(el, counterpart);
  // The caret stays there while the shell has the keyboard, too.
  const hadFocus = el.contains(document.activeElement) || el.contains(getSelection()?.anchorNode ?? null);
  // The mark says it better, and counting the characters of a book takes a while.
  const shown = merged ?? remoteInner;
  const selected = withSelection(el, followedPieces(el), withoutMarks(shown));
  const caretText = (selected ?? shown).includes(CARET_MARK) ? null : caretTextOffset(el);
  return {
    el,
    key,
    merged: selected ?? shown,
    remoteInner,
    hadFocus,
    caretText,
    base: known?.inner ?? null,
  };
}

const SHEET_CELL = '[data-lx-sheet-tab] :is(td, th)';

function mergeKnown(
  place: ChangedPlace,
  { inner, exact, kept }: KnownInner,
  local: string,
  remoteInner: string,
  isWriting: boolean,
): string | null {
  const [base, mine, theirs] = withOneValueEach(place, [inner, local, remoteInner]);
  const merged = mergeTyping(base, mine, theirs, exact, isWriting, kept);
  // Two can have kept the paragraph that a third has deleted, each with their own words in it.
  return merged && withIdsOnce(merged, remoteInner, generateVeskaruneId);
}

/** Puts the kept typing into the page. Answers whether it holds words that the incoming page lacks. */
export function reinstateTyping(kept: KeptTyping | null, find: FindByKey): boolean {
  if (!kept) return false;
  const { el, merged, remoteInner, base } = kept;
  const isPutInAnew = !el.isConnected;
  if (isPutInAnew) {
    const counterpart = find(document, kept.key);
    if (counterpart && counterpart !== el) counterpart.replaceWith(el);
  }
  if (kept.hadFocus && !el.contains(document.activeElement)) writeAt(el);
  putInner(el, merged, followedPieces(el));
  nameNewParagraphs(el, merged);
  // Without a mark the words around the caret did not change, and the browser has kept it.
  const changed = followedPieces(el).filter(({ markup }) => withoutMarks(markup) !== markup);
  const nodes = changed.map(({ node }) => node);
  const marked = placeCaretAtMarks(nodes, kept.hadFocus, merged.includes(ANCHOR_MARK));
  // It doesn't keep it in what has left the page for a moment, as others moved what holds it.
  if (!marked && kept.hadFocus && (isPutInAnew || !el.contains(getSelection()?.focusNode ?? null))) {
    const offset = kept.caretText ?? offsetOfMark(merged);
    if (offset !== null) placeCaretAtTextOffset(el, offset);
  }
  lastRemoteChange = base !== null && base !== remoteInner ? { base, remote: remoteInner } : null;
  return withoutMarks(merged) !== remoteInner;
}

/** A paragraph that was made of what two people did is to have one id, not one from each window. */
export function nameNewParagraphs(el: Element, html: string): void {
  if (html.includes('<p>')) assignIdsToDescendants(el);
}

/** How much text stands before the mark; null when there is none. */
function offsetOfMark(html: string): number | null {
  const at = html.indexOf(CARET_MARK);
  const template = document.createElement('template');
  template.innerHTML = withoutMarks(html.slice(0, Math.max(0, at)));
  return at < 0 ? null : template.content.textContent!.length;
}
