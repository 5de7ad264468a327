// Stop words of asks. They are compared in a form of their own, in which "don't" and "dont" are one word.

import { foldText } from '#shared/text/fold.ts';
import { Lru } from '../text/lru.ts';
import type { Lexicon } from './lexicon.ts';
import { lexes } from './lexicons.ts';

const STOPS = new Map<string, ReadonlySet<string>>();
const GENERIC = new Lru<string, ReadonlySet<string>>(500);

/** The form in which a word is looked up among stop words. */
export function stopFold(word: string): string {
  return foldText(word).replace(/['’ʼ.]/g, '');
}

/** The stop words of one lexicon, in their form. */
export function stopSet(lexicon: Lexicon): ReadonlySet<string> {
  let stops = STOPS.get(lexicon.id);
  if (!stops) {
    stops = new Set(lexicon.stop.map(stopFold));
    STOPS.set(lexicon.id, stops);
  }
  return stops;
}

/** The stop words of several languages together, in their form. */
export function genericStop(locales: readonly string[]): ReadonlySet<string> {
  const name = locales.join();
  let stops = GENERIC.get(name);
  if (!stops) {
    stops = new Set(lexes(locales).flatMap((lexicon) => [...stopSet(lexicon)]));
    GENERIC.set(name, stops);
  }
  return stops;
}
