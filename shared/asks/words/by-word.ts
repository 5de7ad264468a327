import type { Lexicon } from './lexicon.ts';

/** Words kept for each lexicon; all are forgotten when there are more. */
const MOST_WORDS = 2000;

/** A function of a lexicon and a word that remembers its answers: an ask has the same words at every letter typed. */
export function byWord<T>(work: (lexicon: Lexicon, word: string) => T): (lexicon: Lexicon, word: string) => T {
  const known = new Map<Lexicon, Map<string, T>>();
  return (lexicon, word) => {
    let words = known.get(lexicon);
    if (!words) known.set(lexicon, (words = new Map()));
    let answer = words.get(word);
    if (answer === undefined && !words.has(word)) {
      if (words.size >= MOST_WORDS) words.clear();
      answer = work(lexicon, word);
      words.set(word, answer);
    }
    return answer as T;
  };
}
