// The calendar of the time readers. Points in time are wall-clock values (see `records/time-reading.ts`), so the
// arithmetic is that of UTC, and no day is longer than another.

import type { TimeAnswer, TimeContext, TimeReading } from '../records/time-reading.ts';
import { liesAhead } from './lies-ahead.ts';

export const DAY = 86_400_000;
const HOUR = DAY / 24;
/** How many days ahead tickets are bought. */
const MOST_AHEAD = 180;

/** An open start and an open end, which no real date reaches. */
export const OPEN_FROM = Date.UTC(1900, 0, 1);
export const OPEN_TO = Date.UTC(2200, 0, 1);

/** What a phrase means, before it is known where it stands. */
export type TimeWindow = TimeAnswer['w'];
/** One that lies in a known year. */
export type DatedWindow = TimeWindow & { from: number; to: number };

export type DayPart = 'morning' | 'afternoon' | 'evening' | 'night' | 'tonight';
export type PeriodPart = 'early' | 'mid' | 'late' | 'begin' | 'end' | 'firstHalf' | 'secondHalf';
export type Season = 'spring' | 'summer' | 'autumn' | 'winter';

/** Midnight of a date. Days and months beyond the calendar step into the next or the last ones. */
export function ymd(year: number, month: number, day: number): number {
  return Date.UTC(year, month - 1, day);
}

/** Whether the calendar has such a day. */
export function isDate(year: number, month: number, day: number): boolean {
  const date = new Date(ymd(year, month, day));
  return date.getUTCMonth() + 1 === month && date.getUTCDate() === day;
}

export function dateOf(ms: number): { y: number; m: number; d: number } {
  const date = new Date(ms);
  return { y: date.getUTCFullYear(), m: date.getUTCMonth() + 1, d: date.getUTCDate() };
}

export function dayWin(day: number): DatedWindow {
  return { kind: 'day', from: day, to: day + DAY, margin: 1 };
}

/** Seven days. */
export function weekWin(start: number): DatedWindow {
  return { kind: 'week', from: start, to: start + 7 * DAY, margin: 1 };
}

export function weekendWin(saturday: number): DatedWindow {
  return { kind: 'day', from: saturday, to: saturday + 2 * DAY, margin: 1 };
}

export function monthWin(year: number, month: number): DatedWindow {
  return { kind: 'month', from: ymd(year, month, 1), to: ymd(year, month + 1, 1), margin: 3 };
}

export function quarterWin(year: number, quarter: number): DatedWindow {
  const month = 3 * quarter - 2;
  return { kind: 'quarter', from: ymd(year, month, 1), to: ymd(year, month + 3, 1), margin: 7 };
}

export function yearWin(year: number): DatedWindow {
  return { kind: 'year', from: ymd(year, 1, 1), to: ymd(year + 1, 1, 1), margin: 15 };
}

const FIRST_MONTHS: Record<Season, number> = { spring: 3, summer: 6, autumn: 9, winter: 12 };

/** The months of a season, in the northern half of the world. */
export function seasonMonths(season: Season): number[] {
  return [0, 1, 2].map((step) => ((FIRST_MONTHS[season] + step - 1) % 12) + 1);
}

/** A season by the year in which it begins. */
export function seasonWin(year: number, season: Season): DatedWindow {
  const month = FIRST_MONTHS[season];
  return { kind: 'season', from: ymd(year, month, 1), to: ymd(year, month + 3, 1), margin: 14 };
}

const HOURS: Record<DayPart, [from: number, to: number]> = {
  morning: [5, 12],
  afternoon: [12, 18],
  evening: [17, 22],
  night: [20, 24],
  tonight: [17, 29],
};

/** A part of a day, said in `len` tokens. */
export function partWin(day: number, part: DayPart, len: number): { len: number; w: DatedWindow } {
  const [from, to] = HOURS[part];
  return { len, w: { kind: 'day', from: day + from * HOUR, to: day + to * HOUR, margin: 1 } };
}

/** The night of a day, until people are up again. */
export function nightWin(day: number, len: number): { len: number; w: DatedWindow } {
  const { w } = partWin(day, 'night', len);
  return { len, w: { ...w, to: day + 29 * HOUR } };
}

/** Midnight of the first day of the week that holds a point in time. */
export function weekStartOf(ms: number, weekStart: number): number {
  const day = Math.floor(ms / DAY) * DAY;
  return day - ((new Date(day).getUTCDay() - weekStart + 7) % 7) * DAY;
}

export function addMonths(year: number, month: number, n: number): { y: number; m: number } {
  const months = year * 12 + month - 1 + n;
  return { y: Math.floor(months / 12), m: (((months % 12) + 12) % 12) + 1 };
}

/** The year in which an unyeared date is meant: that of the last such day that isn't after today, or of a near one to come. */
export function recentDate(context: TimeContext, month: number, day: number): number | undefined {
  const { today } = context;
  if (liesAhead(context)) {
    const soon = [today.y, today.y + 1].find(
      (year) => isDate(year, month, day) && ymd(year, month, day) >= today.ms,
    );
    if (soon !== undefined && ymd(soon, month, day) - today.ms < MOST_AHEAD * DAY) return soon;
  }
  // 29 February may be eight years back.
  for (let year = today.y; year >= today.y - 8; year--) {
    if (isDate(year, month, day) && ymd(year, month, day) <= today.ms) return year;
  }
  return undefined;
}

/** The last time that some months went by or began. */
export function recentMonths({ today }: TimeContext, months: readonly number[]): [from: number, to: number] {
  const first = months[0]!;
  const year = first <= today.m ? today.y : today.y - 1;
  return [ymd(year, first, 1), ymd(year, first + months.length, 1)];
}

/** Shares of a period; the first and last one are what people call its beginning and its end. */
const SHARES: Record<PeriodPart, [from: number, to: number]> = {
  begin: [0, 1 / 4],
  early: [0, 1 / 3],
  mid: [1 / 3, 2 / 3],
  late: [2 / 3, 1],
  end: [3 / 4, 1],
  firstHalf: [0, 1 / 2],
  secondHalf: [1 / 2, 1],
};

/** The part of a period, or nothing for what has no parts. */
export function narrowWindow(
  context: TimeContext,
  period: TimeWindow,
  part: PeriodPart,
): TimeWindow | undefined {
  const [from, to] = period.months ? recentMonths(context, period.months) : [period.from, period.to];
  if (from === undefined || to === undefined || from <= OPEN_FROM || to >= OPEN_TO) return undefined;
  const days = Math.round((to - from) / DAY);
  if (days < 5 || period.kind === 'holiday' || period.kind === 'recent') return undefined;
  const [first, last] = SHARES[part];
  const start = dateOf(from);
  const end = dateOf(to);
  const months = 12 * (end.y - start.y) + end.m - start.m;
  const narrowed: TimeWindow = {
    ...period,
    from,
    to,
    margin: Math.min(15, Math.max(1, Math.round(days / 30))),
  };
  delete narrowed.months;
  delete narrowed.soft;
  if (months < 3) {
    narrowed.from = from + Math.round(days * first) * DAY;
    narrowed.to = last === 1 ? to : from + Math.round(days * last) * DAY;
  } else {
    // The late nineties begin with a year.
    const step = months > 60 ? 12 : 1;
    const monthAfter = (share: number): number => Math.round((months * share) / step) * step;
    narrowed.from = ymd(start.y, start.m + monthAfter(first), 1);
    narrowed.to = ymd(start.y, start.m + monthAfter(last), 1);
  }
  return narrowed;
}

/** A reading's window, for those that have one. */
export function isDated<T extends Pick<TimeReading, 'from' | 'to'>>(
  reading: T,
): reading is T & { from: number; to: number } {
  return reading.from !== undefined && reading.to !== undefined;
}

/** The ISO date of a wall-clock time. */
export function isoMs(ms: number): string {
  return new Date(ms).toISOString().slice(0, 10);
}
