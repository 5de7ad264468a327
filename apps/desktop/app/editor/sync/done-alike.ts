// What several windows do at once, each by itself and all alike, is to stand in the shared text once. Written under the number of
// a window, it would stand there as often as there are windows. So it goes under a number that follows from what is done and
// where: to the shared text, all of them are then one author telling the same thing.
import * as Y from 'yjs';
import { VOID_ELEMENTS } from '#shared/page/markup-tags.ts';
import { ID_IN_TAG } from '#shared/page/mend-blocks.ts';
import { secondHash } from '#shared/text/content-hash.ts';
import { isPartOf } from '#shared/text/is-part-of.ts';
import type { TextSplice } from '#shared/text/text-merge.ts';
import { firstWhere } from '#shared/values/first-where.ts';
import { TEXT_BLOCK } from './mending/homeless-words.ts';

/** `inserts` take nothing away and come from the end of the text to its start, none of them at the start itself. */
export function insertAlike(text: Y.Text, inserts: readonly TextSplice[]): void {
  text.doc!.transact((transaction) => {
    const lefts = itemsBefore(
      transaction,
      text,
      inserts.map(({ index }) => index),
    );
    putAlike(
      transaction,
      text,
      lefts.map((left, at) => ({ left, right: left.right, insert: inserts[at]!.insert })),
    );
  });
}

/** Two letters, neither of whose authors knew of the other's. */
export interface LetterGap {
  first: Y.ID;
  second: Y.ID;
}

/** Puts it right before the second letter, behind all that is still being written behind the first. */
export function putLastAlike(text: Y.Text, { first, second }: LetterGap, insert: string): void {
  text.doc!.transact((transaction) => {
    const left = Y.getItemCleanEnd(transaction, text.doc!.store, first) as Y.Item;
    const right = Y.getItemCleanStart(transaction, second) as Y.Item;
    const piece = { left, right, insert };
    putAlike(transaction, text, [piece], BEHIND_ALL + authorOf([piece]));
  });
}

/** Authors have smaller numbers. Of what is put behind the same letter, the greatest comes last. */
const BEHIND_ALL = 2 ** 32;

/** What one change took out of the shared text, and under which numbers its letters are known there. */
export interface LostText {
  text: string;
  runs: { at: number; id: Y.ID }[];
  time: number;
  /** Whether the same change has put this in. */
  cameWith: (item: Y.Item) => boolean;
  /** Whether this has come since. */
  cameLater: (item: Y.Item) => boolean;
}

/** An element in it: where its tags begin and end. */
export interface LostElement {
  from: LostText;
  start: number;
  inner: number;
  innerEnd: number;
  end: number;
}

/** What a change has taken away. To be asked while the change is told; null for single letters. */
export function lostText({ target, transaction }: Y.YTextEvent): LostText | null {
  const { deleteSet, beforeState, afterState } = transaction;
  const length = [...deleteSet.clients.values()].flat().reduce((sum, { len }) => sum + len, 0);
  if (length < LEAST_LOST) return null;
  const runs: LostText['runs'] = [];
  let text = '';
  for (let item = target._start; item; item = item.right) {
    if (!(item.content instanceof Y.ContentString) || !Y.isDeleted(deleteSet, item.id)) continue;
    runs.push({ at: text.length, id: item.id });
    text += item.content.str;
  }
  const cameWith = ({ id: { client, clock } }: Y.Item) =>
    clock >= (beforeState.get(client) ?? 0) && clock < (afterState.get(client) ?? 0);
  const cameLater = ({ id: { client, clock } }: Y.Item) => clock >= (afterState.get(client) ?? 0);
  return { text, runs, time: Date.now(), cameWith, cameLater };
}

const LEAST_LOST = 4;

/** The elements in it of which both tags are gone, by their ids. */
export function lostElements(from: LostText): [id: string, LostElement][] {
  const { text } = from;
  const open: { name: string; id: string | undefined; start: number; inner: number }[] = [];
  const lost: [string, LostElement][] = [];
  for (const { 0: tag, 1: slash, 2: name, index } of text.matchAll(TAG)) {
    const end = index + tag.length;
    if (!slash) {
      const id = ID.exec(tag)?.[1];
      if (!VOID_ELEMENTS.has(name!.toLowerCase()))
        open.push({ name: name!.toLowerCase(), id, start: index, inner: end });
      continue;
    }
    const at = open.findLastIndex((one) => one.name === name!.toLowerCase());
    const [element] = at < 0 ? [] : open.splice(at);
    if (!element?.id) continue;
    const { id, start, inner } = element;
    lost.push([id, { from, start, inner, innerEnd: index, end }]);
  }
  return lost;
}

const TAG = /<(\/?)([a-z][^\s/>]*)[^<>]*>/gi;
const ID = new RegExp(ID_IN_TAG.source);

export function startTagOf({ from, start, inner }: LostElement): string {
  return from.text.slice(start, inner);
}

/** Words have gone with it, so it wasn't only taken away from around them. */
export function hadWords({ from, inner, innerEnd }: LostElement): boolean {
  return hasWords(from.text.slice(inner, innerEnd));
}

/** Who wrote a letter of its; null when it said something else there. */
export function authorIn({ from, inner, innerEnd }: LostElement, place: number, letter: string): number | null {
  const at = inner + place;
  return at < innerEnd && from.text[at] === letter ? idAt(from, at).client : null;
}

export function idAt({ runs }: LostText, place: number): Y.ID {
  const { at, id } = runs[firstWhere(runs, (run) => run.at > place) - 1]!;
  return Y.createID(id.client, id.clock + place - at);
}

export function isWithin(inner: LostElement, outer: LostElement): boolean {
  return inner.from === outer.from && outer.start <= inner.start && inner.end <= outer.end;
}

/** What others have written in it, which its deletion has passed over. */
export function leftIn(
  text: Y.Text,
  lost: LostElement,
  counts: (item: Y.Item) => boolean = () => true,
): string {
  return textUpTo(text, lost, lost.innerEnd, counts);
}

/**
 * Whoever took its tags away has put others among its words, which they kept: a deck has got another design, or its old one
 * back.
 */
export function isRebuilt(text: Y.Text, lost: LostElement): boolean {
  // A new end tag stands within the old one, behind its first letter.
  return /<[^<>]*>/.test(textUpTo(text, lost, lost.end - 1, lost.from.cameWith));
}

function textUpTo(
  text: Y.Text,
  { from, start }: LostElement,
  end: number,
  counts: (item: Y.Item) => boolean,
): string {
  const { store } = text.doc!;
  const last = Y.getItem(store, idAt(from, end));
  let found = '';
  for (let item: Y.Item | null = Y.getItem(store, idAt(from, start + 1)); item && item !== last; ) {
    if (!item.deleted && item.content instanceof Y.ContentString && counts(item)) found += item.content.str;
    item = item.right;
  }
  return found;
}

export function hasWords(markup: string): boolean {
  return /\S/.test(markup.replace(/<[^<>]*>|&nbsp;/g, '').replace(ID_IN_TAG, ''));
}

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
  const open: LostWords[] = [];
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
    for (const words of piece.startsWith('<') ? [] : wordByWord(lost.from, lost.inner + index, piece)) {
      const end = words.start + words.insert.length;
      // Its author may be writing on in it, and bring back as much by himself.
      if (isNextTo(idAt(lost.from, end - 1), idAt(lost.from, end))) pieces.push([words.start, end]);
      else open.push(words);
    }
    if (piece.startsWith('<')) pieces.push([lost.inner + index, lost.inner + index + piece.length]);
  }
  const areThere = pieces.length === 0 || revive(text, lost.from, pieces);
  return reviveWords(text, open) && areThere && isThere;
}

/** What stood in a lost text from that place on, as it comes back. */
export interface LostWords {
  lost: LostText;
  start: number;
  insert: string;
}

/**
 * Each word by itself: others may bring back the same, and know more or fewer of them. Where one person was writing right in front of
 * another's word, these are two.
 */
export function wordByWord(lost: LostText, start: number, words: string): LostWords[] {
  return Array.from(words.matchAll(/\S+\s*|\s+/g)).flatMap(({ 0: word, index }) => {
    const first = start + index;
    const ends = Array.from({ length: word.length }, (_, at) => at + 1).filter(
      (end) => end === word.length || !isNextTo(idAt(lost, first + end - 1), idAt(lost, first + end)),
    );
    return ends.map((end, at) => {
      const from = at > 0 ? ends[at - 1]! : 0;
      return { lost, start: first + from, insert: word.slice(from, end) };
    });
  });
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
  const rest: LostWords[] = [];
  let at = 0;
  for (const [start, end] of [...done.sort(([one], [other]) => one - other), [lost.text.length, 0] as const]) {
    for (const { 0: piece, index } of lost.text.slice(at, start).matchAll(PIECE)) {
      if (piece.startsWith('<')) rest.push({ lost, start: at + index, insert: piece });
      else rest.push(...wordByWord(lost, at + index, piece));
    }
    at = end;
  }
  return reviveWords(text, rest) && areThere;
}

/** The beginning of a word of which only the letters from this one on are left, as it was taken away. */
export function lostBefore(text: Y.Text, lost: LostText, letter: Y.ID, begun: string): LostWords[] | null {
  const next: unknown = Y.getItem(text.doc!.store, letter);
  let item = next instanceof Y.Item && Y.compareIDs(next.id, letter) ? next.left : null;
  while (item?.deleted && placeIn(lost, item) < 0) item = item.left;
  const start = item?.deleted ? placeIn(lost, item) - begun.length : -1;
  return start >= 0 && lost.text.startsWith(begun, start) ? wordByWord(lost, start, begun) : null;
}

/** Behind which of the lost letters this item ends; -1 when it holds none of them. */
export function placeIn({ runs, text }: LostText, { id: { client, clock }, length }: Y.Item): number {
  let place = -1;
  for (const [at, run] of runs.entries()) {
    const size = (runs[at + 1]?.at ?? text.length) - run.at;
    const end = Math.min(clock + length, run.id.clock + size);
    if (run.id.client === client && end > Math.max(clock, run.id.clock)) place = run.at + end - run.id.clock;
  }
  return place;
}

export function isNextTo(one: Y.ID, other: Y.ID): boolean {
  return one.client === other.client && one.clock + 1 === other.clock;
}

/** Each where it was, and once, whoever else brings it back. Answers whether all of them are there now. */
export function reviveWords(text: Y.Text, words: readonly LostWords[]): boolean {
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

/** Whether several windows may have put that back there, each by itself. */
export function isPutAlike(item: Y.Item): boolean {
  if (!(item.content instanceof Y.ContentString)) return false;
  const told = [[item.origin, item.rightOrigin ?? undefined, item.content.str]];
  return Array.from({ length: MOST_TIMES }, (_, times) => numberOf(told, times)).includes(
    item.id.client % BEHIND_ALL,
  );
}

const MOST_TIMES = 10;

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

/** Where the element would begin. */
export function placeOfLost(text: Y.Text, { from, start }: Pick<LostElement, 'from' | 'start'>): number {
  const place = Y.createRelativePositionFromJSON({ item: idAt(from, start + 1) });
  return Y.createAbsolutePositionFromRelativePosition(place, text.doc!)?.index ?? -1;
}

/** Whether this window has put that in, and had not heard that others have. */
export function hasPutAlike({ doc }: Y.Text, { id }: Y.Item): boolean {
  return doneHere.get(doc!)?.has(id.client) === true;
}

/** Each has a number of its own, and a text with thousands of them is slow. */
export function countAlike({ doc }: Y.Text): number {
  return doneHere.get(doc!)?.size ?? 0;
}

const doneHere = new WeakMap<Y.Doc, Set<number>>();

interface PlacedPiece {
  left: Y.Item;
  right: Y.Item | null;
  insert: string;
}

/** The number under which everybody puts them in, who has done so as often. */
function authorOf(pieces: readonly PlacedPiece[], times = 0): number {
  return numberOf(
    pieces.map(({ left, right, insert }) => [left.lastId, right?.id, insert]),
    times,
  );
}

function numberOf(told: readonly unknown[], times: number): number {
  return secondHash(JSON.stringify(times ? [...told, times] : told)) >>> 0;
}

/** Nothing is left of what it has put in, or no more than the space behind a word. */
function isGone({ doc }: Y.Text, author: number): boolean {
  const items = doc!.store.clients.get(author);
  const isLeft = (item: Y.Item | Y.GC) => item instanceof Y.Item && !item.deleted;
  const left = items?.filter(isLeft) as Y.Item[] | undefined;
  const isSpace = ({ content }: Y.Item) => content instanceof Y.ContentString && /^\s*$/.test(content.str);
  return items !== undefined && left!.length < items.length && left!.every(isSpace);
}

/** Answers whether all of it is there now. */
function putAlike(
  transaction: Y.Transaction,
  text: Y.Text,
  pieces: readonly PlacedPiece[],
  author = authorOf(pieces),
): boolean {
  const { store } = transaction.doc;
  // Somebody else's have come already.
  if (Y.getState(store, author) > 0)
    return store.clients.get(author)!.every((item) => item instanceof Y.Item && !item.deleted);
  doneHere.set(transaction.doc, (doneHere.get(transaction.doc) ?? new Set()).add(author));
  for (const { left, right, insert } of pieces) {
    const id = Y.createID(author, Y.getState(store, author));
    const content = new Y.ContentString(insert);
    new Y.Item(id, left, left.lastId, right, right?.id ?? null, text, null, content).integrate(transaction, 0);
  }
  // It finds places by marks that it keeps.
  if (text._searchMarker) text._searchMarker.length = 0;
  return true;
}

/** The items that end right before these places, which come from the last to the first. */
export function itemsBefore(transaction: Y.Transaction, text: Y.Text, places: readonly number[]): Y.Item[] {
  const found: Y.Item[] = [];
  let start = 0;
  let item = text._start;
  for (const place of places.toReversed()) {
    while (item && (item.deleted || start + item.length < place)) {
      if (!item.deleted) start += item.length;
      item = item.right;
    }
    if (!item) throw new RangeError(`Place ${place} lies behind the text`);
    const { client, clock } = item.id;
    const last = Y.createID(client, clock + place - start - 1);
    found.unshift(Y.getItemCleanEnd(transaction, text.doc!.store, last) as Y.Item);
  }
  return found;
}
