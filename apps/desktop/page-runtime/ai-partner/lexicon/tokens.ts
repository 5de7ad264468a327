/** A text as the lexicon reads it: sentences of words, and the word that somebody is typing. */

/** A full stop inside a number or an address ends nothing. */
const SENTENCE_BREAK = /[.!?…]+["'”’»)\]]*(?:\s+|$)|[。！？]+|[\r\n]+/gu;
const WORD = /[\p{L}\p{N}][\p{L}\p{N}\p{M}]*(?:['’][\p{L}\p{N}\p{M}]+)*/gu;
/** Scripts that are written without spaces between the words. */
const UNSPACED =
  /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Thai}\p{Script=Lao}\p{Script=Khmer}\p{Script=Myanmar}]/u;

/** The words of each sentence. */
export function sentences(text: string): string[][] {
  return text
    .normalize('NFC')
    .split(SENTENCE_BREAK)
    .map(wordsOf)
    .filter((words) => words.length > 0);
}

export function lowerOf(word: string): string {
  return word.toLowerCase().replaceAll('’', "'");
}

export function isUnspaced(word: string): boolean {
  return UNSPACED.test(word);
}

/** The sentence before the caret: its finished words, and the one being typed. */
export function splitCaret(before: string): { prev: string[]; prefix: string } {
  const sentence = before.normalize('NFC').split(SENTENCE_BREAK).at(-1)!;
  const words = wordsOf(sentence);
  const last = words.at(-1);
  if (last === undefined) return { prev: [], prefix: '' };
  if (!sentence.endsWith(last) || isUnspaced(last)) return { prev: words, prefix: '' };
  return { prev: words.slice(0, -1), prefix: last };
}

function wordsOf(sentence: string): string[] {
  return sentence.match(WORD) ?? [];
}
