/**
 * The rest of the word that somebody is typing, when there is little doubt about it. A name or a term that only this page
 * has comes before the words of the language, which can't know it.
 */
import { rank, wordDone } from './rank.ts';
import { lowerOf } from './tokens.ts';
import { DOC_WEIGHT, prefixRange, type WordModel } from './word-model.ts';

const LEAST_TYPED = 3;
const LEAST_ADDED = 2;
const LEAST_CERTAIN = 0.4;

export interface Completion {
  /** What comes after the caret. */
  text: string;
  /** The whole word. */
  word: string;
}

export function complete(
  model: WordModel,
  { prev, prefix, rejected }: { prev: readonly string[]; prefix: string; rejected: ReadonlySet<string> },
): Completion | null {
  const typed = lowerOf(prefix);
  if (typed.length < LEAST_TYPED || !/^\p{L}/u.test(typed)) return null;
  const own = prefixRange(model, typed);
  const isWhole = wordDone(model, typed);
  const terms = own.filter(
    (word) => isTerm(model, word) && (!isWhole || shownOf(model, word).startsWith(prefix)),
  );
  const known = isWhole ? [] : model.base ? prefixRange(model.base, typed) : own;
  for (const candidates of [terms, known]) {
    const best = rank(
      model,
      prev,
      candidates.filter((word) => !rejected.has(word)),
    )[0];
    if (best && best.p >= LEAST_CERTAIN && best.w.length >= typed.length + LEAST_ADDED)
      return finished(shownOf(model, best.w), prefix);
  }
  return null;
}

/** A word that the language hasn't. What is written once without a capital may be a slip. */
function isTerm(model: WordModel, word: string): boolean {
  if (!model.base || model.base.uni.has(word)) return false;
  return shownOf(model, word) !== word || model.uni.get(word)! >= 2 * DOC_WEIGHT;
}

function shownOf(model: WordModel, word: string): string {
  return model.display.get(word) ?? model.base?.display.get(word) ?? word;
}

/** In capitals when all that was typed is. */
function finished(shown: string, prefix: string): Completion {
  const rest = shown.slice(prefix.length);
  const isLoud = prefix === prefix.toUpperCase() && prefix !== prefix.toLowerCase();
  const text = isLoud ? rest.toUpperCase() : rest;
  return { text, word: prefix + text };
}
