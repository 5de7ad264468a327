// The languages of an ask. People write a few words, often without accents and with English ones among them, so every
// word is weighed: most for a language that spells it so, less for one that only folds to it, least where English has it.

import { foldText } from '#shared/text/fold.ts';
import { Lru } from '../text/lru.ts';
import { scriptOf } from '../text/scripts.ts';
import { byWord } from './by-word.ts';
import { carriesEnding, kindEvidence } from './kind-evidence.ts';
import type { Lexicon } from './lexicon.ts';
import { LEXICONS } from './lexicons.ts';
import { MONTH_NAMES_OF_PEOPLE } from './month-names-of-people.ts';
import { askedWords, englishWord, rawVocab, spelledVocab, strongVocab, wordsIn } from './vocabulary.ts';

const MAX_TEXT = 2000;
const MAX_LOCALES = 3;
/** A language counts beside the likeliest one from this share of its evidence on. */
const NEAR = 0.75;
/** Less than this is no evidence. */
const LEAST = 0.7;
const KANA = ['Hiragana', 'Katakana'];

const LOCALE_READS = new Lru<string, readonly string[]>(500);

/** The ids of the lexicons that a text is written in, the likeliest first; at most three, and none without evidence. */
export function askLocales(text: string | null | undefined, language?: string): string[] {
  const ask = (text ?? '').slice(0, MAX_TEXT);
  const isVietnamese = language === 'vi';
  const key = (isVietnamese ? '1' : '0') + ask;
  let locales = LOCALE_READS.get(key);
  if (!locales) {
    try {
      locales = detect(ask.normalize('NFC'), isVietnamese);
    } catch {
      locales = [];
    }
    LOCALE_READS.set(key, locales);
  }
  return [...locales];
}

interface AskWords {
  folded: string[];
  /** In small letters, with accents. */
  raw: string[];
  scripts: ReadonlySet<string>;
  accented: boolean;
}

/** The same by the words alone, for readers that have put the ask into another form. */
const WORD_READS = new Lru<string, string[]>(500);

function detect(text: string, isVietnamese: boolean): string[] {
  const raw = wordsIn(text.toLowerCase());
  const key = (isVietnamese ? '1' : '0') + raw.join(' ');
  let locales = WORD_READS.get(key);
  if (!locales) {
    locales = detectWords(text, raw, isVietnamese);
    WORD_READS.set(key, locales);
  }
  return locales;
}

function detectWords(text: string, raw: string[], isVietnamese: boolean): string[] {
  const ask: AskWords = {
    raw,
    folded: raw.map(foldText),
    scripts: new Set([...text].map(scriptOf).filter((script) => script !== undefined)),
    accented: /[^\0-\x7f]/.test(text),
  };
  const scores = Object.values(LEXICONS)
    .map((lexicon) => ({
      id: lexicon.id,
      score: evidenceFor(lexicon, ask) + (isVietnamese && lexicon.id === 'vi' ? LEAST : 0),
    }))
    .sort((a, b) => b.score - a.score);
  const best = scores[0]?.score ?? 0;
  return scores
    .filter(({ score }) => score >= LEAST && score >= best * NEAR)
    .slice(0, MAX_LOCALES)
    .map(({ id }) => id);
}

function evidenceFor(lexicon: Lexicon, ask: AskWords): number {
  const shared = lexicon.scripts.filter((script) => ask.scripts.has(script));
  if (shared.length === 0) return 0;
  let score = 0;
  if (lexicon.boundary === 'none') {
    const vocabulary = rawVocab(lexicon);
    const asked = askedWords(lexicon);
    const text = ask.folded.join(' ');
    for (const word of vocabulary) if (text.includes(word)) score += word.length / 2;
    for (const word of asked) if (!vocabulary.has(word) && text.includes(word)) score += word.length / 2;
  } else {
    for (const typed of ask.raw) score += weightOf(lexicon, typed);
  }
  if (lexicon.id === 'vi') score += unaccentedVietnamese(ask);
  score += kindEvidence(lexicon, ask.folded, ask.raw, ask.accented).words;
  // A script of their own gives some languages away; where others share it, it says that one of them is written.
  if (!shared.includes('Latin')) score += shared.some((script) => KANA.includes(script)) ? 5 : 1;
  return score;
}

/** How much a word, typed in small letters, speaks for a language. */
const weightOf = byWord((lexicon, typed): number => {
  const word = foldText(typed);
  const vocabulary = rawVocab(lexicon);
  if (MONTH_NAMES_OF_PEOPLE.has(typed)) return 0;
  if (lexicon.id === 'en') {
    if (word !== typed) return 0;
    if (vocabulary.has(word)) return 1;
    return englishWord(word) ? 0.5 : 0;
  }
  const asked = askedWords(lexicon);
  const known = spelledVocab(lexicon).has(typed) || asked.has(typed) || carriesEnding(lexicon, typed, asked);
  // Typed with accents that the language doesn't put there, it is another word.
  if (!known && (word !== typed || !vocabulary.has(word))) return 0;
  if (word === typed && englishWord(word)) return known ? 0.5 : 0.2;
  return (known ? 1 : 0.7) + (strongVocab(lexicon).has(word) ? 0.5 : 0) + (word === typed ? 0 : 0.5);
});

const SYLLABLE =
  /^(?:ngh?|nh|ch|gh|gi|kh|ph|qu|th|tr|[bcdghklmnprstvx])?(?:uye|uya|uyu|uoi|uou|ieu|yeu|oai|oay|oeo|uay|i[aeu]|o[aei]|u[aeiouy]|ye|a[iouy]|e[ou]|[aeiouy])(?:ch|ng|nh|[cmnpt])?$/;

/** Vietnamese typed without accents looks like no other language: every word is one syllable of a few forms. */
function unaccentedVietnamese({ folded, raw, accented }: AskWords): number {
  const words = folded.filter((word, at) => !/\d/.test(word) && word === raw[at]);
  if (accented || words.length < 3 || !words.every((word) => SYLLABLE.test(word))) return 0;
  const foreign = words.filter((word) => !englishWord(word)).length;
  return foreign >= words.length / 3 ? words.length / 2 : 0;
}
