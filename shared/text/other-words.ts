// Words that somebody has written over others, and what these have in common by chance.
import { UNSPACED } from './run-together.ts';
import type { TextSplice } from './text-merge.ts';

/**
 * "Nothing at all" became "N": that is the beginning of another word, and no more than a letter that it shares with the first one. Taken for
 * the same, it would stand behind what a colleague is writing there. A word is the same as long as most of it is left. Answers the splice with
 * the letters of others in it, as far as they stand between `from` and `to`.
 */
export function asOtherWords(text: string, splice: TextSplice, from = 0, to = text.length): TextSplice {
  const { index, deleteCount, insert } = splice;
  const end = index + deleteCount;
  const removed = text.slice(index, end);
  const [begun, ended] = [LETTERS_AT_START, LETTERS_AT_END].map((letters) => lengthOf(letters, removed)) as [
    number,
    number,
  ];
  const before = begun && lengthOf(LETTERS_AT_END, text.slice(Math.max(from, index - LONGEST_WORD), index));
  const behind = ended && lengthOf(LETTERS_AT_START, text.slice(end, Math.min(to, end + LONGEST_WORD)));
  // Of a single word, letters can have changed in its middle.
  const isOne = begun === removed.length;
  // "information" became "info", and only a single letter is what somebody begins with who writes over it.
  const isShorter = isOne && !insert && before + behind > 1;
  const isOther = (left: number, gone: number) => (isOne ? !isShorter && before + behind < gone : left <= gone);
  const start = isOther(before, begun) ? index - before : index;
  const last = isOther(behind, ended) ? end + behind : end;
  return {
    index: start,
    deleteCount: last - start,
    insert: text.slice(start, index) + insert + text.slice(end, last),
  };
}

function lengthOf(letters: RegExp, text: string): number {
  return letters.exec(text)?.[0].length ?? 0;
}

/** Of a sentence that is written without spaces, nobody can tell the words: each letter stands for itself. */
const LETTER = `(?!${UNSPACED.source})[\\p{L}\\p{M}\\p{N}]`;
export const LETTERS_AT_START = new RegExp(`^(?:${LETTER})+`, 'u');
/** "nbsp" isn't any word. */
export const LETTERS_AT_END = new RegExp(`(?<![&#]|${LETTER})(?:${LETTER})+$`, 'u');
export const LONGEST_WORD = 100;
