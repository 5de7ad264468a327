// A year that is said once is often that of several periods, or stands apart from its period: "January and February 2024",
// "Thanksgiving pics 2023".

import type { TimeAnswer, TimeContext, TimeReading } from '../records/time-reading.ts';
import { JOINS } from './readers/time-words.ts';
import {
  DAY,
  dateOf,
  dayWin,
  isDate,
  isDated,
  monthWin,
  recentMonths,
  type Season,
  seasonMonths,
  seasonWin,
  yearWin,
  ymd,
} from './windows.ts';

const SEASONS: readonly Season[] = ['spring', 'summer', 'autumn', 'winter'];

/** "Year", in languages that say it first: "2023 m. sausio 3 d." */
const YEAR_WORDS = new Set(['m', 'g', 'gada', 'ev']);

/** Takes years to the periods beside them: "January and February 2024", "2024 Q3", "去年夏天". */
export function withSharedYears(context: TimeContext, readings: readonly TimeReading[]): TimeReading[] {
  const { t } = context;
  const out: TimeReading[] = [];
  for (const reading of readings.toReversed()) {
    const next = out[0];
    const gap = next ? t.slice(reading.span[1], next.span[0]) : [];
    const isBeside = next !== undefined && (gap.length === 0 || (gap.length === 1 && JOINS.has(gap[0]!.f)));
    const isYearFirst = gap.length === 0 || (gap.length === 1 && YEAR_WORDS.has(gap[0]!.f));
    if (
      isBeside &&
      reading.kind === 'month' &&
      reading.months &&
      next.kind === 'month' &&
      isDated(next) &&
      !next.free
    ) {
      out.unshift({ ...monthWin(dateOf(next.from).y, reading.months[0]!), span: reading.span });
      continue;
    }
    const shared = isBeside ? inYearOfNext(reading, next) : undefined;
    if (shared) {
      out.unshift(shared);
      continue;
    }
    const dayOfWeek = isBeside ? dayIn(context, reading, next) : undefined;
    if (dayOfWeek) {
      out[0] = dayOfWeek;
      continue;
    }
    // "Tháng ba vừa rồi": March has just been.
    if (isBeside && gap.length === 0 && reading.kind === 'month' && reading.months && next.kind === 'recent') {
      const [from, to] = recentMonths(context, reading.months);
      out[0] = { kind: 'month', from, to, margin: 3, span: [reading.span[0], next.span[1]] };
      continue;
    }
    // A weekday has no year.
    const hasYear = next?.kind !== 'day' || t.slice(...next.span).some(({ f }) => /\d/.test(f));
    const isOne = next !== undefined && isYearFirst && hasYear && !t[reading.span[1] - 1]!.sep;
    const w = isOne ? (inYear(yearOf(reading), next) ?? inYear(yearsAgo(next), reading)) : undefined;
    if (w) out[0] = { ...w, span: [reading.span[0], next!.span[1]] };
    else out.unshift(reading);
  }
  return out;
}

const MOST_BETWEEN = 4;

/** "Thanksgiving pics 2023": a year that stands alone is that of the only period, when they belong to one thing. */
export function withYearBehind({ t }: TimeContext, readings: TimeReading[]): TimeReading[] {
  const [first, second] = readings;
  if (readings.length !== 2 || !first || !second) return readings;
  const between = t.slice(first.span[1], second.span[0]);
  const isApart = between.length > MOST_BETWEEN || between.some(({ f }) => JOINS.has(f));
  if (isApart || t.slice(first.span[1] - 1, second.span[0]).some(({ sep }) => sep)) return readings;
  for (const [period, year] of [[first, second] as const, [second, first] as const]) {
    const w = period.kind === 'day' ? undefined : inYear(yearOf(year), period);
    if (w) return [{ ...w, span: period.span }];
  }
  return readings;
}

/** "Last week Monday", 先週の金曜日 */
function dayIn({ t, weekStart }: TimeContext, week: TimeReading, day: TimeReading): TimeReading | undefined {
  if (week.kind !== 'week' || day.kind !== 'day' || !day.free || !isDated(week) || !isDated(day))
    return undefined;
  if (t.slice(...day.span).some(({ f }) => /\d/.test(f)) || week.to - week.from !== 7 * DAY) return undefined;
  const from = week.from + ((new Date(day.from).getUTCDay() - weekStart + 7) % 7) * DAY;
  return { ...dayWin(from), span: [week.span[0], day.span[1]] };
}

/** "Q3 and Q4 2025", "Q4 and Q1 2025" */
function inYearOfNext(reading: TimeReading, next: TimeReading): TimeReading | undefined {
  const isPair = reading.kind === next.kind && (reading.kind === 'quarter' || reading.kind === 'season');
  if (!isPair || !reading.free || next.free || !isDated(next)) return undefined;
  const { y } = dateOf(next.from);
  const ofYear = (year: number): TimeReading => ({ ...inYear(year, reading)!, span: reading.span });
  const w = ofYear(y);
  return w.from! <= next.from ? w : ofYear(y - 1);
}

/** The year that a reading is, and nothing else. */
function yearOf(reading: TimeReading): number | undefined {
  if (reading.kind !== 'year' || !isDated(reading)) return undefined;
  const { y, m } = dateOf(reading.from);
  return m === 1 && reading.to === yearWin(y).to ? y : undefined;
}

/** The year of "two years ago". */
function yearsAgo(reading: TimeReading): number | undefined {
  if (reading.kind !== 'relative' || !isDated(reading) || reading.to - reading.from < 360 * DAY)
    return undefined;
  return dateOf((reading.from + reading.to) / 2).y;
}

/** A period without a year, in the year that is said beside it. */
function inYear(y: number | undefined, period: TimeReading): TimeAnswer['w'] | undefined {
  if (y === undefined || !period.free) return undefined;
  const { kind, months, free: _, span: __, ...rest } = period;
  if (kind === 'holiday') {
    const days = period.inYear?.(y);
    return days ? { ...rest, kind, from: days[0], to: days[1] } : undefined;
  }
  if (kind === 'month' && months) return monthWin(y, months[0]!);
  const season = kind === 'season' && SEASONS.find((name) => seasonMonths(name)[0] === months?.[0]);
  if (season) return seasonWin(y, season);
  if (!isDated(period) || period.bound || kind === 'relative' || kind === 'recent') return undefined;
  const [first, end] = [dateOf(period.from), dateOf(period.to)];
  if (!isDate(y, first.m, first.d)) return undefined;
  return { ...rest, kind, from: ymd(y, first.m, first.d), to: ymd(y + end.y - first.y, end.m, end.d) };
}
