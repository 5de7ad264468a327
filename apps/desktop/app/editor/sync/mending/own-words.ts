// Somebody has deleted, moved or joined what this person was writing in. Their words stay: they get a home again, or go along.
import * as Y from 'yjs';
import { type CellValue, valuesBeside } from '#shared/page/cell-values.ts';
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { isOfSheet } from '#shared/page/format/page-kind.ts';
import { elementAt, ID_IN_TAG, isInTag } from '#shared/page/mend-blocks.ts';
import { isPartOf } from '#shared/text/is-part-of.ts';
import { computeMinimalEdit, type TextSplice } from '#shared/text/text-merge.ts';
import { runTogether } from '#shared/text/words.ts';
import { letterAt } from '../letters.ts';
import {
  bordersAround,
  hadWords,
  hasWords,
  idAt,
  isRebuilt,
  isWithin,
  type LostElement,
  leftIn,
  placeOfLost,
  startTagOf,
} from '../lost-text.ts';
import type { PageMemory } from '../page-memory.ts';
import { lostBefore, reviveElement, reviveValues, reviveWords } from '../revived-text.ts';
import { fromEnd, placeAfter, splice, textNow } from '../shared-text.ts';
import type { Changes } from './changed-places.ts';
import {
  begunWords,
  FORMATTING,
  houseWords,
  isInTextBlock,
  isText,
  type LeavingDeletion,
  TEXT_BLOCK,
} from './homeless-words.ts';
import { behindRow, putIntoCells } from './left-in-rows.ts';
import { afterMoves, type LeftBehind, leftAmongWords, type TextRun, wordsApart } from './moved-words.ts';
import { putValues, valueAt } from './whole-values.ts';

/**
 * Whoever was writing in an element that somebody else has moved takes their words there; what was taken away goes there,
 * too, whoever sees it first. False when there was neither.
 */
export function followMoves(
  memory: PageMemory,
  shared: Y.Text,
  before: string,
  changes: Changes,
  runs: readonly TextRun[],
): boolean {
  const now = textNow(shared);
  const { left: all, back } = afterMoves(before, now, changes, runs, (id, markup) => {
    const lost = memory.deleted.has(id) ? memory.lost.get(id) : undefined;
    // Words of others may have got into it since.
    return lost !== undefined && isPartOf(wordsIn(markup), wordsIn(lost.from.text.slice(lost.start, lost.end)));
  });
  // Of a cell's value that both have put there, one would be left outside of all cells.
  const left = all.filter(({ isThere, was, is }) => !isThere || (!isInTag(before, was) && valueAt(shared, is)));
  /** The paragraph that they began when somebody joined it to what stands before them. */
  const joinedOf = ({ removed }: LeftBehind) => [...removed.matchAll(ID_IN_TAG)].at(-1)?.[1];
  const own = left
    .flatMap((run) => (valueAt(shared, run.is) ? [run] : wordsApart(now, run)))
    // Whoever has moved a row gives it the new columns.
    .filter(({ is, length }) => !EMPTY_CELLS.test(now.slice(is, is + length)))
    .filter((run) => {
      const joined = joinedOf(run);
      return joined ? memory.removed.has(joined) : isOwnRun(memory, shared, now, run);
    });
  const values = own.flatMap(({ was, is, length }): CellValue[] => {
    const kind = isInTag(before, was) ? null : valueAt(shared, is);
    const value = { index: was, deleteCount: length, insert: now.slice(is, is + length), ...kind! };
    return kind && valuesBeside(now, before, [value]).size > 0 ? [value] : [];
  });
  const carried = new Map<TextSplice, string>();
  // Several may belong in front of the same end, which goes once.
  const lastAt = new Map(own.map((run) => [run.belongsAt, run]));
  // Where two people have moved the row, they belong in both of these, and go from here once.
  const leavesAt = new Map(own.map((run) => [run.is, run]));
  const inCells = new Set(values.map(({ index }) => index));
  const places = own.flatMap(({ was, belongsAt, replaces }) => (inCells.has(was) ? [] : belongsAt - replaces));
  const splices = [
    ...back.flatMap((gone) => takenAgain(now, gone, places)),
    ...own.flatMap((run) => {
      const { was, is, length, belongsAt, replaces } = run;
      const deleteCount = lastAt.get(belongsAt) === run ? replaces : 0;
      const words = { index: belongsAt - replaces, deleteCount, insert: now.slice(is, is + length) };
      const again = memory.takenAlong.find(({ first }) => Y.compareIDs(first, letterAt(shared, is)));
      const joined = again?.joined ?? joinedOf(run);
      if (joined) carried.set(words, joined);
      const gone = { index: is, deleteCount: length, insert: '' };
      return [...(leavesAt.get(is) === run ? [gone] : []), ...(inCells.has(was) ? [] : [words])];
    }),
  ];
  // Where several meet, what goes comes first, and then the words from the last to the first.
  const isOnlyGone = ({ insert }: TextSplice) => (insert ? 0 : 1);
  splices.reverse();
  splices.sort((one, other) => other.index - one.index || isOnlyGone(other) - isOnlyGone(one));
  const { clientID, store } = shared.doc!;
  shared.doc!.transact(() => {
    splice(shared, splices, (index, insert, place) => {
      const joined = carried.get(splices[place]!);
      const first = Y.createID(clientID, Y.getState(store, clientID));
      if (joined) memory.takenAlong.push({ joined, first, words: /^[^<]*/.exec(insert)![0] });
      shared.insert(index, insert);
    });
    if (values.length > 0) putValues(shared, [...valuesBeside(textNow(shared), before, values).values()]);
  });
  completeMoved(memory, shared, before, changes);
  return left.length + back.length > 0;
}

/**
 * Somebody has moved a paragraph before they could know that this person has deleted it, and so it stays. Of a word that was being
 * written there, they may have seen only the beginning: it gets the rest.
 */
function completeMoved(memory: PageMemory, shared: Y.Text, before: string, changes: Changes): void {
  if (memory.deleted.size === 0) return;
  for (const { arrived } of changes) {
    for (const { 0: mark, 1: id, index: at } of arrived.matchAll(ID_IN_TAG)) {
      const lost = memory.deleted.has(id!) ? memory.lost.get(id!) : undefined;
      if (!lost || !PARAGRAPH.test(startTagOf(lost)) || before.includes(mark)) continue;
      const markup = elementAt(arrived, arrived.lastIndexOf('<', at));
      const rest = markup && computeMinimalEdit(markup, lost.from.text.slice(lost.start, lost.end));
      if (!rest || rest.deleteCount > 0 || !REST_OF_WORD.test(markup[rest.index - 1] + rest.insert)) continue;
      const letters = Array.from(rest.insert, (_, place) => idAt(lost.from, lost.start + rest.index + place));
      const start = textNow(shared).indexOf(markup);
      if (start < 0 || !letters.every(({ client }) => memory.authors.has(client))) continue;
      splice(shared, [{ index: start + rest.index, deleteCount: 0, insert: rest.insert }]);
    }
  }
}

const PARAGRAPH = /^<(?:p|h[1-6]|li)[\s>]/i;
const EMPTY_CELLS = /^(?:<(t[dh])\b[^<>]*><\/\1>)+$/i;
const REST_OF_WORD = /^[\p{L}\p{M}\p{N}]{2,}(?:\s|&nbsp;)*$/u;

/** Takes away again what has come back. Where words are going into it, it stays their home, and only what else it says goes. */
function takenAgain(
  text: string,
  { is, length }: { is: number; length: number },
  places: readonly number[],
): TextSplice[] {
  const inside = places.filter((at) => at > is && at < is + length);
  if (inside.length === 0) return [{ index: is, deleteCount: length, insert: '' }];
  return Array.from(text.slice(is, is + length).matchAll(OUTSIDE_TAGS)).flatMap(({ 0: words, index }) => {
    const [from, end] = [is + index, is + index + words.length];
    const parts = [from, ...inside.filter((at) => at > from && at < end), end].sort(
      (one, other) => one - other,
    );
    return parts.slice(1).map((to, at) => ({ index: parts[at]!, deleteCount: to - parts[at]!, insert: '' }));
  });
}

const OUTSIDE_TAGS = /(?<=^|>)[^<>]+(?=<|$)/g;

/** The same where only words were taken elsewhere. */
export function followWords(memory: PageMemory, shared: Y.Text, before: string, changes: Changes): boolean {
  const isRead = memory.readByAll();
  // Where somebody sorts thousands of rows, looking for words takes long.
  const { store } = shared.doc!;
  const lastOwn = Array.from(memory.authors, (client) => ({ client, clock: Y.getState(store, client) - 1 }));
  if (lastOwn.every((id) => isRead({ id }))) return false;
  const now = textNow(shared);
  const splices = leftAmongWords(before, now, changes).flatMap(({ is, length, belongsAt }) => {
    const insert = now.slice(is, is + length);
    const letter = letterAt(shared, is);
    // Somebody may have taken the words around it elsewhere, and mean to leave it.
    if (memory.followed.has(insert) || !memory.hasWritten(shared, is) || isRead({ id: letter! })) return [];
    memory.followed.add(insert);
    return [
      { index: is, deleteCount: length, insert: '' },
      { index: belongsAt, deleteCount: 0, insert },
    ];
  });
  return splice(shared, fromEnd(splices));
}

/**
 * Somebody has moved a paragraph before they could know that this person has joined it to another one, with which its words have gone
 * elsewhere: it stays a paragraph, where they have put it.
 */
export function leaveMoved(memory: PageMemory, shared: Y.Text, changes: Changes): void {
  const isRead = memory.readByAll();
  memory.takenAlong = memory.takenAlong.filter(({ first }) => !isRead({ id: first }));
  const now = textNow(shared);
  memory.takenAlong = memory.takenAlong.filter(({ joined, first, words }) => {
    const mark = ` ${ELEMENT_ID_ATTR}="${joined}"`;
    // What came with a tab that they have moved may have gone again already.
    const at = changes.some(({ arrived }) => arrived.includes(mark)) ? now.indexOf(mark) : -1;
    const again = at < 0 ? [] : wordsAgain(words, elementAt(now, now.lastIndexOf('<', at)) ?? '');
    const letters = again.flatMap(({ 0: { length }, index }) =>
      lettersFrom(shared, Y.createID(first.client, first.clock + index), length),
    );
    splice(shared, fromEnd(letters));
    return again.length === 0;
  });
}

/** Those that the paragraph holds, when it holds all of them, or nothing else: its writer may have put in some since. */
function wordsAgain(words: string, markup: string): RegExpExecArray[] {
  const all = [...words.matchAll(/\S+\s*/g)];
  const held = new Set(markup.replace(/<[^<>]*>|&nbsp;/g, ' ').match(/\S+/g));
  const again = all.filter(([word]) => held.has(word.trim()));
  const holdsMore = new Set(again.map(([word]) => word.trim())).size < held.size;
  return holdsMore && again.length < all.length ? [] : again;
}

/** Gives what this person has written, and the deletions have left, a home again. Answers whether some of it was in a row. */
export function houseLeft(memory: PageMemory, shared: Y.Text, deletions: readonly LeavingDeletion[]): boolean {
  const taken: TextSplice[][] = [];
  for (const deletion of deletions) {
    // What went into a row further up has pushed on the rest.
    const left = deletion.left.map((letters) => ({ ...letters, is: taken.reduce(placeAfter, letters.is) }));
    const here = { ...deletion, left };
    const inRows = putIntoCells(textNow(shared), here, (at) => memory.hasWritten(shared, at));
    if (inRows) splice(shared, inRows);
    else houseOwnWords(memory, shared, here);
    if (inRows) taken.push(inRows);
  }
  return taken.length > 0;
}

/**
 * What somebody has deleted, and others were writing in, comes back with nothing but their words: everybody does so at once,
 * and alike. A row comes with all its cells, which keep their columns, and in a sheet with what they said, too; a table comes with such rows. False when there is no such thing,
 * or when it is less of a table than rows.
 */
export function returnHomes(
  memory: PageMemory,
  shared: Y.Text,
  deletions: readonly LeavingDeletion[],
): boolean {
  const now = textNow(shared);
  const lists = ownLostLists(memory, shared);
  const isRead = memory.readByAll();
  // Somebody may have made headings of thousands of lines.
  let known: ReadonlySet<string> | null = null;
  const isThere = (id: string) => (known ??= new Set(now.match(ID_IN_TAG))).has(` ${ELEMENT_ID_ATTR}="${id}"`);
  const isInLine = (lost: LostElement) => isInTextBlock(now, placeOfLost(shared, lost));
  const homes = memory.justLost.filter(([id, lost]) => {
    const left = FORMATTING.test(startTagOf(lost)) ? '' : leftIn(shared, lost);
    if (!left || !hasWords(left) || (TEXT_BLOCK.test(startTagOf(lost)) && !isText(left))) return false;
    if (isThere(id) || isRebuilt(shared, lost)) return false;
    if (lists.some((list) => isWithin(lost, list))) return true;
    // Only its tags were taken away, from around words that stay.
    if (!hadWords(lost) && hasWords(leftIn(shared, lost, isRead))) return false;
    if (!hadWords(lost) && !TEXT_BLOCK.test(startTagOf(lost))) return false;
    if (!isInLine(lost)) return true;
    // Whoever has written there since knew that it was one line.
    const isJustGone = deletions.some(({ removed }) => removed?.includes(startTagOf(lost)));
    return isJustGone && hadWords(lost) && bordersAround(lost).length > 0;
  });
  // What stood on both sides was to become one line: each part keeps the tags of its own.
  const borders = homes.flatMap(([, home]) => (isInLine(home) ? bordersAround(home) : []));
  const rows = homes.map(([, home]) => home).filter((home) => IS_ROW.test(startTagOf(home)));
  const isOfRows = (home: LostElement) => rows.some((row) => isWithin(home, row) || isWithin(row, home));
  if (!homes.length || homes.some(([, home]) => IN_TABLE.test(startTagOf(home)) && !isOfRows(home)))
    return false;
  const cells = rows.flatMap(cellsOf);
  const emptied = isOfSheet(now) ? cells.filter((cell) => !hasWords(leftIn(shared, cell))) : [];
  shared.doc!.transact(() => {
    for (const { is, begun } of deletions.flatMap(begunWords)) {
      if (memory.hasWritten(shared, is)) putBack(memory, shared, is, begun);
    }
    for (const [, home] of homes) if (!CELL.test(startTagOf(home))) reviveElement(shared, home);
    reviveWords(shared, borders);
    for (const cell of cells) reviveElement(shared, cell);
    reviveValues(shared, emptied);
  });
  return true;
}

/**
 * Everybody sees them; whoever wrote any of them gives them their home back, and so can go on in it at once. Where several
 * do, the same tags stand there twice, which is mended.
 */
export function houseOwnWords(memory: PageMemory, shared: Y.Text, { before, left }: LeavingDeletion): void {
  const now = textNow(shared);
  const homes = houseWords(before, now, left);
  const words = homes.findLast(({ insert }) => insert) ?? homes.at(-1);
  if (!words) {
    // They still have one, or somebody else has been quicker. How they began, their author sees to.
    for (const { is, begun } of begunWords({ before, left })) {
      if (now.endsWith(begun, is) || !memory.hasGoneOn(shared, is)) continue;
      putBack(memory, shared, is, begun, runTogether(now.slice(0, is), begun));
    }
    return;
  }
  const places = [words.index, ...left.map(({ is }) => is)];
  if (places.some((at) => memory.hasWritten(shared, at)))
    splice(shared, isOfSheet(now) ? behindRow(now, homes) : homes);
}

/**
 * Somebody may have corrected a word in thousands of places. That matters only where this person was writing at that moment: of what
 * others had read, they have left what they wanted to.
 */
export function withoutCorrections(
  memory: PageMemory,
  shared: Y.Text,
  deletions: LeavingDeletion[],
): LeavingDeletion[] {
  if (!deletions.some(({ isCorrection }) => isCorrection)) return deletions;
  const isRead = memory.readByAll();
  const unread: { first: Y.ID; from: number; end: number }[] = [];
  let at = 0;
  for (let item = shared._start; item; item = item.right) {
    if (item.deleted || !item.countable) continue;
    const end = at + item.length;
    if (memory.authors.has(item.id.client) && !isRead({ id: item.lastId }))
      unread.push({ first: item.id, from: at, end });
    at = end;
  }
  const isUnread = ({ is }: { is: number }) =>
    unread.some(
      ({ first: { client, clock }, from, end }) =>
        from <= is && is < end && !isRead({ id: Y.createID(client, clock + is - from) }),
    );
  return deletions.filter(({ isCorrection, left }) => !isCorrection || left.some(isUnread));
}

/** Somebody has taken away nothing but the tags around words that they had read. */
export function hasKeptWords(memory: PageMemory, shared: Y.Text, { removed, left }: LeavingDeletion): boolean {
  if (removed === undefined || hasWords(removed)) return false;
  const isRead = memory.readByAll();
  const text = textNow(shared);
  return left.some(({ is, length }) => {
    const at = is + text.slice(is, is + length).search(/[^\s<]/);
    const letter = at < is ? null : letterAt(shared, at);
    return letter !== null && isRead({ id: letter });
  });
}

function wordsIn(markup: string): string {
  return markup.replace(/<[^<>]*>|\s|&nbsp;/g, '');
}

function isOwnRun(
  memory: PageMemory,
  shared: Y.Text,
  now: string,
  run: { is: number; length: number },
): boolean {
  const markup = now.slice(run.is, run.is + run.length);
  const hasBroughtBack = Array.from(markup.matchAll(ID_IN_TAG)).some(([mark]) => memory.broughtBack.has(mark));
  return hasBroughtBack || memory.hasWritten(shared, run.is + tagsBefore(memory, now, run));
}

/** The tags around words that somebody had deleted come back from everybody alike: they are nobody's. */
function tagsBefore(memory: PageMemory, text: string, { is, length }: { is: number; length: number }): number {
  const [tags] = /^(?:<[^<>]*>|\s)*/.exec(text.slice(is, is + length))!;
  const hasComeBack = Array.from(tags.matchAll(ID_IN_TAG)).some(([, id]) => memory.lost.has(id!));
  return hasComeBack && tags.length < length ? tags.length : 0;
}

/**
 * The beginning of a word. Whoever has deleted it may be taking that back: it is to stand there once. `isBeside`: they have written another
 * word in its place, and nobody is to see the two as one.
 */
function putBack(memory: PageMemory, shared: Y.Text, at: number, begun: string, isBeside = false): void {
  const letter = letterAt(shared, at);
  // Where it stood, that word may stand by now: it comes right before its rest.
  const lost = letter && !isBeside && memory.lastTaken && lostBefore(shared, memory.lastTaken, letter, begun);
  shared.doc!.transact(() => {
    if (lost) reviveWords(shared, lost);
    else splice(shared, [{ index: at, deleteCount: 0, insert: begun }]);
    if (isBeside) splice(shared, [{ index: at, deleteCount: 0, insert: ' ' }]);
  });
}

/**
 * Points, and lists of them, that somebody has deleted while this person was writing there. Within another point, what is left
 * of them looks like words that were kept and joined to that one. Only who has just written them knows better.
 */
function ownLostLists(memory: PageMemory, shared: Y.Text): LostElement[] {
  const isOld = memory.readByAll();
  const isOwn = (item: Y.Item) => memory.authors.has(item.id.client) && !isOld(item);
  return memory.justLost
    .map(([, lost]) => lost)
    .filter((lost) => IN_LIST.test(startTagOf(lost)) && hasWords(leftIn(shared, lost, isOwn)))
    .filter((lost) => hadWords(lost) && !hasWords(leftIn(shared, lost, isOld)));
}

/** What takes away these letters, as far as they are still there. */
function lettersFrom(text: Y.Text, { client, clock }: Y.ID, length: number): TextSplice[] {
  const splices: TextSplice[] = [];
  let at = 0;
  for (let item = text._start; item; item = item.right) {
    if (item.deleted || !item.countable) continue;
    const start = Math.max(clock - item.id.clock, 0);
    const end = Math.min(clock + length - item.id.clock, item.length);
    if (item.id.client === client && start < end)
      splices.push({ index: at + start, deleteCount: end - start, insert: '' });
    at += item.length;
  }
  return splices;
}

/** Those of a row, whether they have ids or not. */
function cellsOf({ from, inner, innerEnd }: LostElement): LostElement[] {
  const cells: LostElement[] = [];
  let open: { start: number; inner: number } | null = null;
  for (const { 0: tag, index } of from.text.slice(inner, innerEnd).matchAll(/<\/?t[dh](?=[\s>])[^<>]*>/gi)) {
    const at = inner + index;
    if (!tag.startsWith('</')) open = { start: at, inner: at + tag.length };
    else if (open) cells.push({ from, ...open, innerEnd: at, end: at + tag.length });
  }
  return cells;
}

const IS_ROW = /^<tr[\s>]/i;
const CELL = /^<t[dh][\s>]/i;
const IN_LIST = /^<(?:li|ol|ul)[\s>]/i;
const IN_TABLE = /^<t(?:able|body|d|foot|h|head|r)[\s>]/i;
