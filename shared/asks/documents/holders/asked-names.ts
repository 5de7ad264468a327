// Whose document a question is about: "what's Anna's passport number".

import { fold } from '#shared/text/fold.ts';
import { isPersonWord } from './person-tokens.ts';

const KIN = 'son|daughter|kid|child|wife|husband|partner|brother|sister|mom|mum|dad|mother|father';
const NAME = "\\p{Lu}[\\p{L}\\p{M}'-]*";
/**
 * Takes "Anna's" and "James'" alike.
 */
const POSSESSIVE = /(?<![\p{L}\p{N}\p{M}'-])(\p{Lu}[\p{L}\p{M}-]{0,40})'s?(?!\p{L})/gu;
const KIN_NAME = new RegExp(`(?<!\\p{L})(?:${KIN}) +(${NAME})`, 'gu');
/**
 * Run over folded text, where capitals are no guide, so a match counts only if the name is known.
 */
const KNOWN_POSSESSIVE = /(?<![\p{L}\p{M}])([\p{L}\p{M}]{2,40})'s?(?!\p{L})/gu;
const KNOWN_KIN = new RegExp(`(?<!\\p{L})(?:${KIN}) +([\\p{L}\\p{M}]{2,40})`, 'gu');

/**
 * The second letter must be small, which keeps out abbreviations such as "SSN's".
 */
const CAPITALISED = /^\p{Lu}\p{Ll}[\p{L}\p{M}'-]*$/u;
const NO_NAMES = new Set('I My The What When Where How Which Who Is Was Our Your His Her Their'.split(' '));

/** Folded names that a question gives with a capital, and those that are known, however they are written. */
export function askedNames(question: string, known: ReadonlySet<string> = new Set()): string[] {
  // Trimming makes index 0 the first word, whose capital tells nothing; the patterns know just the
  // straight apostrophe.
  const text = question.normalize('NFC').replace(/\s+/g, ' ').trim().replaceAll('’', "'");
  const names = new Set<string>();
  for (const { 1: name, index } of text.matchAll(POSSESSIVE)) {
    if (index > 0 && isAcceptable(name!)) names.add(fold(name));
  }
  for (const [, name] of text.matchAll(KIN_NAME)) {
    // NAME may contain an apostrophe, so "daughter Anna's" captures "Anna's" and the ending has to
    // go.
    const bare = name!.replace(/'s?$/, '');
    if (isAcceptable(bare)) names.add(fold(bare));
  }
  // This pass also finds names in small letters or at the very beginning.
  if (known.size > 0) {
    const folded = fold(text);
    for (const pattern of [KNOWN_POSSESSIVE, KNOWN_KIN]) {
      for (const [, name] of folded.matchAll(pattern)) if (known.has(name!)) names.add(name!);
    }
  }
  return [...names];
}

function isAcceptable(word: string): boolean {
  return CAPITALISED.test(word) && !NO_NAMES.has(word) && isPersonWord(fold(word));
}
