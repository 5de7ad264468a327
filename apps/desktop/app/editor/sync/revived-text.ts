// Brings back what somebody has taken out of the shared text, each letter where it was. Others may do so at the same moment: all of them
// together bring it back once.
import * as Y from 'yjs';
import { isPartOf } from '#shared/text/is-part-of.ts';
import {
  authorOf,
  BEHIND_ALL,
  isGone,
  isNextTo,
  isPutAlike,
  type PlacedPiece,
  putAlike,
} from './done-alike.ts';
import { itemOf } from './letters.ts';
import {
  idAt,
  isWithin,
  type LostElement,
  type LostPiece,
  type LostText,
  lostElements,
  placeIn,
  startTagOf,
} from './lost-text.ts';
import { TEXT_BLOCK } from './mending/homeless-words.ts';
import { WORKED_OUT } from './mending/whole-values.ts';

/** Puts the element's tags back where they were, around all that is still written between them. */
export function reviveElement(text: Y.Text, { from, start, inner, innerEnd, end }: LostElement): boolean {
  return revive(text, from, [
    [start, inner],
    [innerEnd, end],
  ]);
}

/** The same with all that a paragraph said, when `markup` says it, too. */
export function reviveWhole(text: Y.Text, lost: LostElement, markup: string): boolean {
  const isThere = reviveElement(text, lost);
  if (!TEXT_BLOCK.test(startTagOf(lost))) return isThere;
  const pieces: [number, number][] = [];
  const open: LostPiece[] = [];
  const said = lost.from.text.slice(lost.inner, lost.innerEnd);
  // Half a tag, whose other half has gone before, would be one too many.
  if (/[<>]/.test(said.replace(/<[^<>]*>/g, ''))) return false;
  // Whoever has put in more, if only a space in the middle of a piece, brings back the same as all others.
  const hasAll = isPartOf(withoutSpace(said), withoutSpace(markup));
  let at = 0;
  for (const { 0: piece, index } of said.matchAll(PIECE)) {
    const found = hasAll ? at : markup.indexOf(piece.trim(), at);
    if (found < 0) return false;
    at = hasAll ? at : found + piece.trim().length;
    for (const words of piece.startsWith('<') ? [] : wordByWord(text, lost.from, lost.inner + index, piece)) {
      const end = words.start + words.insert.length;
      // Its author may be writing on in it, and bring back as much by himself.
      if (areTogether(text, lost.from, end)) pieces.push([words.start, end]);
      else open.push(words);
    }
    if (piece.startsWith('<')) pieces.push([lost.inner + index, lost.inner + index + piece.length]);
  }
  const areThere = pieces.length === 0 || revive(text, lost.from, pieces);
  return reviveWords(text, open) && areThere && isThere;
}

/**
 * Each word by itself: others may bring back the same, and know more or fewer of them. Where one person was writing right in front of
 * another's word, these are two, and so is what stands on both sides of others' letters.
 */
export function wordByWord(text: Y.Text, lost: LostText, start: number, words: string): LostPiece[] {
  return Array.from(words.matchAll(/\S+\s*|\s+/g)).flatMap(({ 0: word, index }) => {
    const first = start + index;
    const ends = Array.from({ length: word.length }, (_, at) => at + 1).filter(
      (end) => end === word.length || !areTogether(text, lost, first + end),
    );
    return ends.map((end, at) => {
      const from = at > 0 ? ends[at - 1]! : 0;
      return { lost, start: first + from, insert: word.slice(from, end) };
    });
  });
}

/** The letter at this place was written with the one before it, and nobody has written between the two. */
function areTogether(text: Y.Text, lost: LostText, at: number): boolean {
  const [last, next] = [idAt(lost, at - 1), idAt(lost, at)];
  if (!isNextTo(last, next)) return false;
  for (let item = itemOf(text, last); item && !holds(item, next); item = item.right) {
    const words = item.deleted || !(item.content instanceof Y.ContentString) ? '' : item.content.str;
    if (withoutSpace(words) && !isPutAlike(item)) return false;
  }
  return true;
}

function holds({ id, length }: Y.Item, { client, clock }: Y.ID): boolean {
  return id.client === client && id.clock <= clock && clock < id.clock + length;
}

/** All that was taken out of several lines, each piece where it was. Answers whether all of it is there now. */
export function reviveAll(text: Y.Text, lost: LostText): boolean {
  const elements = lostElements(lost).map(([, element]) => element);
  const isLine = (one: LostElement) => TEXT_BLOCK.test(startTagOf(one));
  const done: [start: number, end: number][] = [];
  let areThere = true;
  for (const element of elements) {
    const { start, inner, innerEnd, end } = element;
    if (elements.some((other) => other !== element && isLine(other) && isWithin(element, other))) continue;
    if (isLine(element)) {
      areThere = reviveWhole(text, element, lost.text.slice(start, end)) && areThere;
      done.push([start, end]);
    } else {
      areThere = reviveElement(text, element) && areThere;
      done.push([start, inner], [innerEnd, end]);
    }
  }
  const rest: LostPiece[] = [];
  let at = 0;
  for (const [start, end] of [...done.sort(([one], [other]) => one - other), [lost.text.length, 0] as const]) {
    for (const { 0: piece, index } of lost.text.slice(at, start).matchAll(PIECE)) {
      if (piece.startsWith('<')) rest.push({ lost, start: at + index, insert: piece });
      else rest.push(...wordByWord(text, lost, at + index, piece));
    }
    at = end;
  }
  return reviveWords(text, rest) && areThere;
}

/** The beginning of a word of which only the letters from this one on are left, as it was taken away. */
export function lostBefore(text: Y.Text, lost: LostText, letter: Y.ID, begun: string): LostPiece[] | null {
  const next: unknown = Y.getItem(text.doc!.store, letter);
  let item = next instanceof Y.Item && Y.compareIDs(next.id, letter) ? next.left : null;
  while (item?.deleted && placeIn(lost, item) < 0) item = item.left;
  const start = item?.deleted ? placeIn(lost, item) - begun.length : -1;
  return start >= 0 && lost.text.startsWith(begun, start) ? wordByWord(text, lost, start, begun) : null;
}

/** Each where it was, and once, whoever else brings it back. Answers whether all of them are there now. */
export function reviveWords(text: Y.Text, words: readonly LostPiece[]): boolean {
  return text.doc!.transact((transaction) => {
    let areThere = true;
    for (const { lost, start, insert } of words) {
      const { isRightInFront, ...gap } = gapFor(transaction, lost, start, insert);
      const piece = { ...gap, insert };
      const author = (times: number) => (isRightInFront ? BEHIND_ALL : 0) + authorOf([piece], times);
      let times = 0;
      // They may have come back before, and have been deleted again.
      while (isGone(text, author(times))) times++;
      areThere = putAlike(transaction, text, [piece], author(times)) && areThere;
    }
    return areThere;
  });
}

/** What these cells of a sheet said. It counts like a result: what somebody has typed there since takes its place. */
export function reviveValues(text: Y.Text, cells: readonly LostElement[]): void {
  text.doc!.transact((transaction) => {
    for (const { from, inner, innerEnd } of cells) {
      const insert = from.text.slice(inner, innerEnd);
      if (!insert) continue;
      const { isRightInFront: _, ...gap } = gapFor(transaction, from, inner, insert);
      const piece = { ...gap, insert };
      putAlike(transaction, text, [piece], WORKED_OUT + authorOf([piece]));
    }
  });
}

/** Right behind the word's first letter. Of a single one, its author may have gone on there: it goes in front of that. */
function gapFor(
  transaction: Y.Transaction,
  lost: LostText,
  start: number,
  { length }: string,
): Omit<PlacedPiece, 'insert'> & { isRightInFront: boolean } {
  const { store } = transaction.doc;
  const first = idAt(lost, start);
  const second = length > 1 && start + 1 < lost.text.length ? idAt(lost, start + 1) : null;
  const item = Y.getItemCleanStart(transaction, first) as Y.Item;
  if (item.origin && !(second && isNextTo(first, second))) {
    // Somebody may have written between the two since.
    const left = Y.getItemCleanEnd(transaction, store, item.origin) as Y.Item;
    return { left, right: item, isRightInFront: true };
  }
  const left = Y.getItemCleanEnd(transaction, store, first) as Y.Item;
  const right = second ? (Y.getItemCleanStart(transaction, second) as Y.Item) : left.right;
  return { left, right, isRightInFront: false };
}

function withoutSpace(markup: string): string {
  return markup.replace(/\s|&nbsp;/g, '');
}

/** Tags, words with the space behind them, and other space. */
const PIECE = /<[^<>]*>|[^<\s]+\s*|\s+|</g;

/** Each piece goes between its own first letter and the one behind that, so that all stay in their order. */
function revive(text: Y.Text, from: LostText, pieces: readonly [start: number, end: number][]): boolean {
  return text.doc!.transact((transaction) => {
    const places = pieces.map(([start, last]) => ({
      left: Y.getItemCleanEnd(transaction, text.doc!.store, idAt(from, start)) as Y.Item,
      right: Y.getItemCleanStart(transaction, idAt(from, start + 1)) as Y.Item,
      insert: from.text.slice(start, last),
    }));
    return putAlike(transaction, text, places);
  });
}
