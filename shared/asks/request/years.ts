// The years that an ask names or implies.

import { allMatches } from '../text/all-matches.ts';
import { genericYears } from './generic-words.ts';
import { type RelativePeriod, relativePeriods, relativeRe } from './relative-periods.ts';

const FIRST_YEAR = 1990;
const LAST_YEAR = 2099;

/** A camera's "IMG_2044" is none, nor is the "2024" of an invoice's "2024-118". */
export const YEAR_RE =
  /(?<![\p{N}$€£¥#]|(?:img|dsc[nf]?|pict?|vid|mvi|gopr|dji|pxl)[_-]?)((?:19|20)\d\d)(?![\p{N}a-z]|[-/](?!(?:19|20)\d\d(?!\d))\d{3})/giu;
/** "FY24" */
export const FY_RE = /(?<![\p{L}\p{N}])fy[\s'’]?(\d\d)(?![\p{L}\p{N}])/giu;
export const REL_YEAR_RES: readonly RelativePeriod[] = [
  ...relativePeriods('Year'),
  [relativeRe(['the year before last', 'two years ago', '2 years ago', 'năm kia', 'nam kia']), -2],
];
/** "'24", "năm 24", "tháng 9/24" */
export const SHORT_YEAR_RE =
  /(?<=(?<![\p{L}\p{N}])['’‘]|(?<!\p{L})năm\s|(?<!\p{L})(?:tháng|thang|thg)\s?\d{1,2}[/-])(\d\d)(?![\p{L}\p{N}/-])/giu;

/** The years from 1990 to 2099, each once, in the order in which they were found. */
export function detectYears(text: string, now: Date, locales: readonly string[] = []): number[] {
  const present = now.getFullYear();
  const found = [
    ...allMatches(YEAR_RE, text).map(([, year]) => Number(year)),
    ...allMatches(FY_RE, text).map(([, digits]) => 2000 + Number(digits)),
    ...REL_YEAR_RES.filter(([re]) => re.test(text)).map(([, offset]) => present + offset),
    ...genericYears(text, now, locales),
    ...allMatches(SHORT_YEAR_RE, text).map(([, digits]) => centuryOf(Number(digits), present)),
  ];
  return [...new Set(found)].filter((year) => year >= FIRST_YEAR && year <= LAST_YEAR);
}

/** The year of two digits: at most five years from now, or else of the last century. */
function centuryOf(digits: number, present: number): number {
  return digits + (digits <= (present % 100) + 5 ? 2000 : 1900);
}
