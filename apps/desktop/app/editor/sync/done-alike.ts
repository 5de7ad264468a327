// What several windows do at once, each by itself and all alike, is to stand in the shared text once. Written under the number of
// a window, it would stand there as often as there are windows. So it goes under a number that follows from what is done and
// where: to the shared text, all of them are then one author telling the same thing.
import * as Y from 'yjs';
import { secondHash } from '#shared/text/content-hash.ts';
import type { TextSplice } from '#shared/text/text-merge.ts';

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
export const BEHIND_ALL = 2 ** 33;

/** Whether several windows may have put that back there, each by itself. */
export function isPutAlike(item: Y.Item): boolean {
  if (!(item.content instanceof Y.ContentString)) return false;
  const told = [[item.origin, item.rightOrigin ?? undefined, item.content.str]];
  return Array.from({ length: MOST_TIMES }, (_, times) => numberOf(told, times)).includes(
    item.id.client % BEHIND_ALL,
  );
}

const MOST_TIMES = 10;

/** Whether this window has put that in, and had not heard that others have. */
export function hasPutAlike({ doc }: Y.Text, { id }: Y.Item): boolean {
  return doneHere.get(doc!)?.has(id.client) === true;
}

/** Each has a number of its own, and a text with thousands of them is slow. */
export function countAlike({ doc }: Y.Text): number {
  return doneHere.get(doc!)?.size ?? 0;
}

const doneHere = new WeakMap<Y.Doc, Set<number>>();

export interface PlacedPiece {
  left: Y.Item;
  right: Y.Item | null;
  insert: string;
}

/** The number under which everybody puts them in, who has done so as often. */
export function authorOf(pieces: readonly PlacedPiece[], times = 0): number {
  return numberOf(
    pieces.map(({ left, right, insert }) => [left.lastId, right?.id, insert]),
    times,
  );
}

function numberOf(told: readonly unknown[], times: number): number {
  return secondHash(JSON.stringify(times ? [...told, times] : told)) >>> 0;
}

/** Nothing is left of what it has put in, or no more than the space behind a word. */
export function isGone({ doc }: Y.Text, author: number): boolean {
  const items = doc!.store.clients.get(author);
  const isLeft = (item: Y.Item | Y.GC) => item instanceof Y.Item && !item.deleted;
  const left = items?.filter(isLeft) as Y.Item[] | undefined;
  const isSpace = ({ content }: Y.Item) => content instanceof Y.ContentString && /^\s*$/.test(content.str);
  return items !== undefined && left!.length < items.length && left!.every(isSpace);
}

/** Answers whether all of it is there now. */
export function putAlike(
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

export function isNextTo(one: Y.ID, other: Y.ID): boolean {
  return one.client === other.client && one.clock + 1 === other.clock;
}
