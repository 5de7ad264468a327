// Dates as other languages write them: "5 mars 2024", "le 1er mai", "März", "2024年3月5日".

import { foldText } from '#shared/text/fold.ts';
import type { TimeAnswer, TimeContext } from '../../records/time-reading.ts';
import { LEXICONS } from '../../words/lexicons.ts';
import { MONTH_NAMES_OF_PEOPLE } from '../../words/month-names-of-people.ts';
import { stopSet } from '../../words/stop-words.ts';
import { englishWord } from '../../words/vocabulary.ts';
import { cnNum } from '../phrase-at.ts';
import { tokenFold } from '../tokens.ts';
import { localeVocab } from '../vocabulary.ts';
import { DAY, dayWin, isDate, monthWin, recentDate, weekStartOf, yearWin, ymd } from '../windows.ts';
import { dayRange, daysWin } from './months.ts';
import { capitalAt, phraseOf, wordAt } from './placement.ts';
import { isYear, localeYearAfter } from './years.ts';

/**
 * Reads dates whose month is named in other languages, and those written with Chinese, Japanese or
 * Korean signs. The first kind finds a day, a month and a year in turn; the month's language then
 * decides how the year is read. Month names come from a map that is built from the lexicons on
 * first use, and a word missing there may still match by its stem or as a phrase. Without a year,
 * a day gets a recent one, and a month stays open as a bare month number.
 */
interface LocaleMonth {
  lang: string;
  m: number;
  len: number;
}

/**
 * One language's claim on a folded word. Several languages may share the word, so the map holds a
 * list of these.
 */
interface MonthName {
  lang: string;
  m: number;
  /** It says "month" by itself, and isn't a short form or a stop word. */
  isClear: boolean;
  /**
   * Folding changes the name, so a plain capitalised word may be something else.
   */
  isAccented: boolean;
}

/**
 * Group 1 holds the digits without the ordinal ending: "1er" gives 1, and "32" doesn't match.
 */
const DAY_NUMBER = /^(0?[1-9]|[12]\d|3[01])(?:er|e|o|a|ste|de|te|-?го|-?е)?$/u;

/** A date with a month of another language than English and Vietnamese. */
export function localeDate(context: TimeContext, from: number, locale?: string): TimeAnswer | undefined {
  const first = wordAt(context, from) ?? '';
  const days = dayAt(first);
  let at = days ? from + 1 : from;
  let month = localeMonthAt(context, at, days !== undefined, locale);
  // An "of" is skipped only behind a day, as in "5 de marzo"; the month must then follow directly.
  if (!month && days && isOf(wordAt(context, at) ?? '')) {
    at += 1;
    month = localeMonthAt(context, at, true);
  }
  if (!month) return undefined;
  at += month.len;
  // Hungarian and Lithuanian have the day behind the month.
  const after = days ? undefined : dayAt(wordAt(context, at) ?? '');
  if (after) at += 1;
  const year = localeYearAfter(context, at, month.lang);
  const len = at + (year?.len ?? 0) - from;
  const said = days ?? after;
  if (!said) {
    if (year) return { len, w: monthWin(year.y, month.m) };
    return { len, w: { kind: 'month', months: [month.m], margin: 7, free: true } };
  }
  // The first day picks the year when none is said. A day that the month doesn't have ends in no
  // answer.
  const y = year?.y ?? recentDate(context, month.m, said[0]);
  const w = y === undefined ? undefined : daysWin(y, month.m, said);
  return w && { len, w: year ? w : { ...w, free: true } };
}

function isOf(word: string): boolean {
  // The month's language isn't known yet at this point, so the "of" of any language will do.
  return [...localeVocab().words.values()].some(({ ofSet }) => ofSet.has(word));
}

function dayAt(word: string): [number, number] | undefined {
  const digits = DAY_NUMBER.exec(word)?.[1];
  // A single day becomes a range of one, so "5" gives [5, 5] and "3-5" gives [3, 5].
  return digits ? [Number(digits), Number(digits)] : dayRange(word);
}

let monthWords: Map<string, MonthName[]> | undefined;

/** A month by its name in some language; short names count beside numbers, and in asks of their language. */
function localeMonthAt(
  context: TimeContext,
  at: number,
  isAfterDay: boolean,
  locale?: string,
): LocaleMonth | undefined {
  const word = wordAt(context, at);
  if (!word) return undefined;
  // This must come before the search by stem, which reads the map without checking that it exists.
  monthWords ??= monthsByWord();
  const known = monthWords.get(word) ?? monthsWithEnding(word);
  if (known.length > 0) {
    // "Marco" is no "março".
    const isName = capitalAt(context, at) && /^[\0-\x7f]*$/.test(context.t[at]!.raw) && !isAfterDay;
    const langs = locale ? [locale] : context.langs();
    // "Marta" and "Julia" are months in the languages that have them, or before a year.
    const isPerson = MONTH_NAMES_OF_PEOPLE.has(context.t[at]!.raw.toLowerCase());
    const own = isPerson ? langs.slice(0, 1) : langs;
    // Behind a day, or as an exact name that isn't a person's, the word counts in any language.
    // Otherwise it needs one of the ask's languages or a year behind it.
    const isAnybodys = isAfterDay || (monthWords.has(word) && !isPerson);
    const months = known.filter(
      ({ lang, isAccented }) =>
        !(isName && isAccented) &&
        (isAnybodys || own.includes(lang) || localeYearAfter(context, at + 1, lang) !== undefined),
    );
    const dated = months.find(({ lang }) => localeYearAfter(context, at + 1, lang));
    const isFirm = isAfterDay || (word.length > 3 && !englishWord(word));
    // A clear name in the ask's languages comes first, then one with a year behind it. The first
    // match of any language is the last resort, for words behind a day or longer ones that aren't
    // English.
    const month =
      months.find(({ lang, isClear }) => langs.includes(lang) && (isClear || isAfterDay || locale)) ??
      dated ??
      (isFirm ? months[0] : undefined);
    return month && { lang: month.lang, m: month.m, len: 1 };
  }
  const phrase = phraseOf(context, at);
  // Phrases are tried only for words that no month name fits. A single token must also be in one
  // of the ask's languages.
  if (phrase?.tag !== 'month' || !phrase.n || phrase.n > 12) return undefined;
  if (phrase.len === 1 && !context.langs().includes(phrase.lang)) return undefined;
  return { lang: phrase.lang, m: phrase.n, len: phrase.len };
}

const SHORTEST_STEM = 4;
const LONGEST_ENDING = Math.max(...Object.values(LEXICONS).map(({ maxSuffix }) => maxSuffix));

function monthsWithEnding(word: string): MonthName[] {
  // Longer stems come first, so the shortest ending wins. With a longest ending of 3, a word of 9
  // letters is tried at 8, 7 and 6; stems under 4 letters are never tried.
  for (
    let length = word.length - 1;
    length >= Math.max(SHORTEST_STEM, word.length - LONGEST_ENDING);
    length--
  ) {
    const months = monthWords!.get(word.slice(0, length))?.filter(({ lang }) => {
      const { boundary, maxSuffix } = LEXICONS[lang]!;
      return boundary === 'suffix' && word.length - length <= maxSuffix;
    });
    if (months && months.length > 0) return months;
  }
  return [];
}

function monthsByWord(): Map<string, MonthName[]> {
  const byWord = new Map<string, MonthName[]>();
  for (const lexicon of Object.values(LEXICONS)) {
    const { id, months } = lexicon;
    // English and Vietnamese months have their own reader in months.ts.
    if (id === 'en' || id === 'vi') continue;
    for (const [at, names] of months.entries()) {
      for (const name of names) {
        // The names are folded as tokens are, since the map is searched with folded words.
        const word = tokenFold(name.normalize('NFC')).replace('॰', '');
        // "Mai" is May in Romanian, and mostly "more".
        const isOther = stopSet(lexicon).has(word) || (id === 'ro' && word === 'mai');
        const isShort = word.length <= 3 && /^[a-z]/.test(word);
        // A language's first name for a month is clear even when short, unless it is a stop word;
        // other short Latin forms are not.
        const isClear = (name === names[0] || !isShort) && !isOther;
        byWord.set(word, [
          ...(byWord.get(word) ?? []),
          { lang: id, m: at + 1, isClear, isAccented: foldText(name) !== name.toLowerCase() },
        ]);
      }
    }
  }
  return byWord;
}

const CJK_YEAR = /^((?:19|20)\d\d)[年년]$/;
const CJK_MONTH = /^(\d{1,2}|[一二三四五六七八九十]{1,3})[月월]$/;
/** 7日 */
export const CJK_DAY = /^(\d{1,2})[日号號일]$/;

const CJK_WEEKDAY = /^([上这這本下])[个個]?(?:周|週|星期|礼拜|禮拜)([一二三四五六日天])$/;

/** 上周五 */
export function cjkWeekday(context: TimeContext, at: number): TimeAnswer | undefined {
  const [, week, day] = CJK_WEEKDAY.exec(wordAt(context, at) ?? '') ?? [];
  if (!week || !day) return undefined;
  // This week's signs have no entry and step by 0.
  const step = { 上: -7, 下: 7 }[week] ?? 0;
  const monday = weekStartOf(context.today.ms, 1) + step * DAY;
  // Weeks start on Monday here, whatever the context says. 五 is 5 and adds 4 days; a sign without
  // a number counts as 7, the Sunday.
  return { len: 1, w: dayWin(monday + ((cnNum(day) ?? 7) - 1) * DAY) };
}

/** Chinese, Japanese and Korean dates; their words have been set apart. */
export function cjkDate(context: TimeContext, from: number): TimeAnswer | undefined {
  let at = from;
  const digits = CJK_YEAR.exec(wordAt(context, at) ?? '')?.[1];
  let year = digits && isYear(Number(digits)) ? Number(digits) : undefined;
  if (year !== undefined) at = monthBehind(context, at + 1);
  else {
    const phrase = phraseOf(context, at);
    const back = phrase && { lastYear: 1, thisYear: 0 }[phrase.tag];
    const behind = monthBehind(context, at + (phrase?.len ?? 0));
    // "Last year" or "this year" is taken only with a month behind it. The test is against
    // undefined because this year steps back by 0.
    if (back !== undefined && CJK_MONTH.test(wordAt(context, behind) ?? '')) {
      year = context.today.y - back;
      at = behind;
    }
  }
  const month = cnNum(CJK_MONTH.exec(wordAt(context, at) ?? '')?.[1] ?? '');
  if (!month || month > 12) return year === undefined ? undefined : { len: at - from, w: yearWin(year) };
  at += 1;
  // A missing day gives NaN, which is falsy, so the month alone is answered below.
  const day = Number(CJK_DAY.exec(wordAt(context, at) ?? '')?.[1]);
  if (day) {
    const y = year ?? recentDate(context, month, day);
    if (y === undefined || !isDate(y, month, day)) return undefined;
    return { len: at + 1 - from, w: dayWin(ymd(y, month, day)) };
  }
  if (year !== undefined) return { len: at - from, w: monthWin(year, month) };
  return { len: at - from, w: { kind: 'month', months: [month], margin: 7, free: true } };
}

/** Past the "of" in 去年の8月. */
function monthBehind(context: TimeContext, at: number): number {
  // The particle is passed only when a month follows, so that a year on its own doesn't swallow
  // it.
  const isOf = /^[の的]$/.test(wordAt(context, at) ?? '') && CJK_MONTH.test(wordAt(context, at + 1) ?? '');
  return isOf ? at + 1 : at;
}
