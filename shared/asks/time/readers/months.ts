// Months, and the days that are said with them: "last March", "March 3-5", "the 5th of May", "tháng 5/2024".

import type { TimeAnswer, TimeContext } from '../../records/time-reading.ts';
import { VI } from '../../words/lexicons.ts';
import { EN_MONTHS } from '../english-times.ts';
import { numberOf } from '../phrase-at.ts';
import { DAY, dayWin, isDate, monthWin, recentDate, recentMonths, type TimeWindow, ymd } from '../windows.ts';
import { isAlone, isThing, plainAt, wordAt } from './placement.ts';
import { DATE_FRAME, DAY_WORDS, NOT_DAY_AFTER, ORD_DAY, ORD_DAY_RANGE } from './time-words.ts';
import { yearAfter, yearAt } from './years.ts';

/**
 * Reads English and Vietnamese months, alone or with days and years, and also days that are given
 * without a month. The month finder reports how many tokens the name took; the readers built on it
 * look for days and a year on either side and turn them into windows. A missing year or month is
 * filled in from today's date. Positions move forward token by token, and the length in an answer
 * counts from where its reader began, lead words included.
 */
export interface MonthAnswer {
  m: number;
  len: number;
  /** The word is a name or an everyday word as well. */
  soft?: true;
}

/**
 * These get the soft mark unless a day stands before them.
 */
const SOFT_MONTHS = new Set([
  'may',
  'march',
  'mar',
  'april',
  'apr',
  'june',
  'jun',
  'august',
  'jan',
  'dec',
  'sep',
]);
const VI_OWN_MONTHS: ReadonlyMap<string, number> = new Map([
  ['gieng', 1],
  ['chap', 12],
]);
const VI_COUNTED = new Set(
  'cai tam anh hinh file ban to bai cuon bo doan giay hoa hop thang tuan ngay nam hom bua dua nguoi video clip'.split(
    ' ',
  ),
);
/**
 * Words that make a folded "nam" a year and not the number five, as in "năm nay", this year.
 */
const NOT_MAY = new Set(['ngoai', 'truoc', 'roi', 'nay', 'qua']);

/** An English or Vietnamese month. Beside a day, "may" is one whatever else it could be. */
export function monthAt(context: TimeContext, at: number, isAfterDay = false): MonthAnswer | undefined {
  const word = wordAt(context, at);
  if (word === undefined) return undefined;
  // "May" is "mấy", too: how many, or a few.
  if (word === 'may' && !isAfterDay && VI_COUNTED.has(wordAt(context, at + 1) ?? '')) return undefined;
  const m = EN_MONTHS.get(plainAt(context, at) ?? '');
  // Behind a day the name is certain, so the soft mark is left off.
  if (m !== undefined) return { m, len: 1, ...(!isAfterDay && SOFT_MONTHS.has(word) && { soft: true }) };
  if (word === 'thang' || word === 'thg') return viMonthAt(context, at + 1);
  const short = /^(?:t|thg|thang)(\d{1,2})(?:\/(?:19|20)\d\d)?$/.exec(word)?.[1];
  // "T5" is too short to trust by itself and needs a day before it or Vietnamese among the
  // languages; "thg5" is long enough.
  return short && isMonth(Number(short)) && (isAfterDay || word.length > 3 || context.langs().includes('vi'))
    ? { m: Number(short), len: 1 }
    : undefined;
}

/**
 * The position is the one behind "thang", but the lengths count that word too: 2 for "tháng 5", 3
 * for "tháng mười một".
 */
function viMonthAt(context: TimeContext, at: number): MonthAnswer | undefined {
  const word = wordAt(context, at) ?? '';
  const next = wordAt(context, at + 1) ?? '';
  const digits = /^(\d{1,2})(?:\/(?:19|20)\d\d)?$/.exec(word)?.[1];
  if (digits) return isMonth(Number(digits)) ? { m: Number(digits), len: 2 } : undefined;
  // The two-word numbers must be tried before single words, or the second word would be left over.
  if (word === 'muoi' && (next === 'mot' || next === 'hai')) return { m: next === 'mot' ? 11 : 12, len: 3 };
  // "Năm" is five, and a year.
  if (word === 'nam' && NOT_MAY.has(next)) return undefined;
  const m = VI_OWN_MONTHS.get(word) ?? numberOf(VI, word);
  return m !== undefined && isMonth(m) ? { m, len: 2 } : undefined;
}

function isMonth(number: number): boolean {
  return number >= 1 && number <= 12;
}

/** The day of a month that a token says, in digits or in a word. */
export function ordDay(context: TimeContext, at: number): number | undefined {
  const word = wordAt(context, at) ?? '';
  const digits = ORD_DAY.exec(word)?.[1];
  if (digits) return Number(digits);
  // A spelled day is refused when a thing follows, since the word then tells which thing is meant.
  // Digits need no such check.
  return isThing(wordAt(context, at + 1)) ? undefined : DAY_WORDS.get(word);
}

/** First and last day of "3-5". */
export function dayRange(word: string | undefined): [first: number, last: number] | undefined {
  const [, first, last] = ORD_DAY_RANGE.exec(word ?? '') ?? [];
  // The range must rise: "3-5" passes, while "5-3" and "5-5" give nothing.
  return first && last && Number(first) < Number(last) ? [Number(first), Number(last)] : undefined;
}

/** The window of a day or of several in a month; nothing for a day that the calendar doesn't have. */
export function daysWin(year: number, month: number, [first, last]: [number, number]): TimeWindow | undefined {
  // Both ends are checked, so 30-31 April gives nothing. The end is excluded: 3-5 March runs to
  // the midnight that begins 6 March.
  if (!isDate(year, month, first) || !isDate(year, month, last)) return undefined;
  if (first === last) return dayWin(ymd(year, month, first));
  return {
    kind: 'range',
    from: ymd(year, month, first),
    to: ymd(year, month, last) + DAY,
    margin: 1,
    bound: 'between',
  };
}

const MODIFIERS: ReadonlyMap<string, 'last' | 'this'> = new Map([
  ['last', 'last'],
  ['past', 'last'],
  ['this', 'this'],
]);

/** "March", "last March", "March 5", "March 3-5, 2024". */
export function month(context: TimeContext, from: number): TimeAnswer | undefined {
  const { today } = context;
  const modifier = MODIFIERS.get(wordAt(context, from) ?? '');
  const start = modifier ? from + 1 : from;
  const said = monthAt(context, start);
  if (!said) return undefined;
  let at = start + said.len;
  // In "tháng 5/2024" the year sits inside the month's last token, so it adds nothing to the
  // length.
  const slashed = /\d\/(\d{4})$/.exec(wordAt(context, at - 1) ?? '')?.[1];
  let year = slashed ? Number(slashed) : undefined;

  // Vietnamese says the day first.
  const days = year === undefined && said.len === 1 ? daysAfterMonth(context, at) : undefined;
  if (days) at += 1;
  if (year === undefined) {
    const after = yearAfter(context, at);
    year = after?.y;
    at += after?.len ?? 0;
  }
  if (year === undefined && modifier) {
    // "Last" steps back a year when the month is the current one or still ahead. In June, "last
    // March" is this year's and "last June" is last year's.
    year = modifier === 'last' && said.m >= today.m ? today.y - 1 : today.y;
  }
  const len = at - from;
  if (!days) {
    if (year !== undefined) return { len, w: monthWin(year, said.m) };
    // Without a year the window has no dates, only the month's number. The soft mark is passed on
    // for whoever weighs the answer.
    const w: TimeWindow = { kind: 'month', months: [said.m], margin: 7, free: true };
    return { len, w: said.soft ? { ...w, soft: true } : w };
  }
  // The range's first day picks the recent year for the whole of it.
  const meant = year ?? recentDate(context, said.m, days[0]);
  const w = meant === undefined ? undefined : daysWin(meant, said.m, days);
  return w && { len, w: year === undefined ? { ...w, free: true } : w };
}

function daysAfterMonth(context: TimeContext, at: number): [number, number] | undefined {
  const word = wordAt(context, at);
  // "May second" is hardly ever a date, "may second of" is.
  const isSecond = word === 'second' && wordAt(context, at + 1) !== 'of';
  const day = isSecond ? undefined : ordDay(context, at);
  return day === undefined ? dayRange(word) : [day, day];
}

const VI_JOINS = new Set(['va', 'den', 'toi']);

/** "Tháng 7, 8 và 9" */
export function viMonths(context: TimeContext, from: number): TimeAnswer | undefined {
  const { t, today } = context;
  if (wordAt(context, from) !== 'thang') return undefined;
  const said: number[] = [];
  let at = from + 1;
  // Another number counts only behind a joining word or a separator. The position moves on after a
  // number is found, so a joining word with none behind it isn't used up.
  for (let next = at; ; next = at + (VI_JOINS.has(wordAt(context, at) ?? '') ? 1 : 0)) {
    const [, first, last] = /^(\d{1,2})(?:-(\d{1,2}))?$/.exec(wordAt(context, next) ?? '') ?? [];
    if (!first || (next === at && said.length > 0 && !t[at - 1]!.sep)) break;
    said.push(Number(first), ...(last ? [Number(last)] : []));
    at = next + 1;
  }
  // A single month is left to the other readers, and one number out of range drops the whole list.
  if (said.length < 2 || !said.every(isMonth)) return undefined;
  const [first, last] = [said[0]!, said.at(-1)!];
  const year = yearAfter(context, at);
  // Without a year, the last month must have begun by now. In May 2024, "tháng 11-2" ends in
  // February 2024, and as 11 is more than 2, it starts in November 2023. The window ends with the
  // first day of the month after, so December counts on month 13 rolling over into January.
  const y = year?.y ?? (last <= today.m ? today.y : today.y - 1);
  const start = ymd(first <= last ? y : y - 1, first, 1);
  const w: TimeWindow = { kind: 'range', from: start, to: ymd(y, last + 1, 1), margin: 3, bound: 'between' };
  return { len: at + (year?.len ?? 0) - from, w: year ? w : { ...w, free: true } };
}

/** A month for itself; one without a year is the last such month. */
export function monthLoose(context: TimeContext, from: number): TimeAnswer | undefined {
  // Asking for the month first keeps out "last March", which the fuller reader would accept.
  const answer = monthAt(context, from) && month(context, from);
  if (answer?.w.kind !== 'month') return undefined;
  const { months } = answer.w;
  // An answer without a list of months already has its year and is returned as it is.
  if (!months) return answer;
  const [start, end] = recentMonths(context, months);
  return { len: answer.len, w: { kind: 'month', from: start, to: end, margin: 3, free: true } };
}

/** "2024 March", "2024 March 5" */
export function yearMonth(context: TimeContext, from: number): TimeAnswer | undefined {
  const year = yearAt(context, from);
  const said = year === undefined ? undefined : monthAt(context, from + 1);
  if (year === undefined || !said || MODIFIERS.has(wordAt(context, from + 1) ?? '')) return undefined;
  const at = from + 1 + said.len;
  // With a second year behind it, the month may belong to that one, so the phrase isn't read here.
  if (yearAfter(context, at)) return undefined;
  const days = daysAfterMonth(context, at);
  const w = days ? daysWin(year, said.m, days) : monthWin(year, said.m);
  return w && { len: at + (days ? 1 : 0) - from, w };
}

const DAY_LEADS = new Set(['the', 'ngay', 'mung']);

/** "The 5th of May", "5 May 2024", "ngày 5 tháng 5", "the 3rd of last month". */
export function dayMonth(context: TimeContext, from: number): TimeAnswer | undefined {
  const { t, today } = context;
  const start = DAY_LEADS.has(wordAt(context, from) ?? '') ? from + 1 : from;
  const word = wordAt(context, start) ?? '';
  // Spelled days need "of" behind them, as in "first of May"; digits with or without an ending do
  // not.
  const spelled = wordAt(context, start + 1) === 'of' ? DAY_WORDS.get(word) : undefined;
  const day = spelled ?? (ORD_DAY.test(word) ? Number.parseInt(word, 10) : undefined);
  const days = day === undefined ? dayRange(word) : ([day, day] satisfies [number, number]);
  if (!days) return undefined;

  let at = start + 1;
  const hasOf = wordAt(context, at) === 'of';
  if (hasOf) at += 1;
  if (hasOf && day !== undefined && wordAt(context, at + 1) === 'month') {
    const back = { last: 1, this: 0 }[wordAt(context, at) ?? ''];
    if (back !== undefined) {
      // In January 2024, one month back is month 0, which rolls over to December 2023. Reading
      // year and month from the date again gives the day check real calendar values.
      const date = new Date(ymd(today.y, today.m - back, 1));
      const w = daysWin(date.getUTCFullYear(), date.getUTCMonth() + 1, days);
      return w && { len: at + 2 - from, w };
    }
  }
  const said = monthAt(context, at, true);
  if (!said) return undefined;
  // Kept before the position moves on, since the check for "may" needs the token as it was typed.
  const monthToken = t[at]!;
  at += said.len;
  const slashed = /^\d{1,2}\/(\d{4})$/.exec(said.len > 1 ? t[at - 1]!.f : '')?.[1];
  const year = slashed ? { y: Number(slashed), len: 0 } : yearAfter(context, at);
  // A lowercase "may" with neither "of" nor a year, as in "5 may", needs a framing word before it
  // or must stand alone.
  if (monthToken.f === 'may' && !monthToken.raw.startsWith('May') && !hasOf && !year) {
    if (!DATE_FRAME.has(wordAt(context, from - 1) ?? '') && !isAlone(context, from, 2)) return undefined;
  }
  // The fourth of July is a holiday.
  if (day === 4 && hasOf && said.m === 7 && /^\d/.test(word)) return undefined;
  const y = year?.y ?? recentDate(context, said.m, days[0]);
  const w = y === undefined ? undefined : daysWin(y, said.m, days);
  return w && { len: at + (year?.len ?? 0) - from, w };
}

const ORDINAL = /^([1-9]|[12]\d|3[01])(?:st|nd|rd|th)$/;

/** "On the 20th": this month's, or the last one's. */
export function ordinalDay(context: TimeContext, from: number): TimeAnswer | undefined {
  const { today } = context;
  const lead = wordAt(context, from);
  const isLed = lead === 'on' || lead === 'from';
  const start = isLed ? from + 1 : from;
  const digits =
    wordAt(context, start) === 'the' ? ORDINAL.exec(wordAt(context, start + 1) ?? '')?.[1] : undefined;
  const next = wordAt(context, start + 2) ?? '';
  // "The 20th of" belongs to the reader of days with months, and some following words show that no
  // day is meant.
  if (!digits || next === 'of' || NOT_DAY_AFTER.has(next)) return undefined;
  if (!isLed && !DATE_FRAME.has(wordAt(context, from - 1) ?? '') && !isAlone(context, from, 2))
    return undefined;
  return { len: start + 2 - from, w: lastSuchDay(today, Number(digits)) };
}

const BEFORE_DOTTED: ReadonlySet<string> = new Set(['vom', 'am', 'zum']);
const BEFORE_LAST: ReadonlySet<string> = new Set(['vom', 'du', 'del', 'ngay']);

/** "Rechnung vom 15.", "la facture du 15" */
export function foreignOrdinalDay({ t, today }: TimeContext, at: number): TimeAnswer | undefined {
  const { raw = '', dot, mark } = t[at] ?? {};
  const before = t[at - 1]?.f ?? '';
  // The word before the number is what makes it a day. One group of words needs a dot on the
  // number, the other needs the number to end the ask.
  const isDay = (dot && BEFORE_DOTTED.has(before)) || (at === t.length - 1 && BEFORE_LAST.has(before));
  if (!isDay || mark || !/^(?:[1-9]|[12]\d|3[01])$/.test(raw)) return undefined;
  return { len: 1, w: lastSuchDay(today, Number(raw)) };
}

function lastSuchDay(today: TimeContext['today'], day: number): TimeWindow {
  // Today counts as the last such day. On 10 March, 31 starts with February, which has no such
  // day, and ends at 31 January. The search ends because callers pass 1 to 31.
  let back = day <= today.d ? 0 : 1;
  while (!hasDay(today.y, today.m - back, day)) back += 1;
  return dayWin(ymd(today.y, today.m - back, day));
}

/** The same for months before January, which lie in the year before. */
function hasDay(year: number, monthNumber: number, day: number): boolean {
  // A day past the month's end rolls into the next month: 31 February 2024 becomes 2 March, and 2
  // isn't 31.
  return new Date(ymd(year, monthNumber, day)).getUTCDate() === day;
}
