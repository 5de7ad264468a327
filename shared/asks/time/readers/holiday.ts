// Holidays, and the days around them: "Christmas 2023", "last Tết", "the day after Thanksgiving".

import type { TimeAnswer, TimeContext } from '../../records/time-reading.ts';
import { HOLIDAY_NAMES, type HolidayKey, WEAK_HOLIDAYS } from '../holiday-names.ts';
import { type HolidayWindow, holidayIn } from '../holidays.ts';
import { DAY, type TimeWindow } from '../windows.ts';
import { says, wordAt } from './placement.ts';
import { localeYearAfter, yearAfter, yearAt } from './years.ts';

/**
 * Finds a holiday's name with an optional year or lead word, and turns it into a window of days.
 * The name is looked up first, then a said year decides, or else today's date picks among
 * neighbouring years. Phrases such as "the day after" run the same reader on the words behind them
 * and shift its window, so they accept the same years and leads.
 */
const MARGIN = 3;
const LEADS: Readonly<Record<string, 'last' | 'this' | 'next'>> = {
  last: 'last',
  past: 'last',
  this: 'this',
  next: 'next',
};

/** A holiday in the year that is said, or the last one that has begun. */
export function holiday(context: TimeContext, from: number): TimeAnswer | undefined {
  const lead = LEADS[wordAt(context, from) ?? ''];
  const start = lead ? from + 1 : from;
  // A year in front takes one token and rules out both a lead and a second year behind the name.
  const before = lead ? undefined : yearAt(context, start);
  const nameFrom = before === undefined ? start : start + 1;
  const name = holidayAt(context, nameFrom);
  if (!name) return undefined;
  const at = nameFrom + name.len;
  const after = before === undefined ? yearOf(context, at) : undefined;
  const inYear = (year: number): HolidayWindow | null => holidayIn(name.key, year);
  const { y, ms } = context.today;
  const said = before ?? after?.y;
  // A said year beats the lead. Otherwise, on the first day of a holiday, the bare name means this
  // year's, "last" one that has ended, and "next" one that starts after today. Years without a
  // window are passed over.
  const window =
    said !== undefined
      ? inYear(said)
      : lead === 'this'
        ? inYear(y)
        : lead === 'next'
          ? [inYear(y), inYear(y + 1)].find((days) => days && days[0] > ms)
          : [inYear(y), inYear(y - 1)].find((days) => days && (lead ? days[1] : days[0]) <= ms);
  if (!window) return undefined;
  const w: TimeWindow = { kind: 'holiday', from: window[0], to: window[1], margin: MARGIN, inYear };
  const isFree = said === undefined && !lead;
  return { len: at + (after?.len ?? 0) - from, w: isFree ? { ...w, free: true } : w };
}

function yearOf(context: TimeContext, at: number): { y: number; len: number } | undefined {
  const year = yearAfter(context, at);
  if (year) return year;
  // The ask's languages are tried in their order, and the first that reads a year wins.
  for (const lang of context.langs()) {
    const said = localeYearAfter(context, at, lang);
    if (said) return said;
  }
  return undefined;
}

function holidayAt(context: TimeContext, at: number): { key: HolidayKey; len: number } | undefined {
  const first = wordAt(context, at) ?? '';
  // The first name that fits wins, so a longer name must stand before a shorter one with the same
  // beginning.
  const name = HOLIDAY_NAMES.get(first)?.find(({ words }) =>
    words.every((word, step) => wordAt(context, at + step) === word),
  );
  if (!name) return undefined;
  // Noël is a person in English, and Christmas elsewhere.
  const isPlain = /^[\0-\x7f]*$/.test(context.t[at]!.raw);
  // A one-word weak name in plain letters is dropped when the first language is English, or when
  // none is known. An accent lets it through.
  const isWeak = name.words.length === 1 && WEAK_HOLIDAYS.has(first) && isPlain;
  if (isWeak && (context.langs()[0] ?? 'en') === 'en') return undefined;
  return { key: name.key, len: name.words.length };
}

/**
 * Offsets are in days, and `to` is excluded. Each phrase must have two words, since the reader
 * skips exactly two.
 */
const AROUND: readonly { said: string; from: number; to: number }[] = [
  { said: 'day after', from: 0, to: 1 },
  { said: 'day before', from: -1, to: 0 },
  { said: 'week after', from: 0, to: 7 },
  { said: 'week before', from: -7, to: 0 },
  { said: 'week of', from: -3, to: 4 },
  { said: 'weekend of', from: -2, to: 3 },
  { said: 'night before', from: -1, to: 0 },
];

/** A day or a week that is told by the holiday beside it. */
export function besideHoliday(context: TimeContext, from: number): TimeAnswer | undefined {
  const start = wordAt(context, from) === 'the' ? from + 1 : from;
  const beside = AROUND.find(({ said }) => says(context, start, said));
  const near = beside && holiday(context, start + 2);
  if (!near) return undefined;
  const { w, len } = near;
  // Negative offsets count from the holiday's start, others from its end. For 28 to 29 November,
  // "day after" gives 29 to 30, and "day before" gives 27 to 28.
  const first = beside.from < 0 ? w.from! : w.to!;
  const anchor = context.t
    .slice(start + 2, start + 2 + len)
    .map(({ raw }) => raw)
    .join(' ');
  return {
    len: start + 2 + len - from,
    w: {
      kind: beside.to - beside.from > 1 ? 'week' : 'day',
      from: first + beside.from * DAY,
      to: first + beside.to * DAY,
      margin: 1,
      anchor,
      ...(w.free && { free: true }),
    },
  };
}
