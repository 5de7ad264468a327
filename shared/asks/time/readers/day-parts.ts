// Days by their names, and parts of days: "yesterday morning", "tối qua", "last Monday".

import type { TimeAnswer, TimeContext } from '../../records/time-reading.ts';
import { EN_DAYS } from '../english-times.ts';
import { liesAhead } from '../lies-ahead.ts';
import {
  DAY,
  type DatedWindow,
  type DayPart,
  dayWin,
  isDated,
  nightWin,
  partWin,
  weekStartOf,
} from '../windows.ts';
import { localeDate } from './locale-dates.ts';
import { dayMonth, month } from './months.ts';
import { numericDate } from './numeric-dates.ts';
import { relative, saysLast } from './periods.ts';
import { capitalAt, isAlone, isThing, phraseOf, plainAt, says, wordAt } from './placement.ts';
import { DATE_FRAME } from './time-words.ts';

/**
 * Reads a single day, a part of one, or the week around a date from the tokens at a position, and
 * answers with the number of tokens used and a window, or undefined. Weekday names go through one
 * helper, which settles whether the word is a day at all; the date readers of the neighbouring
 * modules are tried through another. Days are numbered from Sunday as 0, to agree with getUTCDay,
 * and windows are counted from today's midnight in steps of DAY.
 */
const PARTS: readonly DayPart[] = ['morning', 'afternoon', 'evening', 'night'];
const VI_PARTS: Readonly<Record<string, DayPart>> = {
  sang: 'morning',
  chieu: 'afternoon',
  toi: 'evening',
  dem: 'night',
};

/** A part of today or yesterday. */
export function dayPart(context: TimeContext, at: number, today: number): TimeAnswer | undefined {
  // "Tonight" needs one token and the other phrases two, which is the last number passed on. "This
  // night" and "today night" are left unread.
  const word = wordAt(context, at);
  const next = wordAt(context, at + 1);
  const part = PARTS.find((name) => name === next);
  if (word === 'tonight') return partWin(today, 'tonight', 1);
  if (word === 'this' && part && part !== 'night') return partWin(today, part, 2);
  if (says(context, at, 'last night') || says(context, at, 'last evening')) return nightWin(today - DAY, 2);
  if (word === 'yesterday' && part) return partWin(today - DAY, part, 2);
  if (word === 'today' && part && part !== 'night') return partWin(today, part, 2);
  return next === 'nay' || next === 'qua' ? viDayPart(context, at, today, next) : undefined;
}

function viDayPart({ t }: TimeContext, at: number, today: number, next: 'nay' | 'qua'): TimeAnswer | undefined {
  const { f, raw } = t[at]!;
  const part = VI_PARTS[f];
  // The folded word has lost its accents, so the typed one decides. Bare "toi" passes before "nay"
  // but not before "qua".
  const typed = raw.toLowerCase();
  // "Tôi" is I, and "tới" is to.
  const isPart =
    f === 'toi'
      ? typed === 'tối' || (typed === 'toi' && next === 'nay')
      : f === 'dem'
        ? typed === 'đêm' || typed === 'dem'
        : part !== undefined;
  if (!part || !isPart) return undefined;
  if (next === 'nay') return partWin(today, part, 2);
  // Evening and night of yesterday share the window of "last night"; morning and afternoon are
  // plain parts of yesterday.
  return f === 'toi' || f === 'dem' ? nightWin(today - DAY, 2) : partWin(today - DAY, part, 2);
}

/** What has a third one: "bản thứ 3" is the third copy. */
const VI_COUNTED = new Set('ban lan nguoi to trang cai file anh cuon tap con so'.split(' '));
const SHORT_DAYS = new Set(['sun', 'sat', 'mon', 'tue', 'tues', 'wed', 'thu', 'thur', 'thurs', 'fri']);
const WEEKDAY_LEADS: Readonly<Record<string, 'last' | 'this' | 'next'>> = {
  last: 'last',
  past: 'last',
  this: 'this',
  next: 'next',
};

/** The last such day: "Monday", "last Friday night", "thứ hai". */
export function weekday(context: TimeContext, from: number): TimeAnswer | undefined {
  const lead = WEEKDAY_LEADS[wordAt(context, from) ?? ''] ?? (saysLast(context, from) ? 'last' : undefined);
  const at = lead ? from + 1 : from;
  const said = dayNameAt(context, at, lead !== undefined);
  if (!said) return undefined;
  // "Monday, March 4"
  const next = at + said.len;
  // A date behind the name decides the day, and the name isn't compared with it. After "last" or
  // "next" no date is looked for.
  const date = lead ? undefined : dateAt(context, next);
  if (date) return { len: next + date.len - from, w: date.w };
  const week = relative(context, wordAt(context, next) === 'of' ? next + 1 : next);
  if (week?.w.kind === 'week' && isDated(week.w) && !lead) {
    // Adding 7 keeps the remainder from going negative: with weeks from Monday (1), Sunday (0)
    // gives (0 - 1 + 7) % 7 = 6, the week's last day.
    const ofWeek = week.w.from + ((said.day - context.weekStart + 7) % 7) * DAY;
    return { len: next + (wordAt(context, next) === 'of' ? 1 : 0) + week.len - from, w: dayWin(ofWeek) };
  }
  // "Vendredi dernier"
  if (!lead && saysLast(context, next)) {
    // Taking the said day as the start of a week finds its latest occurrence. If that is today,
    // "last" means seven days earlier.
    const last = weekStartOf(context.today.ms, said.day);
    return { len: next + 1 - from, w: dayWin(last === context.today.ms ? last - 7 * DAY : last) };
  }
  const { ms } = context.today;
  // Days since the latest such day, 0 to 6. On a Wednesday (3), Friday (5) gives (3 - 5 + 7) % 7 =
  // 5.
  const back = (new Date(ms).getUTCDay() - said.day + 7) % 7;
  const ofThisWeek = weekStartOf(ms, context.weekStart) + ((said.day - context.weekStart + 7) % 7) * DAY;
  // "This" and "next" count within calendar weeks, "last" counts from today: on a Wednesday, "last
  // Monday" is two days ago. A bare name may be today, or 7 - back days ahead.
  const day =
    lead === 'next'
      ? ofThisWeek + 7 * DAY
      : lead === 'this'
        ? ofThisWeek
        : !lead && back > 0 && liesAhead(context)
          ? ms + (7 - back) * DAY
          : ms - (back === 0 && lead === 'last' ? 7 : back) * DAY;
  const part = PARTS.find((name) => name === wordAt(context, next));
  const len = next - from;
  const answer = part ? partWin(day, part, len + 1) : { len, w: dayWin(day) };
  return lead ? answer : { ...answer, w: { ...answer.w, free: true } };
}

/** "The week of March 4" */
export function weekOfDay(context: TimeContext, from: number): TimeAnswer | undefined {
  const start = wordAt(context, from) === 'the' ? from + 1 : from;
  if (!says(context, start, 'week of')) return undefined;
  const day = dateAt(context, start + 2);
  if (!day) return undefined;
  // The week begins on the context's first weekday, whatever the variable is called. With Monday
  // first, 6 March 2024 gives 4 to 11 March, the end excluded.
  const monday = weekStartOf(day.w.from, context.weekStart);
  return {
    len: start + 2 + day.len - from,
    w: { kind: 'week', from: monday, to: monday + 7 * DAY, margin: 1, ...(day.w.free && { free: true }) },
  };
}

/** A day by its date. */
function dateAt(context: TimeContext, at: number): { len: number; w: DatedWindow } | undefined {
  // A reader that finds a month or a range doesn't end the search; the next one is tried until one
  // gives a dated day.
  for (const read of [dayMonth, month, numericDate, localeDate]) {
    const date = read(context, at);
    if (date?.w.kind === 'day' && isDated(date.w)) return { len: date.len, w: date.w };
  }
  return undefined;
}

function dayNameAt(context: TimeContext, at: number, isLed: boolean): { day: number; len: number } | undefined {
  const word = wordAt(context, at) ?? '';
  const day = EN_DAYS.get(plainAt(context, at) ?? '');
  const phrase = phraseOf(context, at);
  if (phrase?.tag.startsWith('weekday.') && (day === undefined || phrase.len > 1)) {
    return { day: Number(phrase.tag.slice('weekday.'.length)), len: phrase.len };
  }
  // "Thứ 2" is the second day of the week, a Monday.
  const numbered = /^[2-7]$/.exec(word === 'thu' ? (wordAt(context, at + 1) ?? '') : '')?.[0];
  // An accented "thứ" is proof enough, while plain "thu" needs Vietnamese among the languages. The
  // number less one fits Sunday as 0: "thứ 7" is 6, Saturday.
  if (
    numbered &&
    !VI_COUNTED.has(wordAt(context, at - 1) ?? '') &&
    (context.t[at]!.raw.toLowerCase() === 'thứ' || context.langs().includes('vi'))
  ) {
    return { day: Number(numbered) - 1, len: 2 };
  }
  if (day === undefined) return undefined;
  if (word === 'sunday' && wordAt(context, at + 1) === 'school') return undefined;
  // Full names pass at once. Short ones such as "sat" or "sun" need support from the words around
  // them or from a capital.
  const isMeant =
    !SHORT_DAYS.has(word) ||
    isLed ||
    DATE_FRAME.has(wordAt(context, at - 1) ?? '') ||
    isAlone(context, at) ||
    (capitalAt(context, at) && isThing(wordAt(context, at - 1)));
  return isMeant ? { day, len: 1 } : undefined;
}
