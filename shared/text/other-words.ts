// Words that somebody has written over others, and what these have in common by chance.
import type { TextSplice } from './text-merge.ts';
import { endOfWord, type IsWriting, startOfWord } from './words.ts';

/**
 * "Nothing at all" became "N": that is the beginning of another word, and no more than a letter that it shares with the first one. Taken for
 * the same, it would stand behind what a colleague is writing there. A word is the same as long as most of it is left. Answers the splice with
 * the letters of others in it, as far as they stand between `from` and `to`.
 */
export function asOtherWords(
  text: string,
  splice: TextSplice,
  from = 0,
  to = text.length,
  isWriting?: IsWriting,
): TextSplice {
  const { index, deleteCount, insert } = splice;
  const end = index + deleteCount;
  const removed = text.slice(index, end);
  const [begun, ended] = [endOfWord(removed, 0), removed.length - startOfWord(removed, removed.length)];
  const before = begun && index - startOfWord(text, index, from, isWriting);
  const behind = ended && endOfWord(text, end, to, isWriting) - end;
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
