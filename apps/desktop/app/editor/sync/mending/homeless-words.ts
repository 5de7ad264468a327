// One person deletes a paragraph, or a whole slide, while another is writing in it. What was just written is left without
// a home: bare letters in the middle of the page. It gets back what it stood in, and nothing else of that comes back.
import { VOID_ELEMENTS } from '#shared/page/markup-tags.ts';
import { ID_IN_TAG, isInTag } from '#shared/page/mend-blocks.ts';
import { computeMinimalEdit, type TextSplice } from '#shared/text/text-merge.ts';
import { LETTER } from '#shared/text/words.ts';
import type { Changes } from './changed-places.ts';

/** Letters that a deletion has passed over, because they were written meanwhile: their places before it and now. */
export interface LeftLetters {
  was: number;
  is: number;
  length: number;
}

/**
 * The splices that house such words of `now`, from its end to its start. `before` is the page before the deletion came; what
 * the words stood in is found by what is `left`, or else by the words themselves.
 */
export function houseWords(before: string, now: string, left: LeftLetters[] = []): TextSplice[] {
  const edit = computeMinimalEdit(before, now);
  if (!edit?.insert.trim() || !edit.deleteCount) return [];
  // Both texts may begin or end alike in the middle of a tag.
  const index = isInTag(before, edit.index) ? before.lastIndexOf('<', edit.index) : edit.index;
  const end = edit.index + edit.deleteCount;
  const tail = isInTag(before, end) ? before.indexOf('>', end) + 1 - end : restOfWord(now, edit);
  const removed = before.slice(index, end + tail);
  const arrived = now.slice(index, edit.index + edit.insert.length + tail);
  // Other changes may have come with it: the words stand before the next element.
  const next = [...arrived.matchAll(/<[^<>]*>?/g)].find(([tag]) => !INLINE.test(tag));
  const found = arrived.slice(0, next?.index);
  // Its tag is gone, but somebody was giving it an id.
  const ids = [...found.matchAll(ID_IN_TAG)].filter((id) => !isInTag(found, id.index));
  const insert = ids.reduce(
    (text, { 0: id, index: at }) => text.slice(0, at) + ' '.repeat(id.length) + text.slice(at + id.length),
    found,
  );
  const rest = now.slice(0, index) + insert + now.slice(index + insert.length);
  const tags = [...insert.matchAll(/<[^<>]*>/g)].filter(([tag]) => FORMATTING.test(tag));
  const [words] = insert.match(/[^<>\s](?:[^<>]*[^<>\s])?(?=\s*(?:<|$))/) ?? [];
  if (/^[^<]*>/.test(insert)) return [];
  const withoutTags = tags
    .map((tag) => ({ index: index + tag.index, deleteCount: tag[0].length, insert: '' }))
    .reverse();
  if (!words) return openTags(insert).length > 0 ? withoutTags : [];
  const at = left.length > 0 ? left[0]!.was - index : removed.lastIndexOf(words);
  // An element that only became another one still has its id.
  const around = (at < 0 ? [] : openTags(removed.slice(0, at)))
    .filter((tag) => !FORMATTING.test(tag))
    .map((tag) => tag.replace(ID_IN_TAG, (id) => (rest.includes(id) ? '' : id)));
  if (!around.some((tag) => TEXT_BLOCK.test(tag)) || isInTextBlock(now, index)) return [];
  const ends = around.map((tag) => `</${/^<([^\s>]+)/.exec(tag)![1]}>`).reverse();
  const row = around.findIndex((tag) => /^<tr[\s>]/i.test(tag));
  if (row >= 0 && row < around.length - 1) {
    // The cell stays in its column: the others come back empty.
    const start = removed.lastIndexOf(around[row]!.slice(0, 3), at);
    const last = left.length > 0 ? left.at(-1)!.was - index : at;
    ends.splice(-1 - row, 0, emptyCells(cellsIn(removed.slice(last).split(/<\/tr>/i, 1)[0]!)));
    around.splice(row + 1, 0, emptyCells(cellsIn(removed.slice(start, at)) - 1));
  }
  const [from, to] = [insert.length - insert.trimStart().length, insert.trimEnd().length];
  const begun = begunWords({ before, left })
    .filter(({ is }) => is >= index + from && is < index + to)
    .map(({ is, begun }) => ({ index: is, deleteCount: 0, insert: begun }));
  // Words of several paragraphs stay apart.
  const borders = left
    .slice(1)
    .map(({ was, is }, place) => ({
      index: is,
      deleteCount: 0,
      insert: borderIn(before, left[place]!.was, was),
    }))
    .filter(({ index: place, insert: tags }) => tags && place > index + from && place < index + to)
    .map((border) => ({
      ...border,
      insert: border.insert.replace(ID_IN_TAG, (id) => (rest.includes(id) ? '' : id)),
    }));
  const withoutIds = ids
    .map(({ 0: id, index: at }) => ({ index: index + at, deleteCount: id.length, insert: '' }))
    .reverse();
  const idsBetween = (start: number, end: number) =>
    withoutIds.filter(({ index: at }) => at >= index + start && at < index + end);
  return [
    ...idsBetween(to, Infinity),
    { index: index + to, deleteCount: 0, insert: ends.join('') },
    ...[...withoutTags, ...idsBetween(from, to), ...begun, ...borders].sort(
      (one, other) => other.index - one.index,
    ),
    { index: index + from, deleteCount: 0, insert: around.join('') },
    ...idsBetween(0, from),
  ];
}

/** Their last word can end like the one that was taken away. Only bare words end at a tag. */
function restOfWord(now: string, { index, insert }: TextSplice): number {
  const end = index + insert.length;
  if (!LETTER.test(insert.at(-1) ?? '')) return 0;
  return /^[\p{L}\p{M}\p{N}]+(?=\s*<)/u.exec(now.slice(end, end + LONGEST_WORD))?.[0].length ?? 0;
}

const LETTERS = /^[\p{L}\p{M}\p{N}]+/u;

/** Whether it can stand in a paragraph, which somebody may have parted there. */
export function isText(markup: string): boolean {
  const tags = (markup.match(/<[^<>]*>/g) ?? []).filter((tag) => !INLINE.test(tag));
  return tags.length % 2 === 0 && tags.every((tag, at) => tag.startsWith('</') === (at % 2 === 0));
}

/** The first letters of words of which only the others are left, from the end of the text to its start. */
export function begunWords({ before, left }: LeavingDeletion): { is: number; begun: string }[] {
  return left
    .map(({ was, is }, place) => {
      const last = left[place - 1];
      return { is, begun: beginningOf(before, was, last && last.was + last.length) };
    })
    .filter(({ begun }) => begun)
    .reverse();
}

function cellsIn(markup: string): number {
  return markup.match(/<t[dh](?=[\s>])/gi)?.length ?? 0;
}

function emptyCells(count: number): string {
  return '<td></td>'.repeat(Math.max(0, count));
}

/** The tags between two places when they lie in different paragraphs: the end of the first and the start of the second. */
function borderIn(text: string, from: number, to: number): string {
  const between = text.slice(from, to);
  const tags = [...between.matchAll(WHOLE_TEXT_BLOCK)].map(([tag]) => tag);
  const end = tags.find((tag) => tag.startsWith('</'));
  const start = tags.findLast((tag) => !tag.startsWith('</'));
  if (!end || !start) return '';
  const isInRow = /^<t[dh]\b/i.test(start) && !/<\/tr>/i.test(between);
  return end + emptyCells(isInRow ? cellsIn(between) - 1 : 0) + start;
}

const WHOLE_TEXT_BLOCK = /<\/?(?:p|h[1-6]|li|td|th|blockquote|pre|figcaption)(?=[\s>])[^<>]*>/gi;

/** Whoever deleted the paragraph had seen only the first letters of the word that was being written, or some in its middle. */
function beginningOf(text: string, at: number, from = 0): string {
  const isCut = /[\p{L}\p{M}\p{N}]/u.test(text[at] ?? '');
  const before = text.slice(Math.max(from, at - LONGEST_WORD), at);
  return (isCut && /(?<![\p{L}\p{M}\p{N}&])[\p{L}\p{M}\p{N}]+$/u.exec(before)?.[0]) || '';
}

const LONGEST_WORD = 100;

/** A deletion that has left words behind. */
export interface LeavingDeletion {
  /** The text as it is now, but without this deletion. */
  before: string;
  left: LeftLetters[];
  /** What it took away; unknown when only the texts tell of it. */
  removed?: string;
  /**
   * It may only have corrected words: no tag is gone or new, and no word that is left has lost its beginning together with what stood in
   * front of it.
   */
  isCorrection?: boolean;
}

interface Change {
  was: number;
  is: number;
  wasEnd: number;
  isEnd: number;
  left: LeftLetters[];
  removed: string;
  arrived: string;
  hasCutWord: boolean;
}

/** Several changes may have come at once. Answers those that left words between two deletions, from the last to the first. */
export function leavingDeletions(before: string, now: string, changes: Changes): LeavingDeletion[] {
  const found: LeavingDeletion[] = [];
  /** Where the last one ends. */
  let [was, is] = [0, 0];
  let change: Change | null = null;
  let passed: LeftLetters[] = [];
  /** Right before the place. */
  let gone = '';
  /** How much is left there of a word whose beginning has gone, with what stood in front of it. */
  const restOfCut = () => {
    if (!change || !BEGINNING.test(gone.slice(-LONGEST_WORD)) || isInTag(now, is)) return 0;
    return LETTERS.exec(now.slice(is, is + LONGEST_WORD))?.[0].length ?? 0;
  };
  const end = (rest = restOfCut()) => {
    // Behind it, nothing has gone.
    if (change && rest) change.left.push({ was, is, length: rest });
    // Of a line that somebody has parted, only the start tag was left, and they have gone on behind it.
    const isOpen = change && !rest && START_OF_LINE.test(gone) && !isInTextBlock(now, is);
    const words = isOpen ? now.slice(is, endOfWords(now, is)).trimEnd().length : 0;
    if (change && words) {
      change.left.push({ was, is, length: words });
      change.isEnd += words;
    }
    if (change?.left.length) {
      const { was: start, is: place, wasEnd, isEnd, left, removed, arrived, hasCutWord } = change;
      found.push({
        removed,
        isCorrection: !hasCutWord && !/[<>]/.test(removed + arrived),
        before: now.slice(0, place) + before.slice(start, wasEnd) + now.slice(isEnd),
        left: left.map((letters) => ({ ...letters, was: letters.was - start + place })),
      });
    }
    change = null;
    passed = [];
  };
  for (const { removed, arrived, ...at } of changes) {
    // Before the first change lies most of a long page.
    if (change && at.is > is) {
      const run = now.slice(is, at.is);
      const rest = restOfCut();
      if (rest) change.hasCutWord = true;
      gone = '';
      const tags = run.match(/<[^<>]*>?|>/g) ?? [];
      if (!tags.every((tag) => INLINE.test(tag))) end(rest);
      else if (run.replace(ID_IN_TAG, '').trim()) passed.push({ was, is, length: run.length });
    }
    change ??= { ...at, wasEnd: 0, isEnd: 0, left: [], removed: '', arrived: '', hasCutWord: false };
    if (removed) change.left.push(...passed.splice(0));
    change.removed += removed;
    change.arrived += arrived;
    gone += removed;
    [was, is] = [at.was + removed.length, at.is + arrived.length];
    [change.wasEnd, change.isEnd] = [was, is];
  }
  end();
  return found.reverse();
}

/** Up to the next tag that doesn't stand among words. */
function endOfWords(text: string, at: number): number {
  const end = text.indexOf('<', at);
  if (end < 0) return text.length;
  return INLINE.test(text.slice(end, end + LONGEST_NAME)) ? endOfWords(text, end + 1) : end;
}

const LONGEST_NAME = 10;

const START_OF_LINE = /<(?:p|h[1-6]|li)(?:\s[^<>]*)?>$/i;

/** Of a word, with what stands in front of it. "&nb" is none. */
const BEGINNING = /[^\p{L}\p{M}\p{N}&][\p{L}\p{M}\p{N}]+$/u;

export const FORMATTING = /^<\/?(?:a|b|code|del|em|i|ins|mark|s|small|span|strong|sub|sup|u)[\s>]/i;
/** What stands among the words of a paragraph. */
export const INLINE = new RegExp(`${FORMATTING.source}|^<(?:br|wbr|img)[\\s>/]`, 'i');
export const TEXT_BLOCK = /^<(?:p|h[1-6]|li|td|th|blockquote|pre|figcaption)[\s>]/i;

/** The tags of the elements that are not closed again. */
function openTags(markup: string): string[] {
  const open: string[] = [];
  for (const [tag, slash, name] of markup.matchAll(/<(\/?)([a-z][^\s/>]*)[^>]*>/gi)) {
    if (slash) open.pop();
    else if (!VOID_ELEMENTS.has(name!.toLowerCase())) open.push(tag);
  }
  return open;
}

export function isInTextBlock(text: string, at: number): boolean {
  // It is mostly near, and a colleague may change thousands of cells at once.
  for (const reach of [NEAR, REACH]) {
    const last = [...text.slice(Math.max(0, at - reach), at).matchAll(ANY_TEXT_BLOCK)].at(-1);
    if (last) return !last[0].startsWith('</');
  }
  return false;
}

const ANY_TEXT_BLOCK = /<\/?(?:p|h[1-6]|li|td|th|blockquote|pre|figcaption)(?=[\s>])/gi;
const NEAR = 200;
const REACH = 20_000;
