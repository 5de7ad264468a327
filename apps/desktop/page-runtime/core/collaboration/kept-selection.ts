/**
 * What the person has selected in the text that is open, carried into a newer version of it: the next letter, or Backspace, is meant for just
 * these words, and never for what somebody else has written beside them.
 */
import { MOST_PIECES, piecesOf } from '#shared/text/markup-pieces.ts';
import { computeMinimalEdit, type TextSplice } from '#shared/text/text-merge.ts';
import { changedPieces } from '#shared/text/text-pieces.ts';
import { ANCHOR_MARK, CARET_MARK, joinPieces, type Piece } from '../operations/inner-markup.ts';
import { markupBefore } from './caret-places.ts';

/** `html` with a mark at each end of the selection; null when nothing is selected there, or nothing of it is left. */
export function withSelection(el: Element, pieces: readonly Piece[], html: string): string | null {
  const selection = document.getSelection();
  if (!selection || selection.isCollapsed) return null;
  const anchor = markupBefore(el, pieces, selection.anchorNode, selection.anchorOffset);
  const focus = markupBefore(el, pieces, selection.focusNode, selection.focusOffset);
  if (anchor === null || focus === null) return null;
  const now = joinPieces(pieces);
  const [start, end] = [Math.min(anchor, focus), Math.max(anchor, focus)];
  // A book is compared once, however many places are looked for.
  const edit = computeMinimalEdit(now, html);
  const carry = (place: number, isEnd: boolean) => (edit ? carried(now, html, edit, place, isEnd) : place);
  let from = carry(start, false);
  let to = carry(end, true);
  if (from === null || to === null || from >= to) return null;
  const whole = wholeEnds(now, start, end);
  if (whole.first) from = Math.max(carry(start, true) ?? from, lineAround(html, from)[0]);
  if (whole.last) to = Math.min(carry(end, false) ?? to, lineAround(html, to)[1]);
  const marks = anchor < focus ? [ANCHOR_MARK, CARET_MARK] : [CARET_MARK, ANCHOR_MARK];
  return html.slice(0, from) + marks[0] + html.slice(from, to) + marks[1] + html.slice(to);
}

/**
 * Whoever has selected a line from its first to its last letter means the line: what others write at its ends belongs to it. A word that
 * stands there alone may be meant as the word.
 */
function wholeEnds(markup: string, start: number, end: number): { first: boolean; last: boolean } {
  const has = (from: number, to: number) => /\S/.test(wordsOf(markup.slice(from, to)));
  const isWhole = ([first, last]: readonly [number, number]) =>
    has(Math.max(first, start), Math.min(last, end)) && !has(first, start) && !has(end, last);
  const areWords = /\S\s+\S/.test(wordsOf(markup.slice(start, end)));
  return {
    first: areWords && isWhole(lineAround(markup, start)),
    last: areWords && isWhole(lineAround(markup, end)),
  };
}

const wordsOf = (markup: string) => markup.replace(/<[^<>]*>|&nbsp;/g, ' ');

/** Where the line begins and ends in which a place lies. */
function lineAround(markup: string, place: number): readonly [start: number, end: number] {
  let start = place;
  let border: string | undefined;
  do {
    start = start > 0 ? markup.lastIndexOf('<', start - 1) : -1;
    BORDER.lastIndex = start;
    border = start < 0 ? '' : BORDER.exec(markup)?.[0];
  } while (border === undefined);
  let end = markup.indexOf('<', place);
  for (; end >= 0; end = markup.indexOf('<', end + 1)) {
    BORDER.lastIndex = end;
    if (BORDER.test(markup)) break;
  }
  return [Math.max(start, 0) + border.length, end < 0 ? markup.length : end];
}

const BORDER =
  /<\/?(?:p|h[1-6]|li|ul|ol|td|th|tr|table|blockquote|pre|div|section|figure|figcaption)(?=[\s>])[^<>]*>/iy;

/** Where a place in a text is after others have changed it. What they have put there stays outside of the selection. */
function carried(was: string, now: string, edit: TextSplice, place: number, isEnd: boolean): number | null {
  if (isEnd && now.startsWith(was.slice(0, place))) return place;
  if (!isEnd && now.endsWith(was.slice(place))) return now.length - (was.length - place);
  const there = placeAmongChanges(was, edit, place, isEnd);
  const isInTag =
    there !== null && there > 0 && now.lastIndexOf('<', there - 1) > now.lastIndexOf('>', there - 1);
  return isInTag ? null : there;
}

function placeAmongChanges(
  was: string,
  { index, deleteCount, insert }: TextSplice,
  place: number,
  isEnd: boolean,
): number | null {
  const [old, next] = [piecesOf(was.slice(index, index + deleteCount)), piecesOf(insert)];
  if (Math.max(old.list.length, next.list.length) > MOST_PIECES) return null;
  let moved = 0;
  for (const { from, to, newFrom, newTo } of changedPieces(old.list, next.list)) {
    const [start, end] = [index + old.starts[from]!, index + old.starts[to]!];
    if (place < start || (place === start && isEnd)) break;
    if (place < end) return index + next.starts[isEnd ? newFrom : newTo]!;
    moved = index + next.starts[newTo]! - end;
  }
  return place + moved;
}
