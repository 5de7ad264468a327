// The few things of a file that can be measured, and how each language bounds them: "longer than 2 minutes", "über 5 MB".

import { foldText } from '#shared/text/fold.ts';
import type { ClosedFilter } from '../../records/ask-reading.ts';
import { lexFind } from '../../words/lex-readers.ts';
import { type ClosedAskRow, phrasesOf } from '../../words/lexicon.ts';
import { CLOSED_ASK, LEXICONS, LOCALES } from '../../words/lexicons.ts';
import { wordSet } from '../ask-words.ts';

export interface ClosedUnit {
  key: ClosedFilter['key'];
  /** Seconds, pages or bytes in one of it. */
  mult: number;
}

export interface ClosedVocabulary {
  units: ReadonlyMap<string, ClosedUnit>;
  /** Units that carry endings, of at most `max` letters. */
  stems: readonly (ClosedUnit & { stem: string; max: number })[];
  /** Comparisons before the number, and after the unit. */
  before: ReadonlyMap<string, 'gt' | 'lt'>;
  after: ReadonlyMap<string, 'gt' | 'lt'>;
  about: ReadonlySet<string>;
  self: ReadonlySet<string>;
  at: ReadonlySet<string>;
  /** What leads a count: "last 3". */
  countLead: ReadonlySet<string>;
}

const KB = 1024;
/** Words for sizes to their bytes; the single letters count only against a number. */
export const SIZE_UNITS: Readonly<Record<string, number>> = {
  b: 1,
  k: KB,
  kb: KB,
  kilobyte: KB,
  kilobytes: KB,
  mb: KB ** 2,
  meg: KB ** 2,
  megs: KB ** 2,
  megabyte: KB ** 2,
  megabytes: KB ** 2,
  gb: KB ** 3,
  gig: KB ** 3,
  gigs: KB ** 3,
  gigabyte: KB ** 3,
  gigabytes: KB ** 3,
  tb: KB ** 4,
  terabyte: KB ** 4,
  terabytes: KB ** 4,
};

export const COUNT_LEAD = wordSet('last first latest newest oldest top recent past previous');

const UNITS: readonly [field: 'second' | 'minute' | 'hour' | 'page', unit: ClosedUnit][] = [
  ['second', { key: 'duration', mult: 1 }],
  ['minute', { key: 'duration', mult: 60 }],
  ['hour', { key: 'duration', mult: 3600 }],
  ['page', { key: 'pages', mult: 1 }],
];
const SIZE_STEMS = wordSet('mb gb kb tb');
const SUFFIX_MAX = 4;

let vocabulary: ClosedVocabulary | undefined;

export function closed(): ClosedVocabulary {
  vocabulary ??= readVocabulary();
  return vocabulary;
}

/** A field of the closed rows, or the phrases for the oldest. */
export type ClosedField = keyof ClosedAskRow | 'oldest';

/** Where the phrases of a field stand in folded tokens that are joined by spaces, one language after another. */
export function closedHits(
  joined: string,
  field: ClosedField,
  languages: readonly string[] = LOCALES,
): { start: number; end: number }[] {
  return LOCALES.filter((locale) => languages.includes(locale)).flatMap((locale) => {
    const lexicon = LEXICONS[locale]!;
    const hits =
      field === 'oldest'
        ? lexFind(lexicon, field, lexicon.oldest, joined)
        : lexFind(lexicon, `closed.${field}`, closedPhrases(locale, field), joined);
    return hits.map(({ start, end }) => ({ start, end }));
  });
}

const PHRASES = new Map<string, string[]>();

function closedPhrases(locale: string, field: keyof ClosedAskRow): string[] {
  const name = `${locale} ${field}`;
  let phrases = PHRASES.get(name);
  if (!phrases) PHRASES.set(name, (phrases = phrasesOf(CLOSED_ASK[locale]?.[field])));
  return phrases;
}

function readVocabulary(): ClosedVocabulary {
  const units = new Map<string, ClosedUnit>();
  const stems: (ClosedUnit & { stem: string; max: number })[] = [];
  const before = new Map<string, 'gt' | 'lt'>();
  const after = new Map<string, 'gt' | 'lt'>();
  const about = new Set<string>();
  const self = new Set<string>();
  const at = new Set<string>();
  const countLead = new Set(COUNT_LEAD);
  for (const locale of LOCALES) {
    const { boundary, maxSuffix, latest, oldest } = LEXICONS[locale]!;
    const words = (field: keyof ClosedAskRow): string[] => closedPhrases(locale, field).map(plainFold);
    for (const [field, unit] of UNITS) {
      for (const word of words(field)) {
        units.set(word, unit);
        if (boundary === 'suffix') stems.push({ ...unit, stem: word, max: maxSuffix || SUFFIX_MAX });
      }
    }
    for (const word of words('over')) before.set(word, 'gt');
    for (const word of words('under')) before.set(word, 'lt');
    for (const word of words('overAfter')) after.set(word, 'gt');
    for (const word of words('underAfter')) after.set(word, 'lt');
    for (const word of words('about')) about.add(word);
    for (const word of words('self')) self.add(word);
    for (const word of words('at')) at.add(word);
    for (const phrase of [...latest, ...oldest]) if (!/\s/.test(phrase)) countLead.add(foldText(phrase));
  }
  for (const [word, mult] of Object.entries(SIZE_UNITS)) {
    if (word === 'b' || word === 'k') continue;
    units.set(word, { key: 'size', mult });
    if (SIZE_STEMS.has(word)) stems.push({ stem: word, key: 'size', mult, max: SUFFIX_MAX });
  }
  return { units, stems, before, after, about, self, at, countLead };
}

function plainFold(word: string): string {
  return foldText(word).replace(/[.'’]/g, '');
}
