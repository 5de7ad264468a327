// Phrases are matched without their accents, so "nhà" (a house) is found as "nha" (said at the end of an ask). Whoever
// has the text as typed can tell them apart.

import { foldText } from '#shared/text/fold.ts';
import type { Lexicon } from './lexicon.ts';
import { stopFold, stopSet } from './stop-words.ts';
import { plainPhrase, wordsIn } from './vocabulary.ts';

/** Whether what was typed can be the phrase that was found there, by its accents. */
export function isTypedSo(lexicon: Lexicon, phrase: string, typed: string): boolean {
  // Where words take endings, their accents move about, and hardly ever make another word.
  if (lexicon.boundary !== 'word' || lexicon.plural.endings.length > 0) return true;
  const words = wordsIn(typed.toLowerCase());
  const isPlain = words.every((word) => word === foldText(word));
  if (isPlain) return phrase === foldText(phrase) || !stopSet(lexicon).has(stopFold(phrase));
  const known = new Set(wordsIn(plainPhrase(phrase).toLowerCase()).map(spelling));
  return words.every((word) => word === foldText(word) || known.has(spelling(word)));
}

/** The letters and accents of a word, wherever its accents stand: "hóa" and "hoá" are one. */
export function spelling(word: string): string {
  return [...word.normalize('NFD')].toSorted().join('');
}
