// Somebody takes back the deletion of words among which a colleague has written since. The page can't tell any more where those stood,
// and has them behind or in front of what comes back. The shared text still knows: what comes back goes around them.
import * as Y from 'yjs';
import { ID_IN_TAG, isInTag } from '#shared/page/mend-blocks.ts';
import { isInReference } from '#shared/text/markup-splices.ts';
import { computeMinimalEdit, type TextSplice } from '#shared/text/text-merge.ts';
import { withSplices } from '#shared/text/with-splices.ts';
import { LETTER } from '#shared/text/words.ts';
import { countAlike, isNextTo, isPutAlike } from '../done-alike.ts';
import { itemOf, letterAt, placeOf } from '../letters.ts';
import { idAt, type LostPiece, type LostText, placeIn } from '../lost-text.ts';
import { HEARD_AFTER_MS, type PageMemory } from '../page-memory.ts';
import { wordByWord } from '../revived-text.ts';
import { textNow } from '../shared-text.ts';
import { FORMATTING } from './homeless-words.ts';

/** What goes back to where it was in the shared text, and what is left of the change without it. */
interface AroundOthers {
  rest: TextSplice[];
  back: LostPiece[];
}

/**
 * Null when none of the splices puts such words back. `taken` is what this person has taken away, the last first. `isCarried`: what comes
 * back was cut, and is no typing, however short it is.
 */
export function aroundOthers(
  text: Y.Text,
  now: string,
  splices: readonly TextSplice[],
  taken: readonly LostText[],
  isOwn: (item: Y.Item) => boolean,
  isCarried: boolean,
): AroundOthers | null {
  if (!taken.length || splices.length > MOST_PLACES) return null;
  // Each is counted from what the ones before it have made: none of these may go.
  if (splices.some(({ index, deleteCount }, at) => at > 0 && index + deleteCount > splices[at - 1]!.index))
    return null;
  const changes = withoutSpaceBetween(now, splices);
  const parts = changes.map((splice) => wordsBackIn(text, now, splice, taken, isOwn, isCarried ? 1 : SHORTEST));
  const back = parts.flatMap((part) => part ?? []);
  const rest = changes.flatMap((splice, at) => {
    if (!parts[at]) return [splice];
    return splice.deleteCount ? [{ ...splice, insert: '' }] : [];
  });
  return back.length > 0 ? { rest, back } : null;
}

/**
 * Somebody takes back what they have deleted from one line to another, and colleagues were writing there: `next` has their words
 * wherever the page has put them among what comes back. Answers what it was, or null.
 */
export function linesBackIn(memory: PageMemory, shared: Y.Text, now: string, next: string): LostText | null {
  const mayBeBack = ({ text, time }: LostText) => {
    // By the id of a line that is gone, one knows it again, however late.
    const isKnown =
      time > Date.now() - HEARD_AFTER_MS || text.match(ID_IN_TAG)?.some((mark) => !now.includes(mark));
    const { length } = isKnown && text.length <= LONGEST_ALONE && isOverLines(text) ? saidIn(text) : '';
    return length > 0 && length <= next.length - now.length;
  };
  const all = memory.taken.filter(mayBeBack);
  const edit = all.length > 0 ? computeMinimalEdit(now, next) : null;
  if (!edit) return null;
  const { index, deleteCount, insert } = edit;
  const [gone, more] = [saidIn(now, index, deleteCount), sorted(saidIn(next, index, insert.length))];
  const isBack = (lost: LostText) => {
    // Whoever has joined two lines and types the same letters again means one line.
    if (lost.text.match(ID_IN_TAG)?.some((mark) => !next.includes(mark))) return false;
    if (sorted(saidIn(lost.text) + gone) !== more) return false;
    const places = [0, lost.text.length - 1].map((at) => placeOf(shared, idAt(lost, at))!);
    const areOthers = (from: number, end: number) => areNewOfOthers(memory, shared, lost, from, end);
    return areOthers(Math.min(...places), index) && areOthers(index + deleteCount, Math.max(...places));
  };
  return all.find(isBack) ?? null;
}

/** Whether all words between two places have come from others since that was taken away: nobody could see on which side of it they stand. */
function areNewOfOthers(
  memory: PageMemory,
  shared: Y.Text,
  lost: LostText,
  from: number,
  end: number,
): boolean {
  let at = 0;
  for (let item = shared._start; item && at < end; item = item.right) {
    if (item.deleted || !(item.content instanceof Y.ContentString)) continue;
    const part = item.content.str.slice(Math.max(0, from - at), Math.max(0, end - at));
    const isNew = lost.cameLater(item) && !memory.authors.has(item.id.client);
    if (!isNew && saidIn(part)) return false;
    at += item.length;
  }
  return true;
}

/** What is said there, without tags and space. Of a tag or a character reference that begins or ends outside, nothing counts. */
function saidIn(text: string, index = 0, length = text.length): string {
  return withoutSpace(text.slice(index, index + length).replace(/<[^<>]*>|^[^<>]*>|<[^<>]*$/g, ''));
}

function sorted(letters: string): string {
  return Array.from(letters).sort().join('');
}

/** Of several lines, one or both at the ends have stayed in part. */
function isOverLines(text: string): boolean {
  return /<\/?(?:p|h[1-6]|li)[\s>]/i.test(text) && !/^\s*<[^/].*>\s*$/s.test(text);
}

function withoutSpace(markup: string): string {
  return markup.replace(/\s|&nbsp;|<br>/g, '');
}

/** "one two " in front of " three" can be read as "one" in front of the space, and "two  " behind it. */
function withoutSpaceBetween(now: string, splices: readonly TextSplice[]): TextSplice[] {
  const changes: TextSplice[] = [];
  for (const splice of splices) {
    const last = changes.at(-1);
    const between = last && !splice.deleteCount && !last.deleteCount && now.slice(splice.index, last.index);
    const insert = between && SPACE.test(between) ? splice.insert + between + last!.insert : '';
    if (between && insert.endsWith(between))
      changes[changes.length - 1] = { ...splice, insert: insert.slice(0, -between.length) };
    else if (between && insert.startsWith(between))
      changes[changes.length - 1] = { ...last!, insert: insert.slice(between.length) };
    else changes.push(splice);
  }
  return changes;
}

function wordsBackIn(
  text: Y.Text,
  now: string,
  splice: TextSplice,
  taken: readonly LostText[],
  isOwn: (item: Y.Item) => boolean,
  shortest: number,
): LostPiece[] | null {
  for (const { start, words: read } of readings(now, splice, shortest)) {
    for (const lost of taken) {
      const line = linesIn(lost).get(withoutSpace(read));
      const others = line
        ? writtenAmong(text, lost, line.from, line.from + line.words.length, start, isOwn)
        : null;
      if (!line || !others) continue;
      // The page may not have heard of a colleague's last letters when these went along.
      const { from, words } = line;
      const [first, end] = [others[0], others.at(-1)];
      if (!first || !end) {
        // What somebody was writing there may still be on its way.
        const isThere = [start, start + splice.deleteCount].includes(placeOf(text, idAt(lost, from))!);
        const isRecent = lost.time > Date.now() - HEARD_AFTER_MS;
        const isShort = words.length < LONGEST_ALONE && countAlike(text) < MOST_ALIKE;
        const back = isThere && isRecent && isShort ? allAround(text, lost, from, from + words.length) : null;
        if (back && isSameChange(text, now, splice, back)) return back;
        continue;
      }
      if (start !== first.at && start !== end.at + end.words.length) continue;
      const isCut = ({ place, at, words: { length } }: Written) =>
        isInReference(words, place) || [at, at + length].some((border) => isWithinMark(now, border));
      if (others.some(isCut)) continue;
      // A space that was left of what has come back once before parts no word.
      const written = others.filter(({ words, isBack }) => !isBack && !SPACE.test(words));
      if (!written.length) return allAround(text, lost, from, from + words.length);
      let done = 0;
      const before = written.flatMap(({ place, words: written, goesOn }) => {
        const part = words.slice(done, place);
        const back = goesOn ? part : apart(part, written);
        const pieces = wordByWord(text, lost, from + done, back.slice(0, part.length));
        done = place;
        const last = pieces.at(-1);
        if (back.length > part.length && last)
          pieces[pieces.length - 1] = { ...last, insert: `${last.insert} ` };
        return pieces;
      });
      const last = written.at(-1)?.words ?? ' ';
      const rest = words.slice(done) + spaceBehind(text, lost, from + words.length);
      const isOneWord = !/\s|&nbsp;/.test(last) || !LETTER.test(last.at(-1)!) || !LETTER.test(rest[0] ?? '');
      const [next, ...more] = wordByWord(text, lost, from + done, rest);
      const behind = next && !isOneWord ? { ...next, insert: ` ${next.insert}` } : next;
      return [...before, ...(behind ? [behind] : []), ...more];
    }
  }
  return null;
}

/** Somebody who pastes the same words may have another space beside them. */
function isSameChange(text: Y.Text, now: string, splice: TextSplice, back: readonly LostPiece[]): boolean {
  const [{ lost, start }] = back as [LostPiece];
  const index = placeOf(text, idAt(lost, start))!;
  const put = { index, deleteCount: 0, insert: back.map(({ insert }) => insert).join('') };
  const taken = { ...splice, insert: '' };
  const both = index > splice.index ? [put, taken] : [taken, put];
  return withSplices(now, both) === withSplices(now, [splice]);
}

/** With the space on both sides: the line may have begun or ended there, and somebody may have gone on in it. */
function allAround(text: Y.Text, lost: LostText, from: number, end: number): LostPiece[] {
  const [before] = /(?:\s|&nbsp;)*$/.exec(lost.text.slice(Math.max(0, from - LONGEST_SPACE), from))!;
  const start = from - before.length;
  const isHere = placeOf(text, idAt(lost, start)) === placeOf(text, idAt(lost, from));
  const words = lost.text.slice(isHere ? start : from, end);
  return wordByWord(text, lost, end - words.length, words + spaceBehind(text, lost, end));
}

function spaceBehind(text: Y.Text, lost: LostText, end: number): string {
  const [space] = /^(?:\s|&nbsp;)*/.exec(lost.text.slice(end, end + LONGEST_SPACE))!;
  const [last, behind] = [end, end + space.length].map((at) => placeOf(text, idAt(lost, at - 1)));
  return last === behind ? space : '';
}

const LONGEST_SPACE = 20;
const LONGEST_ALONE = 2000;
const MOST_ALIKE = 1000;

/** What is put in, read in each way that leads to the same text: in front of "so", "so I do " may be "I do so ". */
function* readings(
  now: string,
  { index, deleteCount, insert }: TextSplice,
  shortest: number,
): Generator<Reading> {
  if (insert.length > LONGEST || isInTag(now, index)) return;
  if (insert.replace(/\s|&nbsp;/g, '').length < shortest) return;
  if (insert.match(/<[^<>]*>?/g)?.some((tag) => !FORMATTING.test(tag))) return;
  yield { start: index, words: insert.trim() };
  if (deleteCount) return;
  const most = Math.min(insert.length, MOST_TURNED);
  for (const step of [-1, 1]) {
    let turned = insert;
    for (let at = index; Math.abs(at - index) < most; at += step) {
      const letter = step < 0 ? turned.at(-1)! : turned[0]!;
      if (now[step < 0 ? at - 1 : at] !== letter || /[<>]/.test(letter)) break;
      turned = step < 0 ? letter + turned.slice(0, -1) : turned.slice(1) + letter;
      yield { start: at + step, words: turned.trim() };
    }
  }
}

interface Reading {
  start: number;
  words: string;
}

const MOST_TURNED = 200;
/** A picture's data is no words. */
const LONGEST = 20_000;
/** Nobody types as much in one go. */
const SHORTEST = 4;

/** A tag, or a character that is written with several letters. */
function isWithinMark(now: string, at: number): boolean {
  return isInTag(now, at) || isInReference(now, at);
}

/** All that was taken out of a line, by its letters. */
function linesIn(lost: LostText): ReadonlyMap<string, { from: number; words: string }> {
  const known = linesOf.get(lost);
  if (known) return known;
  const lines = new Map<string, { from: number; words: string }>();
  for (const { 0: line, index } of [LINE, WORDS].flatMap((all) => [...lost.text.matchAll(all)])) {
    const words = line.trim();
    const from = index + line.indexOf(words);
    if (!lines.has(withoutSpace(words))) lines.set(withoutSpace(words), { from, words });
  }
  linesOf.set(lost, lines);
  return lines;
}

const linesOf = new WeakMap<LostText, ReadonlyMap<string, { from: number; words: string }>>();
/** Some of its words may be bold. */
const LINE = new RegExp(`(?:[^<>]|(?=${FORMATTING.source.slice(1)})<[^<>]*>)+`, 'gi');
const WORDS = /(?<=^|>)[^<>]+(?=<|$)/g;

interface Written {
  /** How many of the letters that were taken away stand before it. */
  place: number;
  at: number;
  words: string;
  /** It was written right behind a letter of theirs, in the same word. */
  goesOn: boolean;
  /** Others have brought back some of these letters themselves. */
  isBack: boolean;
}

/**
 * What stands now among these letters, which were taken away, and what has come right beside them since. Null when this person has
 * written some of it: they have seen where it stands.
 */
function writtenAmong(
  text: Y.Text,
  lost: LostText,
  from: number,
  end: number,
  start: number,
  isOwn: (item: Y.Item) => boolean,
): Written[] | null {
  const { store } = text.doc!;
  const [first, last] = [idAt(lost, from), idAt(lost, end - 1)];
  const isWritten = (item: Y.Item) => item.deleted || (isWords(item) && lost.cameLater(item));
  let item: Y.Item | null = Y.getItem(store, first);
  while (item.left && isWritten(item.left)) item = item.left;
  item = unseenFrom(text, lost, item, start, isOwn) ?? item;
  const found: Written[] = [];
  let place = 0;
  let isBehind = false;
  let hasOthers = false;
  let back = 0;
  for (let steps = 0; item && steps < MOST_STEPS; item = item.right, steps++) {
    const { id, length, deleted } = item;
    // Of a word, the page may have had only the beginning when that went: its end is still there.
    const isEndOfWord = isBehind && isNextTo(last, id) && isWords(item) && !lost.wasRead(item);
    if (isBehind && !isWritten(item) && !isEndOfWord) break;
    if (deleted) {
      const known = isBehind ? -1 : placeIn(lost, item);
      if (known > from) place = Math.min(known, end) - from;
      isBehind ||= id.client === last.client && id.clock <= last.clock && last.clock < id.clock + length;
    } else if (isWords(item) && (!isOwn(item) || SPACE.test(item.content.str) || isPutAlike(item))) {
      const isBack = isPutAlike(item);
      if (isBack) back += item.length;
      hasOthers ||= !isOwn(item);
      const before = found.at(-1);
      if (before?.place === place && before.isBack === isBack) before.words += item.content.str;
      else {
        const goesOn = LETTER.test(item.content.str[0]!) && LETTER.test(characterOf(text, item.origin));
        found.push({ place, at: placeOf(text, id)!, words: item.content.str, goesOn, isBack });
      }
    } else return null;
  }
  if (!isBehind || back >= end - from) return null;
  if (hasOthers) return found;
  return back > 0 ? null : [];
}

/**
 * Of others' last letters in front of what was taken away, this person may have seen only some: they put it back at the `start` of the rest.
 * Null when there are none.
 */
function unseenFrom(
  text: Y.Text,
  lost: LostText,
  before: Y.Item,
  start: number,
  isOwn: (item: Y.Item) => boolean,
): Y.Item | null {
  const next = letterAt(text, start);
  if (!next || SPACE.test(textNow(text).slice(start, placeOf(text, before.id)!))) return null;
  for (let item = before.left; item; item = item.left) {
    if (item.deleted) continue;
    const { client, clock } = item.id;
    const holdsNext = client === next.client && clock <= next.clock && next.clock < clock + item.length;
    const first = holdsNext ? next : item.id;
    if (!isWords(item) || isOwn(item) || lost.wasRead({ id: first })) return null;
    if (holdsNext) return text.doc!.transact((step) => Y.getItemCleanStart(step, next) as Y.Item);
  }
  return null;
}

function characterOf(text: Y.Text, letter: Y.ID | null): string {
  const item = itemOf(text, letter);
  return item?.content instanceof Y.ContentString ? item.content.str[letter!.clock - item.id.clock]! : '';
}

function isWords(item: Y.Item): item is Y.Item & { content: Y.ContentString } {
  return item.content instanceof Y.ContentString && !/[<>]/.test(item.content.str);
}

/**
 * What comes back in front of others' words. Of a word that was being written the beginning was taken away, and its author has put it
 * back: it is to stand there once.
 */
function apart(words: string, written: string): string {
  const [begun] = LETTERS_AT_END.exec(words)!;
  for (let length = begun.length; length > 0; length--) {
    // All of the word, or others have begun one right in front of it.
    if (written.startsWith(begun.slice(-length)) && length === begun.length) return words.slice(0, -length);
  }
  return begun && LETTER.test(written[0]!) ? `${words} ` : words;
}

const LETTERS_AT_END = /[\p{L}\p{M}\p{N}]*$/u;
/** Whoever fills a sheet with formulas puts no words back, and looking for each of them takes its time. */
const MOST_PLACES = 100;
const SPACE = /^(?:\s|&nbsp;)*$/;
const MOST_STEPS = 10_000;
