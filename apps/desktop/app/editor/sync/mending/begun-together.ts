// Two people begin to write in the same place, such as an empty line, before either sees the other's letters. Their words would
// be read as one, so a space goes between them. All windows that see both put in the same one.
import * as Y from 'yjs';
import { isInTag } from '#shared/page/mend-blocks.ts';
import { FILE_AUTHORS } from '#shared/service/sync-events.ts';
import type { TextSplice } from '#shared/text/text-merge.ts';
import { areWordsApart, LETTER, runTogether } from '#shared/text/words.ts';
import { isNextTo, type LetterGap, putLastAlike } from '../done-alike.ts';
import { itemOf, letterAt, placeOf } from '../letters.ts';
import { textNow } from '../shared-text.ts';
import { type Changes, isRightBehind } from './changed-places.ts';
import { isValue } from './whole-values.ts';

/** Where the changes, which have just led to this text, have put the words of one right before or behind those of another. */
export function gapsToOpen(text: Y.Text, now: string, changes: Changes): LetterGap[] {
  const gaps: LetterGap[] = [];
  const letterAt = lettersInOrder(text);
  for (const { is, arrived } of changes) {
    for (const place of arrived ? [is, is + arrived.length] : []) {
      const gap = runTogether(now.slice(0, place), now.slice(place)) && !isInTag(now, place);
      if (gap) gaps.push(...gapAt(text, now, place, letterAt(place)));
    }
  }
  return gaps;
}

/** Answers for one place after the other: a colleague may have corrected a word in thousands of them. */
function lettersInOrder({ _start }: Y.Text): (place: number) => Y.ID | null {
  let item = _start;
  let start = 0;
  return (place) => {
    while (item && (item.deleted || !item.countable || start + item.length <= place)) {
      if (!item.deleted && item.countable) start += item.length;
      item = item.right;
    }
    return item && Y.createID(item.id.client, item.id.clock + place - start);
  };
}

/**
 * Somebody else has begun a word with the very letters that this person has begun one with, in the same place. Who was there writes
 * in front of what comes; "so" that became "so so" would be read as more behind it. So may several others have, each before the next.
 */
export function inFrontOfBegun(
  text: Y.Text,
  now: string,
  splice: TextSplice,
  isNews: (letter: { id: Y.ID }) => boolean,
): TextSplice {
  const { index, deleteCount, insert } = splice;
  if (deleteCount > 0 || isInTag(now, index)) return splice;
  let place = splice;
  let [start, turned] = [index, insert];
  while (start > 0 && turned.at(-1) === now[start - 1] && !/[<>&;]/.test(now[start - 1]!)) {
    const letter = letterAt(text, start - 1);
    if (!letter || !isNews({ id: letter })) break;
    start--;
    turned = turned.at(-1) + turned.slice(0, -1);
    const isWord = LETTER.test(turned[0]!) && areWordsApart(now.slice(0, start), turned[0]!);
    if (isWord) place = { index: start, deleteCount: 0, insert: turned };
  }
  // More letters in one word are meant for that word.
  return index - place.index < insert.length || /\s/.test(insert) ? place : splice;
}

/** Puts a space into each of them. */
export function openGaps(text: Y.Text, gaps: readonly LetterGap[]): void {
  for (const gap of gaps) putLastAlike(text, gap, ' ');
}

/**
 * Somebody writes a line anew, or joins it to another, and can't know yet which word this person has just written there: it then stands right
 * beside another one. Answers where two such words meet. The changes have led from `before` to `now`.
 */
export function wordsRunOn(
  text: Y.Text,
  before: string,
  now: string,
  changes: Changes,
  isNews: (letter: Y.ID) => boolean,
): LetterGap[] {
  const found: LetterGap[] = [];
  let isAnew = false;
  let start = 0;
  // Whoever takes away nothing but a space makes one word of two.
  const isOnePlace = changes.filter(({ removed }) => removed).length < 2;
  for (const [at, { removed, arrived, ...place }] of changes.entries()) {
    const [was, is] = [place.was + removed.length, place.is + arrived.length];
    if (!isRightBehind(place, changes[at - 1])) [start, isAnew] = [place.was, false];
    isAnew ||= arrived !== '';
    const isJoined = BORDER.test(removed) || (!isOnePlace && SPACE.test(removed)) || WORDS.test(removed);
    if (!(isAnew || isJoined) || !LETTER.test(now[is] ?? '') || !LETTER.test(now[is - 1] ?? '')) continue;
    // Another word stands behind the first letter of the one that it replaces. Beginning alike, it is that one, corrected.
    const isInstead = arrived !== '' && start + 1 === was && before[start] !== arrived[0];
    const from = isInstead ? start : was;
    if (!/(?:[\s>]|&nbsp;)$/.test(before.slice(Math.max(0, from - '&nbsp;'.length), from))) continue;
    if (!runTogether(now[is - 1]!, now[is]!) || isInTag(now, is)) continue;
    const [last, item] = [letterAt(text, is - 1), letterAt(text, is)];
    if (!last || !item || isValue(item.client)) continue;
    if (!(isAnew && isNews(item)) && !(isJoined && isOwnWord(text, now, is, isNews))) continue;
    const first = itemOf(text, item);
    if (!first || !knows(text, last, first)) found.push({ first: last, second: item });
  }
  return found;
}

/** Of the words before the place and behind it, this person has just written one, with all its letters: they don't go on in another. */
function isOwnWord(text: Y.Text, now: string, place: number, isNews: (letter: Y.ID) => boolean): boolean {
  return [-1, 1].some((step) => {
    let at = step < 0 ? place - 1 : place;
    for (; LETTER.test(now[at] ?? ''); at += step) {
      const letter = letterAt(text, at);
      if (!letter || !isNews(letter)) return false;
    }
    return true;
  });
}

/** Between two paragraphs. */
const BORDER = /^<\/(?:p|h[1-6]|li)>\s*<(?:p|h[1-6]|li)\b[^<>]*>$/i;
const SPACE = /^(?:\s+|&nbsp;)$/;
/** With the spaces on both sides: what was written behind them has none before it now. */
const WORDS = /^(?:\s|&nbsp;)+[^<>\s&][^<>]*(?<=\s|&nbsp;)$/;

/**
 * Puts a space between two words that still meet there. The author of the second may just have put back its beginning, perhaps with a space
 * in front.
 */
export function partWords(text: Y.Text, gaps: readonly LetterGap[]): void {
  for (const { first, second } of gaps) {
    const [before, behind] = [placeOf(text, first) ?? 0, placeOf(text, second) ?? 0];
    const now = textNow(text);
    const [, space, begun = ''] =
      BEGUN.exec(itemOf(text, first)?.deleted ? '' : now.slice(before + 1, behind)) ?? [];
    const at = behind - begun.length;
    if (space || itemOf(text, second)?.deleted || !runTogether(now.slice(0, at), now.slice(at))) continue;
    text.insert(at, ' ');
  }
}

const BEGUN = /^( ?)([\p{L}\p{M}\p{N}]+)$/u;

/**
 * Both have begun behind the same letter. Whoever knows of the other's words writes right behind one of them, or in front of the
 * first.
 */
function gapAt(text: Y.Text, now: string, place: number, second: Y.ID | null): LetterGap[] {
  const item = second && itemOf(text, second);
  if (!item?.origin || !isSame(item.id, second) || isValue(item.id.client)) return [];
  let last = item.left;
  while (last?.deleted && !holds(last, item.origin)) last = last.left;
  if (!last || last.deleted || isSame(last.lastId, item.origin)) return [];
  const first = firstBehind(text, item.origin, last.lastId);
  if (!first || first.client === second!.client || knows(text, first, item)) return [];
  // Nobody else is writing there: the file has another first word than the one that this was typed in front of.
  if (second!.client >= FILE_AUTHORS && isBeforeLetter(text, first)) return [];
  const start = placeOf(text, first);
  // Two who go on in one word mean that word.
  const isOneWord = start !== null && !areWordsApart(now.slice(0, start), now.slice(start, place));
  // Of three words, not all have heard of the one in the middle: the letter behind which all were begun is the same for everybody.
  return isOneWord ? [] : [{ first: item.origin, second: second! }];
}

/** Whether it was written right in front of another letter, which may have gone since. */
function isBeforeLetter(text: Y.Text, id: Y.ID): boolean {
  const next = itemOf(text, id)?.rightOrigin;
  const item = next && itemOf(text, next);
  if (!item || !(item.content instanceof Y.ContentString)) return false;
  return LETTER.test(item.content.str[next.clock - item.id.clock] ?? '');
}

/** The letter right behind `origin` with which its author came to write the one at `id`. */
function firstBehind(text: Y.Text, origin: Y.ID, id: Y.ID): Y.ID | null {
  let at = id;
  for (let steps = 0; steps < MOST_STEPS; steps++) {
    const item = itemOf(text, at);
    if (!item) return null;
    if (holds(item, origin)) return Y.createID(origin.client, origin.clock + 1);
    if (isSame(item.origin, origin)) return item.id;
    if (!item.origin) return null;
    at = item.origin;
  }
  return null;
}

/** Whether the letter was written in front of `other`, or of what was. */
function knows(text: Y.Text, letter: Y.ID, other: Y.Item): boolean {
  let next = itemOf(text, letter)?.rightOrigin ?? null;
  for (let steps = 0; next && steps < MOST_STEPS; steps++) {
    if (isSame(next, other.id)) return true;
    const item = itemOf(text, next);
    if (!item || !standsBefore(item, other)) return false;
    // It stands in the place of that one, within the word that it replaces.
    const isWithin = other.rightOrigin !== null && itemOf(text, other.rightOrigin)?.deleted;
    if (item.deleted && isWithin && isSame(next, other.origin) && !isNextTo(next, other.id)) return true;
    next = item.rightOrigin;
  }
  return false;
}

function standsBefore(one: Y.Item, other: Y.Item): boolean {
  let item: Y.Item | null = one;
  for (let steps = 0; item && steps < MOST_STEPS; steps++) {
    if (item === other) return true;
    item = item.right;
  }
  return false;
}

const MOST_STEPS = 1000;

function holds({ id, length }: Y.Item, { client, clock }: Y.ID): boolean {
  return id.client === client && id.clock <= clock && clock < id.clock + length;
}

function isSame(one: Y.ID | null, other: Y.ID | null): boolean {
  return Y.compareIDs(one, other);
}
