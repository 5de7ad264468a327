// Somebody takes back that they have written over words in which a colleague was going on. The colleague's word has stayed, or they have put
// it back: it is not to come back once more.
import * as Y from 'yjs';
import { isInTag } from '#shared/page/mend-blocks.ts';
import { computeMinimalEdit, type TextSplice } from '#shared/text/text-merge.ts';
import { LETTER } from '#shared/text/words.ts';
import { itemOf, letterAt } from '../letters.ts';
import { idAt, type LostText, placeOfLost } from '../lost-text.ts';
import type { PageMemory } from '../page-memory.ts';

interface Word {
  at: number;
  word: string;
}

/** Where a word stands in what was taken away. */
interface LostWord {
  lost: LostText;
  start: number;
  end: number;
}

/** `next`, to which these splices lead, without those of the words that come back which still stand in their line. */
export function withoutKept(
  { taken, authors }: PageMemory,
  shared: Y.Text,
  text: string,
  splices: readonly TextSplice[],
  next: string,
): string {
  const isOver = taken.length > 0 && splices.some(({ deleteCount }) => deleteCount > 0);
  const edit = isOver && splices.length < MOST_PLACES ? computeMinimalEdit(text, next) : null;
  if (!edit?.deleteCount || edit.insert.length < SHORTEST || edit.insert.length > LONGEST) return next;
  const { index, insert } = edit;
  const [end, newEnd] = [index + edit.deleteCount, index + insert.length];
  if (/[<>]/.test(insert + text.slice(index, end)) || isInTag(text, index)) return next;
  const [start, last] = [text.lastIndexOf('>', index - 1) + 1, text.indexOf('<', end)];
  // Of a word of which a part comes back, the rest is no other one.
  const isPart = ({ at, word }: Word) =>
    at >= end ? at === end && isLetter(next[newEnd - 1]) : at + word.length === index && isLetter(next[index]);
  const beside = [...wordsIn(text, start, index), ...wordsIn(text, end, last)].filter((word) => !isPart(word));
  if (!beside.length) return next;
  const back = wordsIn(next, start, last + next.length - text.length).filter(
    ({ at, word }) => at < newEnd && at + word.length > index,
  );
  for (const lost of taken) {
    const known = lostWords(lost, back, index, newEnd);
    if (!known) continue;
    const left = [...beside];
    const kept = back.filter(({ word }, at) => {
      const was = known[at]!;
      const stands = left.findIndex((other) =>
        was
          ? hasGoneOn(shared, was, word, other) || isPutBack(shared, was, word, other, beside, authors)
          : other.word.startsWith(word) && hasStayed(shared, lost, other, known[at - 1], known[at + 1]),
      );
      if (stands >= 0) left.splice(stands, 1);
      return stands >= 0;
    });
    // What was never taken away still stands there, or something else is meant.
    if (!kept.length || back.some((word, at) => !known[at] && !kept.includes(word))) continue;
    return kept.reduceRight((html, { at, word }) => {
      const rest = html.slice(at + word.length);
      return html.slice(0, at) + rest.replace(/^(?:\s|&nbsp;)/, '');
    }, next);
  }
  return next;
}

/** Nobody types as much in one go. */
const SHORTEST = 4;
const LONGEST = 2000;
const MOST_PLACES = 100;

function wordsIn(text: string, start: number, end: number): Word[] {
  return Array.from(text.slice(start, end).matchAll(WORD), ({ 0: word, index }) => ({
    at: start + index,
    word,
  }));
}

const WORD = /(?:&(?!nbsp;)|[^\s&])+/g;

function isLetter(letter = ' '): boolean {
  return /[^\s;]/.test(letter);
}

/**
 * What each word was among those that were taken away: null for one that wasn't. The first and the last may have gone in part. Null when not
 * all of them come back.
 */
function lostWords(
  lost: LostText,
  back: readonly Word[],
  index: number,
  end: number,
): (LostWord | null)[] | null {
  if (/[<>]/.test(lost.text)) return null;
  const words = wordsIn(lost.text, 0, lost.text.length);
  let next = 0;
  const found = back.map(({ at, word }) => {
    const one = words[next];
    const place = one ? word.indexOf(one.word) : -1;
    if (!one || place < 0 || at + place > Math.max(at, index)) return null;
    if (at + place + one.word.length < Math.min(at + word.length, end)) return null;
    next++;
    return { lost, start: one.at, end: one.at + one.word.length };
  });
  return words.length > 0 && next === words.length ? found : null;
}

/** Somebody was just writing it when these two were taken away, and it has stood between them all along. */
function hasStayed(
  shared: Y.Text,
  lost: LostText,
  { at, word }: Word,
  before: LostWord | null | undefined,
  behind: LostWord | null | undefined,
): boolean {
  const placeOf = (letter: number) => placeOfLost(shared, { from: lost, start: letter - 1 });
  const isBetween = (!before || placeOf(before.end - 1) <= at) && (!behind || at <= placeOf(behind.start));
  const isNews = !lost.wasRead({ id: letterAt(shared, at + word.length - 1)! });
  return isBetween && isNews && !lost.cameLater({ id: letterAt(shared, at)! });
}

/** Somebody was writing right behind it, and the word that stands there is this one with what they wrote. */
function hasGoneOn(shared: Y.Text, { lost, end }: LostWord, word: string, other: Word): boolean {
  if (!other.word.startsWith(word) || other.word === word) return false;
  const letter = letterAt(shared, other.at + word.length);
  const item = itemOf(shared, letter)!;
  return Y.compareIDs(item.id, letter) && Y.compareIDs(item.origin, idAt(lost, end - 1));
}

/** It is the last that somebody was just writing there, and the first that they have written since. */
function isPutBack(
  shared: Y.Text,
  { lost, start, end }: LostWord,
  word: string,
  other: Word,
  beside: readonly Word[],
  authors: ReadonlySet<number>,
): boolean {
  const id = idAt(lost, end - 1);
  const written = writtenOn(shared, id);
  if (other.word !== word + written || (!written && lost.wasRead({ id }))) return false;
  const writerOf = (at: number) => letterAt(shared, at)!.client % PERSONS;
  const isNew = ({ at }: Word) => lost.cameLater({ id: letterAt(shared, at)! });
  const writer = writerOf(other.at);
  if (authors.has(writer) || !isNew(other)) return false;
  const places = Array.from({ length: lost.text.length }, (_, at) => at);
  const last = places.findLast((at) => /\S/.test(lost.text[at]!) && idAt(lost, at).client % PERSONS === writer);
  if (last === undefined || last < start || last >= end) return false;
  return beside.find((one) => isNew(one) && writerOf(one.at) === writer) === other;
}

/** What somebody had written behind that letter of a word before they heard that it was gone. */
function writtenOn(shared: Y.Text, { client, clock }: Y.ID): string {
  const { store } = shared.doc!;
  let letters = '';
  for (let at = clock + 1; at < Y.getState(store, client); at++) {
    const item: unknown = Y.getItem(store, Y.createID(client, at));
    if (!(item instanceof Y.Item) || !(item.content instanceof Y.ContentString)) break;
    const goesOn = item.id.clock < at || Y.compareIDs(item.origin, Y.createID(client, at - 1));
    const letter = item.content.str[at - item.id.clock]!;
    if (!goesOn || !LETTER.test(letter)) break;
    letters += letter;
  }
  return letters;
}

/** Whoever writes under several numbers has them this far apart. */
const PERSONS = 2 ** 32;
