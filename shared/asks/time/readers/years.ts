// Years and decades.

import type { TimeAnswer, TimeContext } from '../../records/time-reading.ts';
import { fullYear } from '../normalize.ts';
import { tokenFold } from '../tokens.ts';
import { localeVocab } from '../vocabulary.ts';
import { type DatedWindow, yearWin, ymd } from '../windows.ts';
import { isAlone, phraseOf, says, wordAt } from './placement.ts';
import { COUNTED_AFTER_YEAR, DECADE_WORDS, NAMED_BEFORE_YEAR } from './time-words.ts';

/** A year, and how many tokens say it. */
export interface YearAnswer {
  y: number;
  len: number;
}

export function isYear(year: number): boolean {
  return year >= 1900 && year <= 2099;
}

/** The year that a token is; "$2000", "2000 words" and "room 2014" are none. */
export function yearAt(context: TimeContext, at: number): number | undefined {
  const token = context.t[at];
  // The token must be exactly four digits from 1900 to 2099 and bear no mark, so "2150" and
  // "20245" are no years.
  if (!token || token.mark || !/^\d{4}$/.test(token.f) || !isYear(Number(token.f))) return undefined;
  // A counting word after the number makes a count of it, unless the token has a `sep`; then the
  // two are not read together.
  const isCount = !token.sep && COUNTED_AFTER_YEAR.has(wordAt(context, at + 1) ?? '');
  return isCount || NAMED_BEFORE_YEAR.has(wordAt(context, at - 1) ?? '') ? undefined : Number(token.f);
}

/** The year that goes on a date: "2024", "of 2024", "last year", "năm ngoái". */
export function yearAfter(context: TimeContext, at: number): YearAnswer | undefined {
  const { y } = context.today;
  const year = yearAt(context, at);
  // A year standing right here wins over any phrase. The length tells the caller how many tokens
  // to skip, including a joining word: 1 for "2024", 2 for "of 2024".
  if (year !== undefined) return { y: year, len: 1 };
  const word = wordAt(context, at);
  if (word === 'of' || word === 'in' || word === 'nam') {
    const next = yearAt(context, at + 1);
    if (next !== undefined) return { y: next, len: 2 };
  }
  if (['nam ngoai', 'nam truoc', 'nam roi', 'last year'].some((phrase) => says(context, at, phrase))) {
    return { y: y - 1, len: 2 };
  }
  if (says(context, at, 'nam nay') || says(context, at, 'this year')) return { y, len: 2 };
  if (says(context, at, 'of last year')) return { y: y - 1, len: 3 };
  return says(context, at, 'of this year') ? { y, len: 3 } : undefined;
}

/** The same in another language: "de 2024", "letzten Jahres". */
export function localeYearAfter(context: TimeContext, from: number, locale: string): YearAnswer | undefined {
  const { words } = localeVocab();
  const word = wordAt(context, from) ?? '';
  // A joining word of the locale is accepted at once. One from another language counts when a year
  // follows it directly, which makes up for a locale guessed wrongly.
  const isOf =
    words.get(locale)?.ofSet.has(word) ||
    (yearAt(context, from + 1) !== undefined && [...words.values()].some(({ ofSet }) => ofSet.has(word)));
  const at = isOf ? from + 1 : from;
  const year = yearAt(context, at);
  if (year !== undefined) return { y: year, len: at + 1 - from };
  const phrase = phraseOf(context, at);
  // Without digits the phrase must be of the same locale and mean last year or this year; with a
  // current year of 2024, last year gives 2023. Other phrases give undefined.
  if (phrase?.lang !== locale) return undefined;
  const back = { lastYear: 1, thisYear: 0 }[phrase.tag];
  return back === undefined ? undefined : { y: context.today.y - back, len: at + phrase.len - from };
}

/**
 * Two digits land in the first group and four in the second: "fy24" gives 24, which fullYear
 * completes, and "fy2024" gives 2024 as it is.
 */
const FISCAL = /^fy(?:(\d\d)|((?:19|20)\d\d))$/;

/** A year for itself: "2024", "năm 2024", "FY24". */
export function bareYear(context: TimeContext, at: number): TimeAnswer | undefined {
  const word = wordAt(context, at);
  const year = yearAt(context, at);
  if (year !== undefined) return { len: 1, w: yearWin(year) };
  const next = yearAt(context, at + 1);
  if (next !== undefined && (word === 'nam' || word === 'year')) return { len: 2, w: yearWin(next) };
  // A fiscal year begins at another time in each company.
  if (next !== undefined && word === 'fy') return { len: 2, w: { ...yearWin(next), margin: 90 } };
  const [, digits, full] = FISCAL.exec(word ?? '') ?? [];
  if (!digits && !full) return undefined;
  return { len: 1, w: { ...yearWin(full ? Number(full) : fullYear(Number(digits))), margin: 90 } };
}

const VI_DECADES = ['nhung nam', 'thap nien', 'thap ky'];
/** "Les années 80", "anni 80", "lata 90". */
const YEARS_OF = new Set('annees anos anys anni anii jaren lat lata leta'.split(' '));
/** "90er", "90-talet", "90-luvulla", "90-х", "90年代" */
const DECADE =
  /^((?:19|20)?\d0)(?:er(?:[ns]|ne)?|-?tall?et|-?arene|-?luvu\p{L}+|-?х|-?е|-an|l[ae]r\p{L}*|年代|년대)$/u;
/**
 * Words before a short decade that show it to be one. They support the reading but are not counted
 * in its length.
 */
const DECADE_FRAMES = new Set(['in', 'from', 'during', 'early', 'mid', 'late']);

/** "The 90s", "the eighties", "die 90er Jahre". */
export function decade(context: TimeContext, from: number): TimeAnswer | undefined {
  // English and Vietnamese forms go first; the patterns of the other languages are tried when
  // those find nothing.
  return enViDecade(context, from) ?? localeDecade(context, from);
}

function localeDecade(context: TimeContext, from: number): TimeAnswer | undefined {
  const word = wordAt(context, from) ?? '';
  const next = wordAt(context, from + 1) ?? '';
  const written = DECADE.exec(tokenFold(context.t[from]?.raw ?? ''))?.[1];
  // In Austria, somebody's "60er" is their birthday.
  const first = written && !next.startsWith('geburtstag') && firstYear(written);
  if (first) return { len: /^jahren?$/.test(next) ? 2 : 1, w: decadeWin(first) };
  // "Los 50" may be a birthday.
  const isLed =
    YEARS_OF.has(word) || (word === 'los' && /^[789]0$/.test(next) && wordAt(context, from + 2) === undefined);
  const led = isLed && /^(?:19)?\d0$/.test(next) ? firstYear(next) : undefined;
  return led ? { len: 2, w: decadeWin(led) } : undefined;
}

/** Two digits are those of a decade that people remember. */
function firstYear(digits: string): number | undefined {
  // Two digits are put in the 1900s, so "80" is 1980, while "40" becomes 1940 and is refused. The
  // 2000s, 2010s and 2020s need all four digits here.
  const year = Number(digits.length === 2 ? `19${digits}` : digits);
  return year >= 1950 && year <= 2020 ? year : undefined;
}

function enViDecade(context: TimeContext, from: number): TimeAnswer | undefined {
  const viLead = VI_DECADES.find((phrase) => says(context, from, phrase));
  // The digits are looked for right after the Vietnamese lead: "thập niên 90" has them in its
  // third token, is read as "90s" and gives 1990 with a length of 3.
  const viDigits = viLead
    ? /^[0-9]0$/.exec(wordAt(context, from + viLead.split(' ').length) ?? '')?.[0]
    : undefined;
  const viYear = viDigits ? shortDecade(`${viDigits}s`, context.today.y) : undefined;
  if (viLead && viYear !== undefined) return { len: viLead.split(' ').length + 1, w: decadeWin(viYear) };
  const at = wordAt(context, from) === 'the' ? from + 1 : from;
  const word = wordAt(context, at) ?? '';
  // A short form such as "90s" or "nineties" needs "the", a framing word before it or an ask of
  // its own. "1990s" is clear without any of these.
  const isFramed = at > from || DECADE_FRAMES.has(wordAt(context, from - 1) ?? '') || isAlone(context, at);
  const first = /^(?:19[5-9]0|20[0-2]0)s$/.test(word)
    ? Number(word.slice(0, 4))
    : isFramed
      ? shortDecade(word, context.today.y)
      : undefined;
  if (first === undefined) return undefined;
  return { len: at + 1 - from, w: decadeWin(first) };
}

/**
 * Ten whole years with an exclusive end: 1990 runs from 1 January 1990 to 1 January 2000.
 */
function decadeWin(first: number): DatedWindow {
  return { kind: 'year', from: ymd(first, 1, 1), to: ymd(first + 10, 1, 1), margin: 90 };
}

function shortDecade(word: string, thisYear: number): number | undefined {
  if (!/^\d0s$/.test(word)) return DECADE_WORDS.get(word);
  const digits = Number(word.slice(0, 2));
  // From 50 up the decade is in the 1900s, below that in the 2000s: "50s" is 1950 and "10s" is
  // 2010. One that would begin after the current year is refused, so in 2024 "30s" gives
  // undefined.
  const year = digits + (digits >= 50 ? 1900 : 2000);
  return year > thisYear ? undefined : year;
}
