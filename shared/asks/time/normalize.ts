// People write dates in many ways: '90s, Q3-2025, 2019-2021, 3 – 5 May, mid-March. This brings them into one, before an
// ask is cut into words.

import { LEXICONS } from '../words/lexicons.ts';
import { splitTimeWords } from './split-time-words.ts';

const YEAR = '(?:19|20)\\d\\d';
const NOT_IN_WORD = '(?<![\\p{L}\\p{M}\\p{N}])';
const WORD_ENDS = '(?![\\p{L}\\p{M}\\p{N}])';

const ISH = new RegExp(`${NOT_IN_WORD}(${YEAR}s?)-?ish${WORD_ENDS}`, 'giu');
/** Korean and Hungarian dates: 2024. 5. 1. */
const SPACED_DATE = /(?<!\d)((?:19|20)\d\d)\.\s(\d{1,2})\.\s(\d{1,2})(?!\d)/g;
/** Czech and German ones: 3. 1. 2024 */
const SPACED_DAY_FIRST = /(?<!\d)(\d{1,2})\.\s(\d{1,2})\.\s((?:19|20)\d\d)(?!\d)/g;
const DIRECTION_MARKS = /[\u200e\u200f]/g;
const DASH = /(?<=\d)\s*[–—]\s*(?=\d)/g;
const DAYS = /(?<![\d/.-])(\d{1,2}(?:st|nd|rd|th)?)\s+-\s+(\d{1,2})(?![\d/.-])/gi;
const SHORT_DECADE = /(?<!\d)['’](\d\d)s(?![\p{L}\p{N}])/gu;
const SHORT_YEAR = /(?<!\d)['’](\d\d)(?![\p{L}\p{N}])/gu;
const QUARTER_YEAR = new RegExp(`${NOT_IN_WORD}(Q[1-4])[-/](${YEAR})${WORD_ENDS}`, 'giu');
const YEAR_QUARTER = new RegExp(`${NOT_IN_WORD}(${YEAR})[-/](Q[1-4])${WORD_ENDS}`, 'giu');
const YEARS = new RegExp(`(?<![\\p{L}\\p{N}/.-])(${YEAR})-(${YEAR})(?![\\p{L}\\p{N}/-])`, 'gu');
const SIDE_OF_YEAR = new RegExp(`${NOT_IN_WORD}(pre|post)-(${YEAR})`, 'giu');
const MI = new RegExp(`${NOT_IN_WORD}mi-(?=\\p{L})`, 'giu');

/** 5/3/2024 – 7/3/2024 */
const DATES = /(?<=\d[/.]\d{1,4})\s*[-–—]\s*(?=\d{1,4}[/.]\d)/g;

// Short names of other languages are words of English: "set", "out".
const MONTH_NAMES = Object.values(LEXICONS).flatMap((lexicon) =>
  lexicon.months.flat().filter((name) => /^\p{L}+$/u.test(name) && (lexicon.id === 'en' || name.length > 3)),
);
const MONTH = `(?:${[...new Set(MONTH_NAMES)].toSorted((a, b) => b.length - a.length).join('|')})`;
const PERIOD = `(?:${MONTH}|${YEAR}|\\d0s|spring|summer|autumn|fall|winter|week|month|quarter|year)`;

export const MONTH_YEAR_RE = new RegExp(`${NOT_IN_WORD}(${MONTH})[-/.]?(${YEAR})(?!\\d)`, 'giu');
export const MONTH_PAIR_RE = new RegExp(`${NOT_IN_WORD}(${MONTH})\\s?[-–—]\\s?(${MONTH})${WORD_ENDS}`, 'giu');
export const PART_RE = new RegExp(`${NOT_IN_WORD}(early|mid|late)-(?=${PERIOD}${WORD_ENDS})`, 'giu');
/** A dash with spaces, between a month and a date: "Jan 2024 - Mar 2025". */
const MONTH_DASH = new RegExp(
  `\\s[-–—]\\s(?<=${NOT_IN_WORD}${MONTH}\\.?(?:\\s\\d{1,4})?(?:,?\\s\\d{4})?\\s[-–—]\\s)(?=(?:\\d{1,2}\\s)?${MONTH}${WORD_ENDS})`,
  'giu',
);

// Most asks have nothing that the long patterns could find.
const LETTER_YEAR = /\p{L}[-/.]?(?:19|20)\d\d/u;
const JOINED_LETTERS = /\p{L}\s?[-–—]\s?[\p{L}\d]/u;

/** An ask with its dates and ranges written in one way. */
export function normalizeAsk(text: string): string {
  let ask = text;
  if (/\d/.test(ask)) {
    ask = ask
      .replace(DIRECTION_MARKS, '')
      .replace(SPACED_DATE, '$1-$2-$3')
      .replace(SPACED_DAY_FIRST, '$1.$2.$3')
      .replace(ISH, '$1')
      .replace(DATES, ' to ')
      .replace(MONTH_DASH, ' to ')
      .replace(DASH, '-')
      .replace(DAYS, '$1-$2')
      .replace(SHORT_DECADE, (_, digits: string) => ` ${fullYear(Number(digits))}s`)
      .replace(SHORT_YEAR, (_, digits: string) => ` ${fullYear(Number(digits))}`)
      .replace(QUARTER_YEAR, '$1 $2')
      .replace(YEAR_QUARTER, '$1 $2')
      .replace(YEARS, '$1 to $2')
      .replace(SIDE_OF_YEAR, '$1 $2');
    if (LETTER_YEAR.test(ask)) ask = ask.replace(MONTH_YEAR_RE, '$1 $2');
  }
  if (JOINED_LETTERS.test(ask)) {
    ask = ask.replace(MONTH_PAIR_RE, '$1 to $2').replace(PART_RE, '$1 ').replace(MI, 'mi ');
  }
  return splitTimeWords(ask);
}

/** The year that two digits mean: '49 is to come, '50 is past. */
export function fullYear(digits: number): number {
  return digits + (digits < 50 ? 2000 : 1900);
}
