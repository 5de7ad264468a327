// What is known of a language: the phrases with which people ask for files in it. Each language has a file in
// `languages`, which writes its lists as texts with "|" between the phrases; the readers get them as lists.
//
// Phrases are written in a small language. "[send|give] me" stands for two phrases, "{N} weeks" for one with a number
// (in digits or in words), a hyphen for an optional separator, and a "$" at the end says that no ending may follow.

import type { PhraseLexicon } from '#shared/text/phrase-patterns.ts';
import { CALENDAR } from '../data/calendar.ts';

export type KindSlot =
  | 'photo'
  | 'screenshot'
  | 'video'
  | 'audio'
  | 'recording'
  | 'pdf'
  | 'doc'
  | 'sheet'
  | 'slides'
  | 'text'
  | 'code'
  | 'archive'
  | 'email';

export type ValueSlot = 'ask' | 'askAmount' | 'askDate' | 'amount' | 'date' | 'number' | 'other';

export interface Lexicon extends PhraseLexicon {
  /** How words end: with plural endings, with endings of any kind, or without a space after them. */
  boundary: 'word' | 'suffix' | 'none';
  /** Unicode names of the scripts it is written in. */
  scripts: string[];
  /** Words by which the language gives itself away. */
  marks: string[];
  /** "File" and "files". No file is called so, and of what kind it is they don't say: they are among the stop words, too. */
  files: string[];
  stop: string[];
  /** Said around an ask, and never searched for: "please", "thanks". */
  filler: string[];
  /** The ask itself: "send me", "do you have". */
  frame: string[];
  /** January first. */
  months: string[][];
  monthNumber: string[];
  /** Months are written in small letters inside a sentence. */
  monthsLowercase: boolean;
  /** What makes a month of a word that may be something else. */
  monthCue?: { endings: string[]; before: string[]; after: string[] };
  quarter: string[];
  quarterWord: string[];
  /** "lastYear", "thisMonth", "yesterday" and others. */
  rel: Record<string, string[]>;
  kinds: Partial<Record<KindSlot, string[]>>;
  /** Short words for kinds: "pics", "vids". */
  kindTokens: Partial<Record<KindSlot, string[]>>;
  /** Phrases that hold a word for a kind and mean something else: "photo ID". */
  notKinds: string[];
  status: Record<string, string[]>;
  version: string[];
  latest: string[];
  oldest: string[];
  /** "First" first. */
  ordinals: string[][];
  /** "One" first. */
  numerals: string[][];
  /** How values are asked for. */
  value: Record<ValueSlot, string[]>;
  particles: string[];
  weakParticles: string[];
  /** Written before or after a name. */
  honorific: { before: string[]; after: string[] };
  plural: { endings: string[]; not: string[] };
  endings: string[];
  /** How many letters a phrase may carry where `endings` is empty. */
  maxSuffix: number;
  /** English words that are at home in the language. */
  english: string[];
  compounds: boolean;
  prefixes: string[];
  /** Words between kinds: "photos and videos". */
  kindLinks?: { join: string[]; fill: string[]; with: string[] };
}

/** The words by which an ask bounds what can be measured, and by which it orders; lists with "|". */
export interface ClosedAskRow {
  second?: string;
  minute?: string;
  hour?: string;
  page?: string;
  /** Before the number: "more than". */
  over?: string;
  under?: string;
  /** After the number and its unit. */
  overAfter?: string;
  underAfter?: string;
  about?: string;
  /** "Me", "us". */
  self?: string;
  /** "At", "in": what stands before a place. */
  at?: string;
  biggest?: string;
  smallest?: string;
  longest?: string;
  shortest?: string;
  /** Taken from the lexicon's `latest` where it is left out. */
  newest?: string;
  /** Asks for a picture without a word for one: "what she looked like". */
  picture?: string;
}

/** The words by which an ask leaves something out, before or after it; lists with "|". */
export interface ExceptRow {
  before: string;
  after: string;
  join: string;
}

/** The words for times, beside the months and relative times of the lexicon. */
export interface TimeWords {
  /** Sunday first. */
  days: string[][];
  /** Words for one and for several of a unit. */
  units: Partial<Record<TimeUnit, string[]>>;
  /** Phrases that count back from today, by their unit: "{N} weeks ago". */
  counted: Partial<Record<TimeUnit, string[]>>;
  /** The same for any unit, which is {U}: "{N} {U} back". */
  ago: string[];
  /** Phrases for the last few of a unit: "past {N} {U}". */
  within: string[];
  /** Parts of a period: "early", "the end of". */
  early: string[];
  mid: string[];
  late: string[];
  recent: string[];
  spring: string[];
  summer: string[];
  autumn: string[];
  winter: string[];
  morning: string[];
  afternoon: string[];
  evening: string[];
  night: string[];
  before: string[];
  after: string[];
  /** "Around", and the words that mean so only beside a time. */
  around: string[];
  aroundWeak: string[];
  /** Between a part and its period: "of". */
  of: string[];
  /** Between "around" and a time: "on", "the". */
  on: string[];
  /** Time phrases of one word that are too common to count in an ask of another language. */
  weak: string[];
}

export type TimeUnit = 'minute' | 'hour' | 'day' | 'week' | 'month' | 'quarter' | 'year';

const LISTS = [
  'scripts',
  'marks',
  'files',
  'stop',
  'filler',
  'frame',
  'monthNumber',
  'quarter',
  'quarterWord',
  'notKinds',
  'version',
  'latest',
  'oldest',
  'particles',
  'weakParticles',
  'endings',
  'english',
  'prefixes',
] as const satisfies (keyof Lexicon)[];

const VALUES = ['ask', 'askAmount', 'askDate', 'amount', 'date', 'number', 'other'] as const;

const TIME_LISTS = [
  'ago',
  'within',
  'early',
  'mid',
  'late',
  'recent',
  'spring',
  'summer',
  'autumn',
  'winter',
  'morning',
  'afternoon',
  'evening',
  'night',
  'before',
  'after',
  'around',
  'aroundWeak',
  'of',
  'on',
  'weak',
] as const satisfies (keyof TimeWords)[];

/**
 * A language as its file writes it. Every text is a list with "|"; those of months, ordinals and numerals hold several
 * lists with ";" between them. What is left out is empty, and the calendar's own words come by themselves.
 */
export interface WrittenLanguage extends Partial<Record<(typeof LISTS)[number], string>> {
  id: string;
  boundary: Lexicon['boundary'];
  scripts: string;
  months?: string;
  ordinals?: string;
  numerals?: string;
  monthsLowercase?: true;
  monthCue?: { endings?: string; before?: string; after?: string };
  rel?: Record<string, string>;
  kinds: Partial<Record<KindSlot, string>>;
  kindTokens?: Partial<Record<KindSlot, string>>;
  status?: Record<string, string>;
  value?: Partial<Record<ValueSlot, string>>;
  honorific?: { before?: string; after?: string };
  plural?: { endings: string; not?: string };
  maxSuffix?: number;
  compounds?: true;
  kindLinks?: { join: string; fill: string; with: string };
  time?: Partial<Record<(typeof TIME_LISTS)[number], string>> & {
    units?: Partial<Record<TimeUnit, string>>;
    /** Sunday first, with ";" between the days. */
    days?: string;
  };
  closed?: ClosedAskRow;
  except?: ExceptRow;
  /** Names of document families by their ids, as `fam` reads them: "Rechnung|Faktura;Rechnungen|Fakturen". */
  families?: Readonly<Record<string, string>>;
}

/** The phrases of a written list; a "|" between brackets belongs to its phrase. */
export function phrasesOf(text: string | undefined): string[] {
  return (text ?? '')
    .split(/\|(?![^[\]]*\])/)
    .map((phrase) => phrase.trim())
    .filter(Boolean);
}

export function lexiconOf(written: WrittenLanguage): Lexicon {
  const calendar = CALENDAR[written.id];
  const { monthCue, kindLinks, time } = written;
  // Finnish "kesä" is short for June, and what people mean by it is the summer.
  const seasons = new Set(
    [time?.spring, time?.summer, time?.autumn, time?.winter].flatMap((names) => phrasesOf(names)),
  );
  return {
    id: written.id,
    boundary: written.boundary,
    ...listsNamed(LISTS, written),
    stop: merged(phrasesOf(written.stop), phrasesOf(written.files)),
    months: mergedLists(calendar?.months, written.months, 12).map((names) =>
      names.filter((name) => !seasons.has(name)),
    ),
    monthsLowercase: written.monthsLowercase ?? false,
    ...(monthCue && { monthCue: listsNamed(['endings', 'before', 'after'], monthCue) }),
    rel: mergedSlots(calendar?.rel, written.rel),
    kinds: mergedSlots(written.kinds),
    kindTokens: mergedSlots(written.kindTokens),
    status: mergedSlots(written.status),
    ordinals: mergedLists(written.ordinals),
    numerals: mergedLists(written.numerals),
    value: listsNamed(VALUES, written.value),
    honorific: listsNamed(['before', 'after'], written.honorific),
    plural: listsNamed(['endings', 'not'], written.plural),
    maxSuffix: written.maxSuffix ?? 4,
    compounds: written.compounds ?? false,
    ...(kindLinks && { kindLinks: listsNamed(['join', 'fill', 'with'], kindLinks) }),
  };
}

export function timeWordsOf(written: WrittenLanguage): TimeWords {
  const calendar = CALENDAR[written.id];
  return {
    days: mergedLists(calendar?.days, written.time?.days),
    units: mergedSlots(written.time?.units),
    counted: mergedSlots(calendar?.ago),
    ...listsNamed(TIME_LISTS, written.time),
  };
}

function listsNamed<K extends string>(
  names: readonly K[],
  written: Partial<Record<K, string>> = {},
): Record<K, string[]> {
  return Object.fromEntries(names.map((name) => [name, phrasesOf(written[name])])) as Record<K, string[]>;
}

/** Slots by name; what is known of one and what is written for it stand in one list. */
function mergedSlots<K extends string>(
  known: Partial<Record<K, string>> = {},
  written: Partial<Record<K, string>> = {},
): Record<K, string[]> {
  const names = [...new Set([...Object.keys(known), ...Object.keys(written)])] as K[];
  return Object.fromEntries(
    names.map((name) => [name, merged(phrasesOf(known[name]), phrasesOf(written[name]))]),
  ) as Record<K, string[]>;
}

function mergedLists(known = '', written = '', length = 0): string[][] {
  const [first, second] = [known, written].map((text) => (text ? text.split(';').map(phrasesOf) : []));
  const count = Math.max(length, first!.length, second!.length);
  return Array.from({ length: count }, (_, at) => merged(first![at], second![at]));
}

function merged(known: string[] = [], own: string[] = []): string[] {
  return [...new Set([...known, ...own])];
}
