/**
 * Merges two people's changes of one text word by word, for the cases in which an edit finds no certain place as a
 * whole. A word that either side took away is gone; what each side wrote stands where it was written, once, also when
 * both wrote the same. The texts may be markup: a tag counts as one word.
 */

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
  const write = ({ space, word }: Written) => {
    // Two words that nobody wrote next to each other have met because what stood between them is gone.
    const apart = !space && ENDS_AS_WORD.test(last) && BEGINS_AS_WORD.test(word);
    merged += (apart ? ' ' : space) + word;
    if (!NO_TEXT.test(word)) last = word;
  };
  const end = from.words.length;
  for (let at = 0; at <= end; at++) {
    const theirNew = written(theirs, toTheirs.written[at]);
    const myNew = written(mine, toMine.written[at]);
    bothWritten(theirNew, myNew, overlap).forEach(write);
    const [myPlace, theirPlace] = [toMine.kept[at]!, toTheirs.kept[at]!];
    if (myPlace < 0 || theirPlace < 0) continue;
    const mySpace = mine.spaces[myPlace]!;
    const space = mySpace === from.spaces[at] ? theirs.spaces[theirPlace]! : mySpace;
    if (at < end) write({ space, word: from.words[at]! });
    else merged += space;
  }
  return merged;
}

/** A new word with the white space before it. */
interface Written {
  space: string;
  word: string;
}

function written(side: Words, places: readonly number[] = []): Written[] {
  return places.map((at) => ({ space: side.spaces[at]!, word: side.words[at]! }));
}

function bothWritten(theirs: Written[], mine: Written[], overlap: boolean): Written[] {
  const [theirWords, myWords] = [theirs, mine].map((side) => side.map(({ word }) => word)) as [
    string[],
    string[],
  ];
  if (!overlap) return theirWords.join(' ') === myWords.join(' ') ? theirs : [...theirs, ...mine];
  const all: Written[] = [];
  let [i, j] = [0, 0];
  for (const [nextI, nextJ] of [
    ...(longestCommon(theirWords, myWords) ?? []),
    [theirs.length, mine.length],
  ] as const) {
    all.push(...theirs.slice(i, nextI), ...mine.slice(j, nextJ), ...theirs.slice(nextI, nextI + 1));
    [i, j] = [nextI + 1, nextJ + 1];
  }
  return all;
}

/** A text as its words, each with the white space before it; one more white space ends the text. */
interface Words {
  words: string[];
  spaces: string[];
}

/** What one side did to the base. */
interface Changes {
  /** For each word of the base, and for its end, the place where the side has it now; -1 when it is gone. */
  kept: number[];
  /** The places of the side's new words, by the word of the base that they stand before. */
  written: number[][];
}

/** Scripts that are written without spaces between words. Each character counts there. */
const UNSPACED = '\\p{sc=Han}\\p{sc=Hira}\\p{sc=Kana}\\p{sc=Thai}\\p{sc=Laoo}\\p{sc=Khmr}\\p{sc=Mymr}';
const SPACED = `(?![${UNSPACED}])[\\p{L}\\p{M}\\p{N}_]`;
const WORD = new RegExp(`(\\s*)(<[^>]*>|&[#\\w]+;|[${UNSPACED}]\\p{M}*|(?:${SPACED})+|[^\\s]|$)`, 'gu');
const BEGINS_AS_WORD = new RegExp(`^${SPACED}`, 'u');
const ENDS_AS_WORD = new RegExp(`${SPACED}$`, 'u');

/** A caller may mark places with control characters; they stand for no text. */
const NO_TEXT = /^\p{Cc}$/u;

/** More differences than this are not worth the wait. */
const MAX_DIFFERENCES = 3000;

function wordsOf(text: string): Words {
  const found: Words = { words: [], spaces: [] };
  for (const [, space, word] of text.matchAll(WORD)) {
    found.spaces.push(space!);
    if (!word) break;
    found.words.push(word);
  }
  return found;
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
function longestCommon(from: string[], to: string[]): [number, number][] | null {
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
