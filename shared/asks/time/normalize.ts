// People write dates in many ways: '90s, Q3-2025, 2019-2021, 3 – 5 May, mid-March. This brings them into one, before an
// ask is cut into words.

import { LEXICONS } from '../words/lexicons.ts';
import { splitTimeWords } from './vocabulary.ts';

const YEAR = '(?:19|20)\\d\\d';
const NOT_IN_WORD = '(?<![\\p{L}\\p{M}\\p{N}])';
const WORD_ENDS = '(?![\\p{L}\\p{M}\\p{N}])';

const ISH = new RegExp(`${NOT_IN_WORD}(${YEAR}s?)-?ish${WORD_ENDS}`, 'giu');
/** Korean and Hungarian dates: 2024. 5. 1. */
const SPACED_DATE = /(?<!\d)((?:19|20)\d\d)\.\s(\d{1,2})\.\s(\d{1,2})(?!\d)/g;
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

interface MonthPatterns {
  /** A dash with spaces, between a date and a month or the other way round. */
  dates: RegExp;
  monthYear: RegExp;
  monthPair: RegExp;
  part: RegExp;
}

let patterns: MonthPatterns | undefined;

/** An ask with its dates and ranges written in one way. */
export function normalizeAsk(text: string): string {
  let ask = text;
  if (/\d/.test(ask)) {
    ask = ask
      .replace(DIRECTION_MARKS, '')
      .replace(SPACED_DATE, '$1-$2-$3')
      .replace(ISH, '$1')
      .replace(DATES, ' to ')
      .replace(monthPatterns().dates, ' to ')
      .replace(DASH, '-')
      .replace(DAYS, '$1-$2')
      .replace(SHORT_DECADE, (_, digits: string) => ` ${fullYear(Number(digits))}s`)
      .replace(SHORT_YEAR, (_, digits: string) => ` ${fullYear(Number(digits))}`)
      .replace(QUARTER_YEAR, '$1 $2')
      .replace(YEAR_QUARTER, '$1 $2')
      .replace(YEARS, '$1 to $2')
      .replace(SIDE_OF_YEAR, '$1 $2')
      .replace(monthPatterns().monthYear, '$1 $2');
  }
  if (/[-–—]/.test(ask)) {
    const { monthPair, part } = monthPatterns();
    ask = ask.replace(monthPair, '$1 to $2').replace(part, '$1 ').replace(MI, 'mi ');
  }
  return splitTimeWords(ask);
}

/** The year that two digits mean: '49 is to come, '50 is past. */
export function fullYear(digits: number): number {
  return digits + (digits < 50 ? 2000 : 1900);
}

function monthPatterns(): MonthPatterns {
  patterns ??= makePatterns();
  return patterns;
}

function makePatterns(): MonthPatterns {
  // Short names of other languages are words of English: "set", "out".
  const names = Object.values(LEXICONS).flatMap((lexicon) =>
    lexicon.months.flat().filter((name) => /^\p{L}+$/u.test(name) && (lexicon.id === 'en' || name.length > 3)),
  );
  const month = `(?:${[...new Set(names)].toSorted((a, b) => b.length - a.length).join('|')})`;
  const period = `(?:${month}|${YEAR}|\\d0s|spring|summer|autumn|fall|winter|week|month|quarter|year)`;
  return {
    dates: new RegExp(
      `(?<=${NOT_IN_WORD}${month}\\.?(?:\\s\\d{1,4})?(?:,?\\s\\d{4})?)\\s[-–—]\\s(?=${month}${WORD_ENDS}|\\d{1,2}\\s${month}${WORD_ENDS})`,
      'giu',
    ),
    monthYear: new RegExp(`${NOT_IN_WORD}(${month})[-/.]?(${YEAR})(?!\\d)`, 'giu'),
    monthPair: new RegExp(`${NOT_IN_WORD}(${month})\\s?[-–—]\\s?(${month})${WORD_ENDS}`, 'giu'),
    part: new RegExp(`${NOT_IN_WORD}(early|mid|late)-(?=${period}${WORD_ENDS})`, 'giu'),
  };
}
