// The words of each language as evidence that a text is written in it.

import { foldText } from '#shared/text/fold.ts';
import { ENGLISH } from '../data/english.ts';
import type { Lexicon, ValueSlot } from './lexicon.ts';
import { CLOSED_ASK, EN, EXCEPT_WORDS, FAMILY_NAMES } from './lexicons.ts';

const RAW = new Map<string, ReadonlySet<string>>();
const SPELLED = new Map<string, ReadonlySet<string>>();
const ASKED = new Map<string, ReadonlySet<string>>();
const STRONG = new Map<string, ReadonlySet<string>>();

const NOT_IN_WORDS = /[^\p{L}\p{N}\p{M}]+/u;

const PHRASE_PLAIN = /\{N\}|[[\]|$]/g;

/** A phrase without the signs of its pattern: the text that it stands for. */
export function plainPhrase(phrase: string): string {
  return phrase.replace(PHRASE_PLAIN, ' ');
}

/** The words of a text, cut wherever a character belongs to none. */
export function wordsIn(text: string): string[] {
  return text.split(NOT_IN_WORDS).filter(Boolean);
}

/** All words of a lexicon, folded. */
export function rawVocab(lexicon: Lexicon): ReadonlySet<string> {
  return kept(RAW, lexicon, () => ownWords(lexicon, foldText));
}

/** All words of a lexicon with their accents, in small letters. */
export function spelledVocab(lexicon: Lexicon): ReadonlySet<string> {
  return kept(SPELLED, lexicon, () => ownWords(lexicon, (text) => text.normalize('NFC').toLowerCase()));
}

/** The words by which a language gives itself away, folded. */
export function strongVocab(lexicon: Lexicon): ReadonlySet<string> {
  return kept(STRONG, lexicon, () =>
    wordsOf([...lexicon.months.flat(), ...lexicon.marks, ...Object.values(lexicon.status).flat()], 4, foldText),
  );
}

/**
 * The words for what is asked for and how much of it, with their accents, in small letters: kinds of paper that the
 * language's own file has, values, "the longest", "without".
 */
export function askedWords(lexicon: Lexicon): ReadonlySet<string> {
  return kept(ASKED, lexicon, () => {
    const { id } = lexicon;
    const phrases = [
      ...Object.values(FAMILY_NAMES).map((names) => names[id] ?? ''),
      ...Object.values(lexicon.value).flat(),
      ...lexicon.oldest,
      ...Object.values(CLOSED_ASK[id] ?? {}),
      ...Object.values(EXCEPT_WORDS[id] ?? {}),
    ];
    return wordsOf(phrases, 2, (text) => text.normalize('NFC').toLowerCase());
  });
}

let english: ReadonlySet<string> | undefined;

/** Whether a folded word is one that English uses often, or uses in asks. A letter is a word of many languages. */
export function englishWord(word: string): boolean {
  english ??= new Set([...ENGLISH.split(' '), ...rawVocab(EN), ...englishWords()]);
  return word.length > 1 && english.has(word);
}

/** The kinds of value whose names count as English words. */
export const HEADS = ['amount', 'date', 'number', 'other'] as const satisfies ValueSlot[];
/** Those of other languages that English asks have as well. */
const SHARED = 'total bonus deposit premium code pin data rate kiosk was nini';

let asking: ReadonlySet<string> | undefined;

/** The folded words that English uses in asks. */
export function englishWords(): ReadonlySet<string> {
  asking ??= new Set([
    ...[
      ...EN.stop,
      ...EN.filler,
      ...EN.frame,
      ...EN.marks,
      ...EN.latest,
      ...EN.oldest,
      ...HEADS.flatMap((head) => EN.value[head]),
      ...Object.values(EN.kinds).flat(),
    ].flatMap((phrase) => wordsIn(foldText(plainPhrase(phrase)))),
    ...SHARED.split(' '),
  ]);
  return asking;
}

type Form = (text: string) => string;

function ownWords(lexicon: Lexicon, form: Form): string[] {
  const phrases = [
    ...lexicon.marks,
    ...lexicon.stop,
    ...lexicon.filler,
    ...lexicon.frame,
    ...Object.values(lexicon.rel).flat(),
    ...Object.values(lexicon.kinds).flat(),
    ...Object.values(lexicon.status).flat(),
    ...lexicon.quarterWord,
    ...lexicon.latest,
    ...lexicon.version,
  ];
  const names = [lexicon.months, lexicon.ordinals, lexicon.numerals].flat(2);
  return [...wordsOf(phrases, 2, form), ...wordsOf(names, 4, form)].filter((word) => !/^\p{Nd}+$/u.test(word));
}

function wordsOf(phrases: readonly string[], shortest: number, form: Form): string[] {
  return phrases
    .flatMap((phrase) => wordsIn(form(plainPhrase(phrase))))
    .filter((word) => word.length >= shortest);
}

function kept(
  cache: Map<string, ReadonlySet<string>>,
  lexicon: Lexicon,
  make: () => string[],
): ReadonlySet<string> {
  let words = cache.get(lexicon.id);
  if (!words) {
    words = new Set(make());
    cache.set(lexicon.id, words);
  }
  return words;
}
