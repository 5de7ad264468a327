/**
 * Merges two people's changes of one text word by word, for the cases in which an edit finds no certain place as a
 * whole. A word that either side took away is gone; what each side wrote stands where it was written, once, also when
 * both wrote the same. The texts may be markup: a tag counts as one word.
 *
 * A caller may mark a place in the local text with a control character from U+0080 to U+009F. It belongs to the word it
 * touches and changes none.
 */
import { latePattern } from './late-pattern.ts';
import { computeMinimalEdit, deletesUnseenText, rebaseEdit, type TextSplice } from './text-merge.ts';
import { UNSPACED } from './words.ts';

/**
 * `mergeLocalTyping` with an edit that is never cut inside a word: changed letters alone can find a place in the middle
 * of somebody else's word. Null when the edit has no certain place.
 */
export function mergeWordEdit(base: string, local: string, remote: string): string | null {
  if (local === base) return remote;
  if (remote === base) return local;
  const edit = wholeWords(base, local, computeMinimalEdit(base, local)!);
  const there = rebaseEdit(base, remote, edit);
  if (!there || deletesUnseenText(base, remote, edit, there)) return null;
  const end = there.index + there.deleteCount;
  const removed = base.slice(edit.index, edit.index + edit.deleteCount);
  // Others have gone on in the word that it was written behind, or have put a comma there, or the beginning of the next word.
  const isOther =
    remote[end] !== base[edit.index + edit.deleteCount] || remote[there.index - 1] !== base[edit.index - 1];
  const tearsWord = isOther && isLetter(remote[there.index - 1]) && /[^\s<]/.test(remote[end] ?? ' ');
  const runsIntoWord =
    (isLetter(remote[there.index - 1]) && (isLetter(removed[0]) || isLetter(edit.insert[0]))) ||
    (isLetter(remote[end]) && (isLetter(removed.at(-1)) || isLetter(edit.insert.at(-1))));
  return tearsWord || runsIntoWord ? null : remote.slice(0, there.index) + there.insert + remote.slice(end);
}

/**
 * The merged text, or null when the two sides differ so much that comparing them would take too long. With `overlap`
 * one side may hold a part of what the other wrote: then words that both have new at one place stand once.
 */
export function mergeWords(base: string, local: string, remote: string, overlap = false): string | null {
  const [from, mine, theirs] = [wordsOf(base), wordsOf(local), wordsOf(remote)];
  const toMine = changesOf(from.words, mine.words);
  const toTheirs = changesOf(from.words, theirs.words);
  if (!toMine || !toTheirs) return null;
  let merged = '';
  let last = '';
  const write = ({ space, word, marked }: Written) => {
    // Two words that nobody wrote next to each other have met because what stood between them is gone.
    const apart = !space && endsAsWord().test(last) && beginsAsWord().test(word);
    merged += (apart ? ' ' : space) + marked;
    if (word) last = word;
  };
  const end = from.words.length;
  for (let at = 0; at <= end; at++) {
    const theirNew = written(theirs, toTheirs.written[at]);
    const myNew = written(mine, toMine.written[at]);
    // Where both have rewritten the word before, one may hold what the other wrote there.
    const isRewritten = at > 0 && toMine.kept[at - 1]! < 0 && toTheirs.kept[at - 1]! < 0;
    bothWritten(theirNew, myNew, overlap || isRewritten).forEach(write);
    const [myPlace, theirPlace] = [toMine.kept[at]!, toTheirs.kept[at]!];
    if (myPlace >= 0 && theirPlace < 0) merged += marksIn(mine.marked[myPlace] ?? '');
    if (myPlace < 0 || theirPlace < 0) continue;
    const mySpace = mine.spaces[myPlace]!;
    const space = mySpace === from.spaces[at] ? theirs.spaces[theirPlace]! : mySpace;
    if (at < end) write({ space, word: from.words[at]!, marked: mine.marked[myPlace]! });
    else merged += space;
  }
  return merged;
}

/** The edit from the start of its first word to the end of its last. */
function wholeWords(base: string, local: string, edit: TextSplice): TextSplice {
  let start = edit.index;
  let end = edit.index + edit.deleteCount;
  const [first, last] = [base[start], base[end - 1]];
  if (isLetter(first) || isLetter(edit.insert[0])) while (isLetter(base[start - 1])) start--;
  if (isLetter(last) || isLetter(edit.insert.at(-1))) while (isLetter(base[end])) end++;
  const insert = local.slice(start, local.length - (base.length - end));
  return { index: start, deleteCount: end - start, insert };
}

function isLetter(char: string | undefined): boolean {
  return char !== undefined && beginsAsWord().test(char);
}

/** A word with the white space before it, and as it stands with a mark in it. */
interface Written {
  space: string;
  word: string;
  marked: string;
}

function written(side: Words, places: readonly number[] = []): Written[] {
  return places.map((at) => ({ space: side.spaces[at]!, word: side.words[at]!, marked: side.marked[at]! }));
}

function bothWritten(theirs: Written[], mine: Written[], overlap: boolean): Written[] {
  const [theirWords, myWords] = [theirs, mine].map((side) => side.map(({ word }) => word)) as [
    string[],
    string[],
  ];
  if (!overlap) return theirWords.join(' ') === myWords.join(' ') ? mine : [...theirs, ...mine];
  const all: Written[] = [];
  let [i, j] = [0, 0];
  for (const [nextI, nextJ] of [
    ...(longestCommon(theirWords, myWords) ?? []),
    [theirs.length, mine.length],
  ] as const) {
    all.push(...theirs.slice(i, nextI), ...mine.slice(j, nextJ), ...mine.slice(nextJ, nextJ + 1));
    [i, j] = [nextI + 1, nextJ + 1];
  }
  return all;
}

/** A text as its words, each with the white space before it; one more white space ends the text. */
interface Words {
  words: string[];
  /** The same words with the marks that they hold. */
  marked: string[];
  spaces: string[];
}

/** What one side did to the base. */
interface Changes {
  /** For each word of the base, and for its end, the place where the side has it now; -1 when it is gone. */
  kept: number[];
  /** The places of the side's new words, by the word of the base that they stand before. */
  written: number[][];
}

/** Where people write without spaces, each character counts. */
const SPACED = `(?!${UNSPACED})[\\p{L}\\p{M}\\p{N}_]`;
const MARK = '[\\u0080-\\u009f]';
const DIGITS = `(?:\\p{Nd}|${MARK})+`;
/** A price, a date or a time is one word: "10:00" that became "11:00" and "10:30" isn't "11:30". */
const NUMBER = `${DIGITS}(?:[.,:/-]${DIGITS})+`;
const eachWord = latePattern(
  `(\\s*)(<[^>]*>|&[#\\w]+;|${UNSPACED}\\p{M}*|${NUMBER}|(?:${SPACED}|${MARK})+|[^\\s]|$)`,
  'gu',
);
const MARKS = new RegExp(MARK, 'g');
const beginsAsWord = latePattern(`^${SPACED}`);
const endsAsWord = latePattern(`${SPACED}$`);

/** More differences than this are not worth the wait. */
const MAX_DIFFERENCES = 3000;

function wordsOf(text: string): Words {
  const found: Words = { words: [], marked: [], spaces: [] };
  for (const [, space, word] of text.matchAll(eachWord())) {
    found.spaces.push(space!);
    if (!word) break;
    found.marked.push(word);
    found.words.push(word.replace(MARKS, ''));
  }
  return found;
}

function marksIn(word: string): string {
  return (word.match(MARKS) ?? []).join('');
}

/** The fewest changes that turn one list of words into another. */
function changesOf(from: string[], to: string[]): Changes | null {
  let start = 0;
  while (start < from.length && start < to.length && from[start] === to[start]) start++;
  let tail = 0;
  const longestTail = Math.min(from.length, to.length) - start;
  while (tail < longestTail && from[from.length - 1 - tail] === to[to.length - 1 - tail]) tail++;
  const pairs = longestCommon(from.slice(start, from.length - tail), to.slice(start, to.length - tail));
  if (!pairs) return null;

  const kept = new Array<number>(from.length + 1).fill(-1);
  for (let i = 0; i < start; i++) kept[i] = i;
  for (const [i, j] of pairs) kept[start + i] = start + j;
  for (let i = 0; i <= tail; i++) kept[from.length - i] = to.length - i;

  const written: number[][] = [];
  let next = 0;
  kept.forEach((place, at) => {
    for (; place >= 0 && next < place; next++) (written[at] ??= []).push(next);
    if (place >= 0) next++;
  });
  return { kept, written };
}

/**
 * The places of a longest common run of words, in order, by the greedy search of E. W. Myers: with each further
 * difference it walks as far as it can on every diagonal k = x - y.
 */
export function longestCommon(from: string[], to: string[]): [number, number][] | null {
  const most = Math.min(from.length + to.length, MAX_DIFFERENCES);
  const middle = most + 1;
  const reached = new Int32Array(2 * most + 3);
  /** What was reached before each difference, on the diagonals that it could come from. */
  const before: Int32Array[] = [];
  for (let differences = 0; differences <= most; differences++) {
    before.push(reached.slice(middle - differences - 1, middle + differences + 2));
    for (let k = -differences; k <= differences; k += 2) {
      const written = comesFromAbove(reached, middle + k, k, differences);
      let x = written ? reached[middle + k + 1]! : reached[middle + k - 1]! + 1;
      while (x < from.length && x - k < to.length && from[x] === to[x - k]) x++;
      reached[middle + k] = x;
      if (x >= from.length && x - k >= to.length) return wayBack(before, from.length, to.length);
    }
  }
  return null;
}

/** Whether the walk came to this diagonal by a word of `to` (from k + 1) and not by one of `from` (from k - 1). */
function comesFromAbove(reached: Int32Array, at: number, k: number, differences: number): boolean {
  return k === -differences || (k !== differences && reached[at - 1]! < reached[at + 1]!);
}

function wayBack(before: Int32Array[], width: number, height: number): [number, number][] {
  const pairs: [number, number][] = [];
  let [x, y] = [width, height];
  for (let differences = before.length - 1; differences >= 0; differences--) {
    const reached = before[differences]!;
    const k = x - y;
    const at = k + differences + 1;
    const written = comesFromAbove(reached, at, k, differences);
    const startX = differences === 0 ? 0 : written ? reached[at + 1]! : reached[at - 1]!;
    const startY = differences === 0 ? 0 : startX - (written ? k + 1 : k - 1);
    const [diagonalX, diagonalY] =
      differences === 0 ? [0, 0] : written ? [startX, startY + 1] : [startX + 1, startY];
    while (x > diagonalX && y > diagonalY) pairs.push([--x, --y]);
    [x, y] = [startX, startY];
  }
  return pairs.reverse();
}
