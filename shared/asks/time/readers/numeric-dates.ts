// Dates in digits: 2024-05-01, 5/3/2024, 05.03.2024, 03/2024, 5/3. Whether the month or the day comes first is decided by
// the numbers where they can, else by the language of the ask.

import type { TimeAnswer, TimeContext } from '../../records/time-reading.ts';
import { fullYear } from '../normalize.ts';
import { dayWin, isDate, monthWin, recentDate, yearWin, ymd } from '../windows.ts';
import { roughDates, wordAt } from './placement.ts';
import { DATE_FRAME, DATE_FRAME_ELSEWHERE } from './time-words.ts';
import { isYear } from './years.ts';

/**
 * The back-reference `\2` demands the same sign in both places, so "2024-05/01" does not match.
 * The day may be missing: "2024-05" gives year and month only.
 */
const YEAR_FIRST = /^(\d{4})([-/.])(\d{1,2})(?:\2(\d{1,2}))?$/;
/** 2022/2023, 2022-23; "2011-12" is a month. */
const YEARS = /^(\d{4})[/-](\d{4}|1[3-9]|[2-9]\d)$/;
/** 20231225, as cameras and scanners write it */
const UNBROKEN = /^((?:19|20)\d\d)(0[1-9]|1[0-2])(0[1-9]|[12]\d|3[01])$/;
/**
 * Which of the first two numbers is the month stays open here; monthAndDay settles it.
 */
const YEAR_LAST = /^(\d{1,2})([-/.])(\d{1,2})\2(\d{4}|\d{2})$/;
const MONTH_YEAR = /^(\d{1,2})[-/.](\d{4})$/;
/**
 * A hyphen is left out, so "5-3" does not get read as a day.
 */
const DAY_MONTH = /^(\d{1,2})([/.])(\d{1,2})$/;

export function numericDate(context: TimeContext, at: number): TimeAnswer | undefined {
  const token = context.t[at];
  if (!token || token.mark || !/^\d/.test(token.raw)) return undefined;
  const { raw } = token;
  const [, opening, closing] = YEARS.exec(raw) ?? [];
  // Only neighbouring years make a span. Comparing the last two digits lets "2022/2023" and
  // "2022-23" pass alike, and 1999/2000 holds across the century, as both sides give 0.
  if (opening && (Number(opening) + 1) % 100 === Number(closing) % 100 && isYear(Number(opening))) {
    const first = Number(opening);
    // The end is the first day after the closing year: "2022-23" ends at 1 January 2024.
    return { len: 1, w: { ...yearWin(first), kind: 'range', to: ymd(first + 2, 1, 1), bound: 'between' } };
  }
  // An unbroken "20231225" is rewritten to "2023-12-25" first, so one pattern serves both; other
  // tokens go through unchanged.
  const [, year, , month, day] = YEAR_FIRST.exec(raw.replace(UNBROKEN, '$1-$2-$3')) ?? [];
  // A token of this shape is settled here: if dated refuses it, the patterns below are not tried.
  if (year) return dated(Number(year), Number(month), day === undefined ? undefined : Number(day));
  const [, first, sign, second, last] = YEAR_LAST.exec(raw) ?? [];
  if (first) {
    const y = last!.length === 2 ? fullYear(Number(last)) : Number(last);
    return dated(y, ...monthAndDay(context, Number(first), Number(second), sign!));
  }
  const [, monthOnly, yearOnly] = MONTH_YEAR.exec(raw) ?? [];
  if (monthOnly) return dated(Number(yearOnly), Number(monthOnly));
  return unyeared(context, at, raw);
}

function dated(year: number, month: number, day?: number): TimeAnswer | undefined {
  if (!isYear(year) || !isDate(year, month, day ?? 1)) return undefined;
  return { len: 1, w: day === undefined ? monthWin(year, month) : dayWin(ymd(year, month, day)) };
}

/** "5/3" may be a share or a score, too, and "5.3" a price; "5.3." is a day, wherever it is written so. */
function unyeared(context: TimeContext, at: number, raw: string): TimeAnswer | undefined {
  const [, first, sign, second] = DAY_MONTH.exec(raw) ?? [];
  if (!first) return undefined;
  const before = wordAt(context, at - 1) ?? '';
  const { dot } = context.t[at]!;
  const isForeign = dot || (context.langs()[0] ?? 'en') !== 'en';
  const isFramed = DATE_FRAME.has(before) || (isForeign && DATE_FRAME_ELSEWHERE.has(before));
  // A slash or a closing dot is still not enough without roughDates, while a bare "5.3" needs a
  // framing word before it.
  const isClear = dot || sign === '/';
  if (!isFramed && !(isClear && roughDates(context, at, at))) return undefined;
  const [month, day] = monthAndDay(context, Number(first), Number(second), sign!);
  const year = recentDate(context, month, day);
  return year === undefined ? undefined : { len: 1, w: { ...dayWin(ymd(year, month, day)), free: true } };
}

/**
 * Gives the month first, whatever the order in the ask. "25/12" and "12/25" both become [12, 25]
 * by their numbers. "5/3" is [5, 3] in English, and "5.3" is [3, 5]. Nothing is checked here:
 * "13/14" comes out as month 14, so callers must test the result.
 */
function monthAndDay(
  context: TimeContext,
  first: number,
  second: number,
  sign: string,
): [month: number, day: number] {
  if (first > 12) return [second, first];
  if (second > 12) return [first, second];
  const isDayFirst = sign === '.' || (context.langs()[0] ?? 'en') !== 'en';
  return isDayFirst ? [second, first] : [first, second];
}
