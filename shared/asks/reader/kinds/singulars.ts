// Brings typed words into the singular, names of papers as a whole: "bank statements" is "bank statement", and "lettres
// de motivation" "lettre de motivation".

import { familyById } from '../../families/all-families.ts';
import { matchFamilies } from '../../families/match-families.ts';
import type { FamilyHit } from '../../records/family-hit.ts';
import { cutPlural } from './plurals.ts';

/** Languages whose plurals end in "s". */
export const S_PLURAL_LANGS: ReadonlySet<string> = new Set(['en', 'und', 'es', 'fr', 'pt']);

const LATIN = /\p{Script=Latin}/u;
const CAPITAL = /^\p{Lu}/u;

/** The singular name of a paper that was named in the plural, where it is spelled like it. */
export function familySingular({ family, text, lang }: FamilyHit): string | undefined {
  const aliases = familyById(family)?.aliases ?? {};
  const known = aliases[lang] ?? aliases.xx ?? [];
  if (known.length === 0) return undefined;
  const low = text.toLowerCase();
  let best = known[0]!;
  for (const alias of known) if (sharedStart(alias, low) > sharedStart(best, low)) best = alias;
  return spelledFrom(best, text) ? best : undefined;
}

/** Whether a plural is spelled from a singular: the same words, and nearly the same last one. */
export function spelledFrom(singular: string, plural: string): boolean {
  if (singular === '') return false;
  if (!LATIN.test(singular) && !LATIN.test(plural)) return true;
  const [one, many] = [singular, plural].map((text) => text.toLowerCase().normalize('NFC').split(/\s+/));
  if (one!.length !== many!.length || one!.slice(0, -1).some((word, at) => word !== many![at])) return false;
  const [last, other] = [one!, many!].map((words) => words.at(-1)!.replace(/[^\p{L}\p{N}]/gu, ''));
  return sharedStart(last!, other!) >= Math.min(last!.length, Math.max(2, last!.length - 2));
}

/** The words of an ask in the singular. */
export function singularWords(words: readonly string[], language = 'und'): string[] {
  if (words.length === 0) return [];
  let singular = [...words];
  try {
    singular = withSingularFamilies(words.join(' ')) ?? singular;
  } catch {
    // The words stay as they are.
  }
  if (!S_PLURAL_LANGS.has(language)) return singular;
  return singular.map((word, at) => (/\p{N}/u.test(word) ? word : singularWord(word, at === 0, language)));
}

/** The singular of one word; a capital counts as a name's only inside an ask. */
export function singularWord(word: string, isFirst: boolean, language?: string): string {
  if (isFirst && CAPITAL.test(word) && word.slice(1) === word.slice(1).toLowerCase()) {
    const singular = singularWord(word[0]!.toLowerCase() + word.slice(1), false, language);
    return word[0]! + singular.slice(1);
  }
  if (language === 'pt') {
    const portuguese = word.replace(/ões$/, 'ão').replace(/ens$/, 'em').replace(/ais$/, 'al');
    if (portuguese !== word) return portuguese;
  }
  return cutPlural(word, language);
}

function withSingularFamilies(typed: string): string[] | undefined {
  const hits = matchFamilies(typed).filter(({ plural }) => plural);
  let text = typed.normalize('NFC');
  if (hits.length === 0 || text.length !== typed.length) return undefined;
  for (const hit of hits.toReversed()) {
    const singular = familySingular(hit);
    if (singular === undefined) continue;
    const cased = CAPITAL.test(hit.text) ? singular[0]!.toUpperCase() + singular.slice(1) : singular;
    text = text.slice(0, hit.start) + cased + text.slice(hit.end);
  }
  return text.split(' ').filter(Boolean);
}

function sharedStart(a: string, b: string): number {
  let length = 0;
  while (length < a.length && a[length] === b[length]) length++;
  return length;
}
