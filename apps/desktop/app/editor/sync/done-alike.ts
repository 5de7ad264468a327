// What several windows do at once, each by itself and all alike, is to stand in the shared text once. Written under the number of
// a window, it would stand there as often as there are windows. So it goes under a number that follows from what is done and
// where: to the shared text, all of them are then one author telling the same thing.
import * as Y from 'yjs';
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { VOID_ELEMENTS } from '#shared/page/markup-tags.ts';
import { ID_IN_TAG } from '#shared/page/mend-blocks.ts';
import { secondHash } from '#shared/text/content-hash.ts';
import type { TextSplice } from '#shared/text/text-merge.ts';
import { FORMATTING, TEXT_BLOCK } from './homeless-words.ts';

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

/** A tag or word that was taken out of the shared text, with its first two letters as they are known there. */
interface LostPiece {
  text: string;
  first: Y.ID;
  second: Y.ID;
}

export interface LostElement {
  start: LostPiece;
  end: LostPiece;
  /** What a paragraph said. */
  inner: LostPiece[];
  /** Words have gone with it, so it wasn't only taken away from around them. */
  hadWords: boolean;
}

/** The elements that a change has taken away with both of their tags, by their ids. To be asked while the change is told. */
export function lostElements({ target, transaction }: Y.YTextEvent): [id: string, LostElement][] {
  const { deleteSet } = transaction;
  const length = [...deleteSet.clients.values()].flat().reduce((sum, { len }) => sum + len, 0);
  if (length < ELEMENT_ID_ATTR.length) return [];
  const items: { item: Y.Item; at: number }[] = [];
  let text = '';
  for (let item = target._start; item; item = item.right) {
    if (!(item.content instanceof Y.ContentString) || !Y.isDeleted(deleteSet, item.id)) continue;
    items.push({ item, at: text.length });
    text += item.content.str;
  }
  let reached = 0;
  /** To be asked in the order of the text. */
  const idAt = (place: number) => {
    while ((items[reached + 1]?.at ?? Infinity) <= place) reached++;
    const { item, at } = items[reached]!;
    return Y.createID(item.id.client, item.id.clock + place - at);
  };
  const open: { name: string; start: LostPiece; at: number; inner: LostPiece[] }[] = [];
  const lost: [string, LostElement][] = [];
  for (const { 0: piece, 1: slash, 2: name = '', index } of text.matchAll(PIECE)) {
    const place = { text: piece, first: idAt(index), second: idAt(index + Math.min(1, piece.length - 1)) };
    const isText = !name || FORMATTING.test(piece);
    if (isText) open.findLast(({ start }) => TEXT_BLOCK.test(start.text))?.inner.push(place);
    if (!name || VOID_ELEMENTS.has(name.toLowerCase())) continue;
    if (!slash) {
      open.push({ name: name.toLowerCase(), start: place, at: index + piece.length, inner: [] });
      continue;
    }
    const at = open.findLastIndex((one) => one.name === name.toLowerCase());
    const [element] = at < 0 ? [] : open.splice(at);
    const id = element && ID.exec(element.start.text)?.[1];
    if (!id) continue;
    const { start, inner } = element;
    lost.push([id, { start, end: place, inner, hadWords: hasWords(text.slice(element.at, index)) }]);
  }
  return lost;
}

/** Tags, words with the space behind them, and other space. */
const PIECE = /<(\/?)([a-z][^\s/>]*)[^<>]*>|[^<\s]+\s*|\s+|</gi;
const ID = new RegExp(ID_IN_TAG.source);

/** What others have written in it, which its deletion has passed over. */
export function leftIn(text: Y.Text, { start, end }: LostElement): string {
  const { store } = text.doc!;
  const last = Y.getItem(store, end.first);
  let left = '';
  for (let item: Y.Item | null = Y.getItem(store, start.second); item && item !== last; item = item.right) {
    if (!item.deleted && item.content instanceof Y.ContentString) left += item.content.str;
  }
  return left;
}

export function hasWords(markup: string): boolean {
  return /\S/.test(markup.replace(/<[^<>]*>|&nbsp;/g, '').replace(ID_IN_TAG, ''));
}

/** Puts the element's tags back where they were, around all that is still written between them. */
export function reviveElement(text: Y.Text, { start, end }: LostElement): void {
  revive(text, [start, end]);
}

/** The same with all that it said, when `markup` says it, too. */
export function reviveWhole(text: Y.Text, lost: LostElement, markup: string): void {
  reviveElement(text, lost);
  let at = 0;
  const isSaid = lost.inner.every((piece) => {
    const found = markup.indexOf(piece.text.trim(), at);
    at = found + piece.text.trim().length;
    return found >= 0;
  });
  // A word of one letter ends before the end tag.
  const pieces = lost.inner.map((piece) =>
    piece.text.length > 1 ? piece : { ...piece, second: lost.end.first },
  );
  if (isSaid && pieces.length > 0) revive(text, pieces);
}

function revive(text: Y.Text, lost: readonly LostPiece[]): void {
  text.doc!.transact((transaction) => {
    const pieces = lost.map(({ text: insert, first, second }) => ({
      left: Y.getItemCleanEnd(transaction, text.doc!.store, first) as Y.Item,
      right: Y.getItemCleanStart(transaction, second) as Y.Item,
      insert,
    }));
    putAlike(transaction, text, pieces);
  });
}

/** Where the element would begin. */
export function placeOfLost(text: Y.Text, { start }: LostElement): number {
  const place = Y.createRelativePositionFromJSON({ item: start.second });
  return Y.createAbsolutePositionFromRelativePosition(place, text.doc!)?.index ?? -1;
}

function putAlike(
  transaction: Y.Transaction,
  text: Y.Text,
  pieces: readonly { left: Y.Item; right: Y.Item | null; insert: string }[],
): void {
  const { store } = transaction.doc;
  const told = pieces.map(({ left, right, insert }) => [left.lastId, right?.id, insert]);
  const author = secondHash(JSON.stringify(told)) >>> 0;
  // Somebody else's have come already.
  if (Y.getState(store, author) > 0) return;
  for (const { left, right, insert } of pieces) {
    const id = Y.createID(author, Y.getState(store, author));
    const content = new Y.ContentString(insert);
    new Y.Item(id, left, left.lastId, right, right?.id ?? null, text, null, content).integrate(transaction, 0);
  }
  // It finds places by marks that it keeps.
  if (text._searchMarker) text._searchMarker.length = 0;
}

/** The items that end right before these places, which come from the last to the first. */
function itemsBefore(transaction: Y.Transaction, text: Y.Text, places: readonly number[]): Y.Item[] {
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
