// Finds the time phrases of all languages in the tokens of an ask: "vor {N} Wochen", "3日前".

import { foldText } from '#shared/text/fold.ts';
import type { AskToken } from '../records/ask-token.ts';
import { asciiDigits } from '../text/fold-map.ts';
import type { Lexicon, TimeUnit } from '../words/lexicon.ts';
import { LEXICONS, TIME_WORDS } from '../words/lexicons.ts';
import { spelling } from '../words/typed-so.ts';
import { rawVocab } from '../words/vocabulary.ts';
import { localeMonth, localeVocab, type TimePhrase } from './vocabulary.ts';

export interface TimePhraseHit {
  tag: string;
  lang: string;
  /** How many tokens it covers. */
  len: number;
  n?: number;
  unit?: TimeUnit;
}

const LONGEST_PREFIX = 16;
const SHORTEST_PREFIX = 2;
const HAS_NUMBER = /[\p{Nd}一二两兩三四五六七八九十]/u;
const ASCII = /^[\0-\x7f]*$/;

/** What a phrase means, if it begins at a token. */
export function matchPat(
  phrase: TimePhrase,
  tokens: readonly AskToken[],
  start: number,
): TimePhraseHit | undefined {
  const lexicon = LEXICONS[phrase.lang]!;
  let n = phrase.n;
  let unit: TimeUnit | undefined;
  for (let at = 0; at < phrase.words.length; at++) {
    const word = phrase.words[at]!;
    const token = tokens[start + at]?.f;
    if (token === undefined) return undefined;
    const slot = word.toLowerCase();
    if (slot === '{n}') {
      n = numberOf(lexicon, token, phrase.tag === 'quarter' || phrase.tag === 'month');
      if (n === undefined) return undefined;
    } else if (slot === '{u}') {
      unit = unitOf(lexicon, token, phrase.suffix === true);
      if (!unit) return undefined;
    } else if (word.includes('{')) {
      const glued = gluedRe(slot).exec(token);
      if (!glued) return undefined;
      const hasNumber = slot.includes('{n}');
      if (hasNumber) n = cnNum(glued[1]!);
      const said = glued[hasNumber ? 2 : 1];
      if (said !== undefined) {
        unit = unitOf(lexicon, said, phrase.suffix === true);
        if (!unit) return undefined;
      }
    } else if (token !== word) {
      const isLast = at === phrase.words.length - 1;
      const takesEnding =
        phrase.suffix && isLast && token.startsWith(word) && token.length - word.length <= lexicon.maxSuffix;
      if (!takesEnding) return undefined;
    } else if (phrase.spelled && !isSpelledSo(phrase.spelled[at], tokens[start + at]!.raw)) {
      return undefined;
    }
  }
  return {
    tag: phrase.tag,
    lang: phrase.lang,
    len: phrase.words.length,
    ...(n !== undefined && { n }),
    ...(unit && { unit }),
  };
}

/** Whether a word can be that of a phrase by its accents; without any, it can. */
export function isSpelledSo(spelled: string | undefined, raw: string): boolean {
  const typed = raw.toLowerCase();
  return typed === foldText(typed) || spelling(typed) === spelled;
}

/** The phrase that covers most tokens from an index on. The ask's locales are asked for only where they decide. */
export function phraseAt(
  tokens: readonly AskToken[],
  at: number,
  langs: () => readonly string[],
): TimePhraseHit | undefined {
  const word = tokens[at]?.f;
  if (word === undefined) return undefined;
  let best: TimePhraseHit | undefined;
  for (const phrase of candidatesAt(tokens, at, word)) {
    const hit = matchPat(phrase, tokens, at);
    if (!hit || hit.len <= (best?.len ?? 0)) continue;
    if (hit.len === 1 && !countsAlone(phrase, tokens, at, langs)) continue;
    best = hit;
  }
  return best;
}

/** The phrases that begin with a slot, by what else can be known of them at a glance. */
interface SlotPhrases {
  /** "{n} weeks ago", by the second word. */
  bySecond: Map<string, TimePhrase[]>;
  /** "{n}日前" */
  unspaced: TimePhrase[];
  others: TimePhrase[];
  /** Those that begin with a unit. */
  units: TimePhrase[];
}

let slotPhrases: SlotPhrases | undefined;

function sortedPhrases(): SlotPhrases {
  const sorted: SlotPhrases = { bySecond: new Map(), unspaced: [], others: [], units: [] };
  for (const phrase of localeVocab().numFirst) {
    const [first, second] = phrase.words as [string, string?];
    if (!/\{n\}/i.test(first)) sorted.units.push(phrase);
    else if (!ASCII.test(first)) sorted.unspaced.push(phrase);
    else if (second === undefined || second.includes('{') || phrase.suffix) sorted.others.push(phrase);
    else sorted.bySecond.set(second, [...(sorted.bySecond.get(second) ?? []), phrase]);
  }
  return sorted;
}

function candidatesAt(tokens: readonly AskToken[], at: number, word: string): TimePhrase[] {
  const { first, suffixFirst, numberWords } = localeVocab();
  const candidates = [...(first.get(word) ?? [])];
  const isPlain = ASCII.test(word);
  if (!isPlain || /^[a-z]/.test(word)) {
    for (let length = Math.min(word.length, LONGEST_PREFIX); length >= SHORTEST_PREFIX; length--) {
      candidates.push(...(suffixFirst.get(word.slice(0, length)) ?? []));
    }
  }
  slotPhrases ??= sortedPhrases();
  const next = tokens[at + 1]?.f ?? '';
  if (!isPlain || /^\d/.test(next)) candidates.push(...slotPhrases.units);
  if (!numberWords.has(word) && !HAS_NUMBER.test(word)) return candidates;
  if (!isPlain) candidates.push(...slotPhrases.unspaced);
  return candidates.concat(slotPhrases.bySecond.get(next) ?? [], slotPhrases.others);
}

/** Short words mean a time only in an ask of their own language. */
function countsAlone(
  { lang, words, accented }: TimePhrase,
  tokens: readonly AskToken[],
  at: number,
  langs: () => readonly string[],
): boolean {
  const { f, raw } = tokens[at]!;
  if (f !== words[0] && !words[0]!.includes('{') && !isInflected(lang, words[0]!, f, langs)) return false;
  // With its accents, "été" is French wherever it stands.
  if (accented && raw.toLowerCase().endsWith(accented)) return true;
  const isWeak = tokens.length > 1 && localeVocab().words.get(lang)!.weakSet.has(words[0]!);
  const isCode = /^[a-z]\d/.test(f) && !/^q\d/.test(f);
  return !(isWeak || isCode) || langs().includes(lang);
}

const LATIN = /\p{Script=Latin}/u;

/** Whether a word is a time word with an ending: "selfie" is no Sunday, and "kesäkuu" is June, not summer. */
function isInflected(lang: string, stem: string, word: string, langs: () => readonly string[]): boolean {
  if (localeMonth(word).has(lang)) return false;
  if ([lang, ...langs()].some((locale) => rawVocab(LEXICONS[locale]!).has(word))) return false;
  return !LATIN.test(stem) || (stem.length > 3 && langs().includes(lang));
}

interface NumberWords {
  /** "Three" */
  counts: Map<string, number>;
  /** "Third", and "three" as well. */
  places: Map<string, number>;
}

const NUMBERS = new Map<string, NumberWords>();

/** A number as people count units of time, in digits or in a word; "third" only where places are counted. */
export function numberOf(lexicon: Lexicon, word: string, isPlace = false): number | undefined {
  const digits = ASCII.test(word) ? word : asciiDigits(word);
  if (/^\d/.test(digits)) return /^\d{1,3}$/.test(digits) ? Number(digits) : undefined;
  let numbers = NUMBERS.get(lexicon.id);
  if (!numbers) {
    const counts = numbered(lexicon.numerals);
    numbers = { counts, places: new Map([...numbered(lexicon.ordinals), ...counts]) };
    NUMBERS.set(lexicon.id, numbers);
  }
  return numbers[isPlace ? 'places' : 'counts'].get(word);
}

function numbered(lists: readonly string[][]): Map<string, number> {
  return new Map(lists.flatMap((names, at) => names.map((name): [string, number] => [foldText(name), at + 1])));
}

const UNITS = new Map<string, ReadonlyMap<string, TimeUnit>>();

/** The unit of time that a folded word names in a language; words with endings, too, where the language has them. */
export function unitOf(lexicon: Lexicon, word: string, hasEndings: boolean): TimeUnit | undefined {
  let units = UNITS.get(lexicon.id);
  if (!units) {
    units = new Map(
      (Object.entries(TIME_WORDS[lexicon.id]!.units) as [TimeUnit, string[]][]).flatMap(([unit, names]) =>
        names.map((name): [string, TimeUnit] => [foldText(name), unit]),
      ),
    );
    UNITS.set(lexicon.id, units);
  }
  const unit = units.get(word);
  if (unit || !hasEndings) return unit;
  for (let length = word.length - 1; length >= Math.max(2, word.length - lexicon.maxSuffix); length--) {
    const stem = units.get(word.slice(0, length));
    if (stem) return stem;
  }
  return undefined;
}

const NUMERALS = '一二三四五六七八九';
const GLUED = new Map<string, RegExp>();

/** The pattern of a word that holds a slot together with other characters: "{n}日前". */
export function gluedRe(slot: string): RegExp {
  let pattern = GLUED.get(slot);
  if (!pattern) {
    const source = slot
      .replace(/[.*+?^$()|[\]\\]/g, '\\$&')
      .replace('{n}', '(\\d{1,3}|[一二两兩三四五六七八九十]{1,3})')
      .replace('{u}', '(.+)');
    pattern = new RegExp(`^${source}$`, 'u');
    GLUED.set(slot, pattern);
  }
  return pattern;
}

/** A number up to 99, in digits or as Chinese and Japanese write it: 十二, 两. */
export function cnNum(text: string): number | undefined {
  if (/^\d+$/.test(text)) return Number(text);
  const [, tens = '', ten = '', ones = ''] =
    /^([一二三四五六七八九])?(十)?([一二三四五六七八九])?$/.exec(text.replace(/[两兩]/, '二')) ?? [];
  if (!ten) return tens && !ones ? NUMERALS.indexOf(tens) + 1 : undefined;
  return 10 * (tens ? NUMERALS.indexOf(tens) + 1 : 1) + (ones ? NUMERALS.indexOf(ones) + 1 : 0);
}
