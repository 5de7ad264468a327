// What a change has taken out of the shared text. Its letters keep their numbers there, so that it can be told where each of them stood, and
// what others have written between them.
import * as Y from 'yjs';
import { VOID_ELEMENTS } from '#shared/page/markup-tags.ts';
import { ID_IN_TAG } from '#shared/page/mend-blocks.ts';
import type { TextSplice } from '#shared/text/text-merge.ts';
import { firstWhere } from '#shared/values/first-where.ts';
import { placeOf } from './letters.ts';

/** What one change took out of the shared text, and under which numbers its letters are known there. */
export interface LostText {
  text: string;
  runs: { at: number; id: Y.ID }[];
  time: number;
  /** Whether the same change has put this in. */
  cameWith: (item: Pick<Y.Item, 'id'>) => boolean;
  /** Whether this has come since. */
  cameLater: (item: Pick<Y.Item, 'id'>) => boolean;
  /** Whether others had had the time to read this letter by then. */
  wasRead: (letter: { id: Y.ID }) => boolean;
}

/** What stood in it from that place on, as it comes back. */
export interface LostPiece {
  lost: LostText;
  start: number;
  insert: string;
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
export function lostText({ target, transaction }: Y.YTextEvent, wasRead: LostText['wasRead']): LostText | null {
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
  const cameWith = ({ id: { client, clock } }: Pick<Y.Item, 'id'>) =>
    clock >= (beforeState.get(client) ?? 0) && clock < (afterState.get(client) ?? 0);
  const cameLater = ({ id: { client, clock } }: Pick<Y.Item, 'id'>) => clock >= (afterState.get(client) ?? 0);
  return { text, runs, time: Date.now(), cameWith, cameLater, wasRead };
}

const LEAST_LOST = 4;

/** The elements in it of which both tags are gone, by their ids. */
export function lostElements(from: LostText): [id: string, LostElement][] {
  return elementsIn(from).lost;
}

/** The lines on both sides of it were joined to one: the tags that have ended the first and begun the other. Else none. */
export function bordersAround({ from, start, end }: LostElement): LostPiece[] {
  const { ends, open } = elementsIn(from);
  const [before, behind] = [ends[0], open[0]];
  const isBetween = before && behind && before.start < start && end <= behind.start;
  return isBetween && ends.length + open.length === 2 ? [before, behind] : [];
}

function elementsIn(from: LostText) {
  const { text } = from;
  const open: (LostPiece & { name: string })[] = [];
  const ends: LostPiece[] = [];
  const lost: [string, LostElement][] = [];
  for (const { 0: tag, 1: slash, 2: name, index } of text.matchAll(TAG)) {
    if (!slash) {
      if (!VOID_ELEMENTS.has(name!.toLowerCase()))
        open.push({ lost: from, start: index, insert: tag, name: name!.toLowerCase() });
      continue;
    }
    const place = open.findLastIndex((one) => one.name === name!.toLowerCase());
    const [element] = place < 0 ? [] : open.splice(place);
    if (!element) ends.push({ lost: from, start: index, insert: tag });
    const id = element && ID.exec(element.insert)?.[1];
    if (!element || !id) continue;
    const [start, inner] = [element.start, element.start + element.insert.length];
    lost.push([id, { from, start, inner, innerEnd: index, end: index + tag.length }]);
  }
  return { lost, open, ends };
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

/** What takes away again the tags and space that the same change has put in, from the end of the text to its start. */
export function withoutNew({ _start }: Y.Text, { cameWith }: LostText): TextSplice[] {
  const splices: TextSplice[] = [];
  let at = 0;
  for (let item = _start; item; item = item.right) {
    if (item.deleted || !(item.content instanceof Y.ContentString)) continue;
    const { length, lastId, content } = item;
    if (cameWith(item) && cameWith({ id: lastId }) && !hasWords(content.str))
      splices.unshift({ index: at, deleteCount: length, insert: '' });
    at += length;
  }
  return splices;
}

/** Where the element would begin. */
export function placeOfLost(text: Y.Text, { from, start }: Pick<LostElement, 'from' | 'start'>): number {
  return placeOf(text, idAt(from, start + 1)) ?? -1;
}
