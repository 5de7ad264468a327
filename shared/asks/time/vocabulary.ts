// The time phrases of all languages, laid out so that the phrases that may begin at a word are at hand.

import { foldText } from '#shared/text/fold.ts';
import { numberAlts } from '../words/compile.ts';
import type { Lexicon, TimeUnit, TimeWords } from '../words/lexicon.ts';
import { LEXICONS, TIME_WORDS } from '../words/lexicons.ts';
import { stopSet } from '../words/stop-words.ts';
import { spelling } from '../words/typed-so.ts';
import { englishWord } from '../words/vocabulary.ts';
import { elidedWord } from './elided.ts';
import { UNSPACED_HOLIDAYS } from './holiday-names.ts';

/** One time phrase. Its words are folded; "{n}" stands for a number, "{u}" for a unit, "{n}天前" for both written as one. */
export interface TimePhrase {
  lang: string;
  words: string[];
  /**
   * What it means: a slot of the lexicon's relative times ("lastYear"), "ago" and "within" with a unit slot, "ago.week"
   * and the like without one, "beforeLast.year" for the year before the last one, "weekday.0" for Sunday, "month" and "quarter" with its number, or the name of a list of the
   * time words ("recent", "summer").
   */
  tag: string;
  /** The number that it has without saying it. */
  n?: number;
  /** Its words may carry endings. */
  suffix?: true;
  /** Its words by their letters and accents, in languages where these make another word. */
  spelled?: string[];
  /** A phrase of one word, as it is written with its accents. */
  accented?: string;
}

/** The beginning, middle or end of a period: "early", "the end of". */
export interface PartPhrase {
  lang: string;
  words: string[];
  part: 'early' | 'mid' | 'late';
  spelled?: string[];
}

export interface TimeVocabulary {
  /** By the first word of the phrase. */
  first: Map<string, TimePhrase[]>;
  /** Phrases of one word that may carry an ending. */
  suffixFirst: Map<string, TimePhrase[]>;
  /** Phrases that begin with a slot. */
  numFirst: TimePhrase[];
  numberWords: Set<string>;
  words: Map<string, { weakSet: Set<string>; ofSet: Set<string> }>;
  parts: Map<string, PartPhrase[]>;
  /** Phrases such as "around", their words joined by one space. */
  around: Set<string>;
  aroundWeak: Set<string>;
  aroundLangs: Map<string, Set<string>>;
  /** The words of the longest of them. */
  aroundLen: number;
  /** Words that may stand between "around" and a time. */
  anyOn: Set<string>;
  /** Phrases of languages without spaces, which are set apart before a text is cut into words. */
  split: string[];
}

/** Languages say "the other day" for the day before yesterday, and for any of the last ones. */
const OTHER_DAYS: ReadonlySet<string> = new Set(
  'hôm trước|bữa trước|bữa kia|hôm nọ|hôm bữa|先日|この間|こないだ|며칠 전|얼마 전|前幾日|嗰日|早幾日|前幾天|前兩天|那天|前几天|前两天|neulich|laatst|onlangs|कुछ दिन पहले|kuch din pehle|beberapa hari lalu|tempo hari|geçen gün|geçenlerde|el otro día|l’autre jour|l’altro giorno|outro dia|no outro dia|kilka dni temu|ostatnio|на днях|the other day'.split(
    '|',
  ),
);

/** Arabic and Hebrew have a form of each unit for two of it. */
const TWO_AGO: Readonly<Record<string, Partial<Record<TimeUnit, string>>>> = {
  ar: {
    day: 'قبل يومين|منذ يومين',
    week: 'قبل أسبوعين|منذ أسبوعين',
    month: 'قبل شهرين|منذ شهرين',
    year: 'قبل سنتين|منذ سنتين|قبل عامين|منذ عامين',
  },
  he: { day: 'לפני יומיים', week: 'לפני שבועיים', month: 'לפני חודשיים', year: 'לפני שנתיים' },
};

/** The week, weekend, month or year before the last one, where a language has a name for it. */
const BEFORE_LAST: Readonly<Record<string, Partial<Record<'week' | 'weekend' | 'month' | 'year', string>>>> = {
  en: {
    week: 'the week before last|week before last',
    weekend: 'the weekend before last|weekend before last',
    month: 'the month before last|month before last',
    year: 'the year before last|year before last',
  },
  vi: { week: 'tuần trước nữa|tuần kia', month: 'tháng trước nữa', year: 'năm kia|năm kìa|năm trước nữa' },
  de: {
    week: 'vorletzte Woche|vorletzter Woche|vorletzten Woche',
    weekend: 'vorletztes Wochenende|vorletztem Wochenende|vorletzten Wochenende',
    month: 'vorletzten Monat|vorletztem Monat|vorletzter Monat|vorletzten Monats',
    year: 'vorletztes Jahr|vorletztem Jahr|vorletzten Jahr|vorletzten Jahres',
  },
  nl: { week: 'voorvorige week', month: 'voorvorige maand', year: 'voorvorig jaar' },
  es: { week: 'semana antepasada', month: 'mes antepasado', year: 'año antepasado' },
  pt: { week: 'semana retrasada', month: 'mês retrasado', year: 'ano retrasado' },
  ru: {
    week: 'позапрошлой неделе|позапрошлую неделю|позапрошлой недели|позапрошлая неделя',
    month: 'позапрошлом месяце|позапрошлого месяца|позапрошлый месяц',
    year: 'позапрошлом году|позапрошлого года|позапрошлый год',
  },
  tr: { year: 'evvelki yıl|evvelsi yıl|evvelki sene' },
  ja: { week: '先々週', month: '先々月', year: '一昨年|おととし' },
  ko: { week: '지지난주', month: '지지난달', year: '재작년|지지난해' },
  zh: { week: '上上周|上上星期|上上个星期', month: '上上个月|上上月', year: '前年' },
  'zh-tw': { week: '上上週|上上周|上上星期|上上個星期', month: '上上個月|上上月', year: '前年' },
  yue: { week: '上上星期|上上個星期|上上個禮拜', month: '上上個月', year: '前年' },
};

const PARTS = ['early', 'mid', 'late'] as const;
const TAGGED = [
  'ago',
  'within',
  'recent',
  'spring',
  'summer',
  'autumn',
  'winter',
  'morning',
  'afternoon',
  'evening',
  'night',
] as const satisfies (keyof TimeWords)[];

let vocabulary: TimeVocabulary | undefined;

/** Built at the first call, and kept. */
export function localeVocab(): TimeVocabulary {
  vocabulary ??= built();
  return vocabulary;
}

let monthLocales: Map<string, Set<string>> | undefined;

/** The locales in which a folded word is the name of a month. */
export function localeMonth(word: string): ReadonlySet<string> {
  monthLocales ??= monthsByWord();
  return monthLocales.get(word) ?? new Set();
}

/** Takes the phrases of one locale into a vocabulary. */
export function adder(
  into: TimeVocabulary,
  lexicon: Lexicon,
): (tag: string, phrases: readonly string[], n?: number) => void {
  const suffix = lexicon.boundary === 'suffix';
  return (tag, phrases, n) => {
    for (const written of phrases) {
      const words = wordsOf(written);
      if (words.length === 0) continue;
      const phrase: TimePhrase = { lang: lexicon.id, words, tag, ...(suffix && { suffix }), ...(n && { n }) };
      if (lexicon.id === 'vi') phrase.spelled = spelledWords(written);
      const typed = written.toLowerCase();
      if (words.length === 1 && typed !== foldText(typed)) phrase.accented = typed;
      const first = words[0]!;
      // A single character is mostly a part of a word: "金" is Friday, and the beginning of "money".
      if (lexicon.boundary === 'none' && words.join('').length > 1) into.split.push(words.join(''));
      if (first.includes('{')) into.numFirst.push(phrase);
      else addTo(suffix && words.length === 1 ? into.suffixFirst : into.first, first, phrase);
    }
  };
}

function built(): TimeVocabulary {
  const into: TimeVocabulary = {
    first: new Map(),
    suffixFirst: new Map(),
    numFirst: [],
    numberWords: new Set(),
    words: new Map(),
    parts: new Map(),
    around: new Set(),
    aroundWeak: new Set(),
    aroundLangs: new Map(),
    aroundLen: 0,
    anyOn: new Set(),
    split: [],
  };
  for (const lexicon of Object.values(LEXICONS)) addLocale(into, lexicon, TIME_WORDS[lexicon.id]!);
  into.split.push(...UNSPACED_HOLIDAYS.map(foldText));
  return into;
}

function addLocale(into: TimeVocabulary, lexicon: Lexicon, time: TimeWords): void {
  const { id } = lexicon;
  const add = adder(into, lexicon);
  // Where no spaces are written, a number and its unit are one word, however the list writes them.
  const joined = (phrases: string[]): string[] =>
    lexicon.boundary === 'none'
      ? [...new Set(phrases.flatMap((phrase) => [phrase.replace(/\s+/g, ''), phrase]))]
      : phrases;
  for (const [slot, phrases] of Object.entries(lexicon.rel)) {
    add(slot, joined(phrases.filter((phrase) => !OTHER_DAYS.has(phrase))));
    add('recent', joined(phrases.filter((phrase) => OTHER_DAYS.has(phrase))));
  }
  // "3 Monat" is how long something took.
  add(
    'month',
    lexicon.monthNumber.filter((phrase) => hasNumber(phrase) && !/^\{N\}[.\s]/.test(phrase)),
  );
  add('quarter', lexicon.quarter.filter(hasNumber));
  for (const [unit, phrases] of Object.entries(time.counted)) add(`ago.${unit}`, joined(phrases));
  for (const [unit, phrases] of Object.entries(TWO_AGO[id] ?? {})) add(`ago.${unit}`, phrases.split('|'), 2);
  for (const [unit, phrases] of Object.entries(BEFORE_LAST[id] ?? {}))
    add(`beforeLast.${unit}`, phrases.split('|'));
  for (const tag of TAGGED) add(tag, joined(time[tag]));
  if (lexicon.boundary === 'none') {
    const units = Object.values(time.units).flat().map(foldText);
    const counting = [...time.ago, ...time.within].map((phrase) => wordsOf(phrase).join(''));
    into.split.push(...counting.flatMap((phrase) => units.map((unit) => phrase.replace('{u}', unit))));
  }
  time.days.forEach((names, day) => {
    // "So" and "lu" are hardly ever days.
    add(
      `weekday.${day}`,
      names.filter((name) => name.length > 3 || !/^[\p{Script=Latin}\p{Script=Cyrillic}]/u.test(name)),
    );
  });

  for (const word of numberAlts(lexicon)) into.numberWords.add(foldText(word));
  into.words.set(id, { weakSet: weakWords(lexicon, time), ofSet: new Set(time.of.map(foldText)) });
  for (const part of PARTS) {
    for (const written of time[part]) {
      const words = wordsOf(written);
      const spelled = id === 'vi' ? { spelled: spelledWords(written) } : undefined;
      addTo(into.parts, words[0]!, { lang: id, words, part, ...spelled });
    }
  }
  for (const words of time.around.map(wordsOf)) {
    const phrase = words.join(' ');
    into.around.add(phrase);
    into.aroundLen = Math.max(into.aroundLen, words.length);
    into.aroundLangs.set(phrase, (into.aroundLangs.get(phrase) ?? new Set()).add(id));
  }
  for (const words of time.aroundWeak.map(wordsOf)) into.aroundWeak.add(words.join(' '));
  for (const word of time.on) into.anyOn.add(foldText(word));
}

/** Single words that say nothing about time in another language: the short ones, and those that English has too. */
function weakWords(lexicon: Lexicon, time: TimeWords): Set<string> {
  const weak = new Set(time.weak.map(foldText));
  if (lexicon.id === 'en') return weak;
  const single = [
    ...Object.values(lexicon.rel).flat(),
    ...TAGGED.flatMap((tag) => time[tag]),
    ...time.days.flat(),
  ];
  for (const phrase of single) {
    const word = foldText(phrase);
    const isShort = /^[\p{Script=Latin}\p{M}]+$/u.test(word) && word.length < 4;
    if (isShort || englishWord(word) || isStopElsewhere(word, lexicon.id)) weak.add(word);
  }
  return weak;
}

let stopLocales: Map<string, string[]> | undefined;

/** "Hier" is yesterday in French, and here in German and Dutch. */
function isStopElsewhere(word: string, locale: string): boolean {
  if (!stopLocales) {
    stopLocales = new Map();
    for (const lexicon of Object.values(LEXICONS)) {
      for (const stop of stopSet(lexicon)) addTo(stopLocales, stop, lexicon.id);
    }
  }
  return stopLocales.get(word)?.some((other) => other !== locale) === true;
}

function monthsByWord(): Map<string, Set<string>> {
  const byWord = new Map<string, Set<string>>();
  for (const lexicon of Object.values(LEXICONS)) {
    for (const name of lexicon.months.flat()) {
      const word = foldText(name);
      byWord.set(word, (byWord.get(word) ?? new Set()).add(lexicon.id));
    }
  }
  return byWord;
}

function spelledWords(written: string): string[] {
  return written.toLowerCase().split(/\s+/).map(spelling);
}

/** The words of a phrase in the form that tokens have. */
function wordsOf(phrase: string): string[] {
  return phrase
    .normalize('NFC')
    .split(/\s+/)
    .map((word) => elidedWord(word) ?? foldText(word).replace(/[.'’]/g, ''))
    .filter(Boolean);
}

/** Phrases with brackets are English ones, for which there are readers. */
function hasNumber(phrase: string): boolean {
  return phrase.includes('{N}') && !phrase.includes('[');
}

function addTo<T>(map: Map<string, T[]>, key: string, value: T): void {
  const list = map.get(key);
  if (list) list.push(value);
  else map.set(key, [value]);
}
