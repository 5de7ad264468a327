// Which words of a rewritten line stood in the old one, so that the new ones can be shown as such.

import { straightQuotes } from './lines.ts';

/** A word, or the white space between two. A kept word has the quotation marks that it had. */
export interface RewritePiece {
  text: string;
  kept: boolean;
}

/** Longer lines are not compared: everything in them counts as new. */
export const MAX_WORDS = 120;

export function rewriteDiff(old: string, now: string): RewritePiece[] {
  const pieces = now.match(/\s+|\S+/g) ?? [];
  const was = old.match(/\S+/g) ?? [];
  const is = pieces.filter((piece) => /\S/.test(piece));
  const kept = was.length && was.length <= MAX_WORDS && is.length <= MAX_WORDS ? keptWords(was, is) : [];
  let word = 0;
  // A space goes with the word behind it.
  return pieces.map((text) => {
    const isWord = /\S/.test(text);
    const same = kept[isWord ? word++ : word];
    return { text: (isWord && same) || text, kept: same !== undefined };
  });
}

/** A stretch of the old line, and what stands there in the new one. */
export interface RewriteEdit {
  start: number;
  end: number;
  text: string;
}

/** What is to be changed in the old line for the new one. Words that are kept are in none of them. */
export function rewriteEdits(old: string, now: string): RewriteEdit[] {
  const edits: RewriteEdit[] = [];
  const words = [...old.matchAll(/\S+/g)];
  let start = 0;
  let text = '';
  const change = (end: number) => {
    const gone = old.slice(start, end);
    // The space around the words stays.
    const before = /^\s/.test(gone) && /^\s/.test(text) ? /^\s+/.exec(gone)![0].length : 0;
    const put = before ? text.trimStart() : text;
    const isSpaced = /\s$/.test(gone.slice(before)) && /\s$/.test(put);
    const after = isSpaced ? /\s+$/.exec(gone)![0].length : 0;
    if (gone.trim() || text.trim())
      edits.push({ start: start + before, end: end - after, text: isSpaced ? put.trimEnd() : put });
  };
  for (const piece of rewriteDiff(old, now)) {
    if (!piece.kept || !/\S/.test(piece.text)) {
      text += piece.text;
      continue;
    }
    while (words[0]![0] !== piece.text) words.shift();
    const { index } = words.shift()!;
    change(index);
    start = index + piece.text.length;
    text = '';
  }
  change(old.length);
  return edits;
}

/** For each new word the old one, where both belong to the longest row of words that the lines have in the same order. */
function keptWords(older: readonly string[], newer: readonly string[]): (string | undefined)[] {
  const [was, is] = [older.map(comparable), newer.map(comparable)];
  /** The length of that row from two places on. */
  const common = Array.from({ length: was.length + 1 }, () => new Array<number>(is.length + 1).fill(0));
  for (let i = was.length - 1; i >= 0; i--) {
    for (let j = is.length - 1; j >= 0; j--) {
      common[i]![j] =
        was[i] === is[j] ? common[i + 1]![j + 1]! + 1 : Math.max(common[i]![j + 1]!, common[i + 1]![j]!);
    }
  }
  const kept = is.map((): string | undefined => undefined);
  for (let i = 0, j = 0; i < was.length && j < is.length; ) {
    if (was[i] === is[j]) {
      kept[j++] = older[i++];
    } else if (common[i]![j + 1]! >= common[i + 1]![j]!) j++;
    else i++;
  }
  return kept;
}

/** A mark that stands alone, as in « oui », tells by its form whether it opens or ends. */
function comparable(word: string): string {
  return /[\p{L}\p{N}]/u.test(word) ? straightQuotes(word) : word;
}
