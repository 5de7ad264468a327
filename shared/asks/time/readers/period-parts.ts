// Parts of periods: "cuối năm", "the second weekend of June", "2023 sonu".

import type { TimeAnswer, TimeContext } from '../../records/time-reading.ts';
import { englishWord } from '../../words/vocabulary.ts';
import { isSpelledSo } from '../phrase-at.ts';
import { localeVocab } from '../vocabulary.ts';
import {
  DAY,
  type DatedWindow,
  dateOf,
  isDated,
  monthWin,
  narrowWindow,
  type PeriodPart,
  type TimeWindow,
  weekendWin,
  weekStartOf,
  weekWin,
  yearWin,
  ymd,
} from '../windows.ts';
import { cjkDate, localeDate } from './locale-dates.ts';
import { monthAt, monthLoose } from './months.ts';
import { quarter, relative, season } from './periods.ts';
import { says, wordAt } from './placement.ts';
import { POSTPOSED, WEEK_ORD } from './time-words.ts';
import { bareYear, decade, yearAfter } from './years.ts';

/**
 * `len` counts the tokens of the lead, so the period starts at `from + len`. `lang` is set only
 * when the lead came from the locale vocabulary, and it changes which readers periodAt tries.
 */
export interface PartLead {
  part: PeriodPart;
  len: number;
  lang?: string;
}

/**
 * These count only with "the" right after them, as in "towards the end of".
 */
const BEFORE_THE = new Set(['toward', 'towards', 'near', 'at', 'around']);
const EN_PARTS = new Set(['early', 'mid', 'late']);
/**
 * The token length of a match is taken from the number of words here, so they must be parted by
 * single spaces.
 */
const EN_PART_PHRASES: readonly [phrase: string, part: PeriodPart][] = [
  ['first half of', 'firstHalf'],
  ['second half of', 'secondHalf'],
  ['1st half of', 'firstHalf'],
  ['2nd half of', 'secondHalf'],
  ['end of', 'end'],
  ['beginning of', 'begin'],
  ['start of', 'begin'],
  ['middle of', 'mid'],
];
/**
 * Looked up by the word as typed, in lower case, not by its folded form. So each word stands with
 * and without its accents, and "dấu" is not taken for "đầu".
 */
const VI_PARTS: Readonly<Record<string, PeriodPart>> = {
  đầu: 'early',
  dau: 'early',
  giữa: 'mid',
  giua: 'mid',
  cuối: 'late',
  cuoi: 'late',
};
const VI_PERIODS = new Set(['nam', 'thang', 'quy']);

/** The words before a period that take a part of it: "early", "towards the end of", "cuối". */
export function partLead(context: TimeContext, from: number): PartLead | undefined {
  const first = wordAt(context, from) ?? '';
  const isThe = first === 'the';
  // "the end of" skips one token and "towards the end of" two. The skipped tokens are added to the
  // length of whatever matches after them.
  const skipped = isThe ? 1 : BEFORE_THE.has(first) && wordAt(context, from + 1) === 'the' ? 2 : 0;
  const at = from + skipped;
  const word = wordAt(context, at) ?? '';
  for (const part of ['early', 'late'] as const) {
    if (says(context, at, `${part} in`)) return { part, len: skipped + 2 };
  }
  // Only with nothing skipped: "late March" is a lead, "the late March" is not.
  if (skipped === 0 && EN_PARTS.has(word)) return { part: word as PeriodPart, len: 1 };
  const phrase = EN_PART_PHRASES.find(([words]) => says(context, at, words));
  if (phrase) return { part: phrase[1], len: skipped + phrase[0].split(' ').length };
  // The locale phrases below are tried only where no English lead-in was skipped.
  if (skipped > 0) return undefined;
  // The Vietnamese word is a part only right before a year, month or quarter word. That following
  // word also proves that there is a token at `at`, which the `!` below relies on.
  if (VI_PERIODS.has(wordAt(context, at + 1) ?? '')) {
    const part = VI_PARTS[context.t[at]!.raw.toLowerCase()];
    if (part) return { part, len: 1 };
  }
  // A phrase must match word for word and, where it has spelled forms, in its spelling too. A
  // single word that is also an English one counts only when its language is among those of the
  // ask.
  const local = localeVocab()
    .parts.get(word)
    ?.find(
      ({ lang, words, spelled }) =>
        words.every((said, step) => wordAt(context, at + step) === said) &&
        (!spelled || spelled.every((form, step) => isSpelledSo(form, context.t[at + step]!.raw))) &&
        (words.length > 1 || !englishWord(word) || context.langs().includes(lang)),
    );
  return local && { part: local.part, len: local.words.length, lang: local.lang };
}

/** "The end of last year", "mid March", "đầu tháng 5". */
export function periodPart(context: TimeContext, from: number): TimeAnswer | undefined {
  const lead = partLead(context, from);
  if (!lead) return undefined;
  const at = from + lead.len;
  const period = periodAt(context, at, lead);
  const narrowed = period && narrowWindow(context, period.w, lead.part);
  if (!narrowed) return undefined;
  const isNext = wordAt(context, at) === 'next';
  // A part of a year that has not begun yet is taken from the year before: with today in March
  // 2025, a window from 1 October 2025 moves to 1 October 2024. "Next" at the head of the period
  // keeps it ahead.
  const w =
    narrowed.kind === 'year' && narrowed.from! > context.today.ms && !isNext
      ? aYearEarlier(narrowed)
      : narrowed;
  return { len: lead.len + period.len, w };
}

/**
 * The order matters: partBehind takes the first reader whose period is followed by a part that can
 * narrow it.
 */
const PERIODS: readonly ((context: TimeContext, at: number) => TimeAnswer | undefined)[] = [
  cjkDate,
  localeDate,
  quarter,
  season,
  relative,
  bareYear,
];

/**
 * The tokens of a context are scanned once, however many positions are tried. The answer is kept
 * for the life of the context, so its tokens must not change after the first call.
 */
const PARTS_BEHIND = new WeakMap<TimeContext, boolean>();

function hasPartBehind(context: TimeContext): boolean {
  let has = PARTS_BEHIND.get(context);
  if (has === undefined) {
    const { parts } = localeVocab();
    // Only the first word of a part is looked for, which is enough to skip the costlier readers in
    // asks without one.
    has = context.t.some(({ f }) => parts.get(f)?.some(({ lang }) => POSTPOSED.has(lang)));
    PARTS_BEHIND.set(context, has);
  }
  return has;
}

/** The same in languages that say the part after the period: "2023 sonu", "3月初め". */
export function partBehind(context: TimeContext, from: number): TimeAnswer | undefined {
  if (!hasPartBehind(context)) return undefined;
  const { parts, words } = localeVocab();
  for (const read of PERIODS) {
    const period = read(context, from);
    if (!period) continue;
    let at = from + period.len;
    // A Hindi "of" between the period and its part is stepped over. The length below is measured
    // from `from`, so it covers that word as well.
    if (words.get('hi')?.ofSet.has(wordAt(context, at) ?? '')) at += 1;
    const part = parts
      .get(wordAt(context, at) ?? '')
      ?.find(
        (phrase) =>
          POSTPOSED.has(phrase.lang) && phrase.words.every((word, step) => wordAt(context, at + step) === word),
      );
    const w = part && narrowWindow(context, period.w, part.part);
    // When the part is missing or cannot narrow this period, the loop goes on, as another reader
    // may see a period of another length here.
    if (w) return { len: at + part.words.length - from, w };
  }
  return undefined;
}

/**
 * Goes by the calendar and not by 365 days, so 1 January 2025 becomes 1 January 2024 although 2024
 * has 366. Both ends of the window must be set.
 */
function aYearEarlier(w: TimeWindow): TimeWindow {
  const earlier = (ms: number): number => {
    const { y, m, d } = dateOf(ms);
    return ymd(y - 1, m, d);
  };
  return { ...w, from: earlier(w.from!), to: earlier(w.to!) };
}

/** "H1 2024", "6 tháng đầu năm" */
export function monthsOfYear(context: TimeContext, at: number): TimeAnswer | undefined {
  const { y } = context.today;
  const word = wordAt(context, at) ?? '';
  const half = /^h([12])$/.exec(word)?.[1];
  // "H1" counts only with a year after it; alone it gives no answer.
  const halfYear = half ? yearAfter(context, at + 1) : undefined;
  if (halfYear) {
    // "H2 2024" runs from month 7 to month 13, that is from 1 July 2024 up to 1 January 2025.
    const first = half === '1' ? 1 : 7;
    return { len: 1 + halfYear.len, w: monthsWin(halfYear.y, first, first + 6) };
  }
  // Zero stands for "no such count" and is turned away by the `count < 2` test below.
  const count = /^\d\d?$/.test(word) && says(context, at + 1, 'thang') ? Number(word) : 0;
  const side = wordAt(context, at + 2);
  if (count < 2 || count > 11 || (side !== 'dau' && side !== 'cuoi')) return undefined;
  if (wordAt(context, at + 3) !== 'nam') return undefined;
  // Asked at "nam" itself, so the length of the year includes that word; with no year after it,
  // "nam" counts as one token and the year is today's.
  const year = yearAfter(context, at + 3);
  // "6 tháng đầu năm" gives [1, 7], January to June; "3 tháng cuối năm" gives [10, 13], October to
  // December.
  const [first, end] = side === 'dau' ? [1, count + 1] : [13 - count, 13];
  return { len: 3 + (year?.len ?? 1), w: monthsWin(year?.y ?? y, first, end) };
}

/**
 * `end` is the month after the last one and may be 13, for January of the next year.
 */
function monthsWin(year: number, first: number, end: number): DatedWindow {
  return { kind: 'range', from: ymd(year, first, 1), to: ymd(year, end, 1), margin: 7, bound: 'between' };
}

/**
 * After "thang" these point to a month told by today's, so periodAt does not take the word alone
 * for this month and lets the readers see both.
 */
const AFTER_THIS_MONTH = new Set(['truoc', 'roi', 'nay']);

/** The period whose part is taken. */
function periodAt(context: TimeContext, at: number, { part, lang }: PartLead): TimeAnswer | undefined {
  const { y, m } = context.today;
  const word = wordAt(context, at);
  if (says(context, at, 'the year')) return { len: 2, w: yearWin(y) };
  if (says(context, at, 'the month')) return { len: 2, w: monthWin(y, m) };
  if (says(context, at, 'the week'))
    return { len: 2, w: weekWin(weekStartOf(context.today.ms, context.weekStart)) };
  if (word === 'year') return { len: 1, w: yearWin(y) };
  if (word === 'month' && part !== 'mid') return { len: 1, w: monthWin(y, m) };
  const next = wordAt(context, at + 1) ?? '';
  // Bare "nam" is this year; with a year after it, it is left to the readers below.
  if (word === 'nam' && !yearAfter(context, at)) return { len: 1, w: yearWin(y) };
  if (word === 'thang' && !monthAt(context, at) && !AFTER_THIS_MONTH.has(next))
    return { len: 1, w: monthWin(y, m) };
  // A lead of a known language looks for dates in that language first and tries the bare year
  // early. The first answer is final here: if periodPart cannot narrow it, no other reader is
  // asked.
  const readers = lang
    ? [
        (context: TimeContext, at: number) => localeDate(context, at, lang),
        bareYear,
        quarter,
        decade,
        monthLoose,
        season,
        relative,
      ]
    : [quarter, decade, monthLoose, season, relative, bareYear];
  for (const read of readers) {
    const answer = read(context, at);
    if (answer) return answer;
  }
  return undefined;
}

/** "The first week of June", "last weekend of February 2026". */
export function weekOfMonth(context: TimeContext, from: number): TimeAnswer | undefined {
  const start = wordAt(context, from) === 'the' ? from + 1 : from;
  const ordinal = WEEK_ORD.get(wordAt(context, start) ?? '');
  const unit = wordAt(context, start + 1);
  if (ordinal === undefined || (unit !== 'week' && unit !== 'weekend')) return undefined;
  if (!['of', 'in'].includes(wordAt(context, start + 2) ?? '')) return undefined;
  const at = start + 3;
  // The month may be named or told by today's, as in "last month"; an answer of another kind, or
  // without both ends, is refused below.
  const near = monthLoose(context, at) ?? relative(context, at);
  if (near?.w.kind !== 'month' || !isDated(near.w)) return undefined;
  const len = at + near.len - from;
  const { from: first, to: end } = near.w;
  const free = near.w.free && { free: near.w.free };
  if (unit === 'week') {
    // Weeks are counted in blocks of seven days from the 1st, whatever weekday that is: the third
    // week of June starts on the 15th. An ordinal that is not above zero takes the last seven
    // days, 24 to 30 June.
    const monday = ordinal > 0 ? first + 7 * (ordinal - 1) * DAY : end - 7 * DAY;
    return { len, w: { ...weekWin(monday), ...free } };
  }
  // The first Saturday in the month. 1 June 2025 is a Sunday (0), so (6 - 0 + 7) % 7 adds 6 days
  // and gives the 7th; the second weekend then starts on the 14th. A Sunday on the 1st does not
  // make a weekend of its own.
  const saturday = first + ((6 - new Date(first).getUTCDay() + 7) % 7) * DAY;
  if (ordinal > 0) return { len, w: { ...weekendWin(saturday + 7 * (ordinal - 1) * DAY), ...free } };
  const lastDay = end - DAY;
  // Goes back from the last day to its Saturday. 30 June 2025 is a Monday (1), so (1 + 1) % 7
  // takes off 2 days and gives the 28th. A month that ends on a Saturday keeps that day as the
  // start.
  return { len, w: { ...weekendWin(lastDay - ((new Date(lastDay).getUTCDay() + 1) % 7) * DAY), ...free } };
}
