// Whether a file is of the time that was asked for: a paper by what its name and its text say, a photo by when it was taken.
import { namedMonths } from '#shared/asks/documents/literals/month-keys.ts';
import type { PeriodReading } from '#shared/asks/documents/periods.ts';
import type { DateRange } from '#shared/asks/records/date-range.ts';
import type { TimeReading } from '#shared/asks/records/time-reading.ts';
import { whenScore } from '#shared/asks/time/when-score.ts';
import type { Period, PeriodCheck } from '#shared/teammate/records/offers.ts';
import { factWord, monthsOf } from './fact-words.ts';
import { saidDays } from './said-days.ts';

export const DAY_MS = 24 * 3600_000;
/** Papers come when their month is over. */
const LATE_MS = 45 * DAY_MS;
/** Nothing tells that it is of that time: it may be looked at, and isn't chosen with those that are. */
const UNTOLD = 0.49;
export const OTHER_DAY = 0.45;

export interface Dated {
  name: string;
  /** Where it lies, as people see it. */
  folder: string;
  /** What it is for, by its name and its head. */
  periods: PeriodReading;
  /** Months that stand anywhere in it. */
  months: readonly string[];
  mtimeMs: number;
  /** Its first lines, where the ask names the paper. */
  head: string | null;
}

/** Papers come when their month is over, and are of the very day that they say. */
const FEW_DAYS_MS = 8 * DAY_MS;

/** Whether a day or a week is asked for. */
export function isOfDays(times: readonly TimeReading[]): boolean {
  return (
    times.length > 0 &&
    times.every(({ from, to }) => from !== undefined && to !== undefined && to - from <= FEW_DAYS_MS)
  );
}

/** The day in its name decides, then one in its first lines, then that of the last change. */
function dayFit({ name, head, mtimeMs }: Dated, times: readonly TimeReading[]): number {
  const year = new Date(mtimeMs).getFullYear();
  const isThen = (ms: number) => times.some(({ from, to }) => ms >= from! && ms < to!);
  const named = saidDays(name, year);
  if (named.some(isThen)) return 1;
  // "Files from yesterday" are those that were changed then, too, whatever they say.
  if (named.length > 0 && head !== null) return OTHER_DAY;
  if (saidDays(head ?? '', year).some(isThen)) return 0.98;
  return isThen(wallMs(mtimeMs)) ? 0.93 : OTHER_DAY;
}

/** From 0 to 1; `isOther` where the paper says that it is of another time. */
export function paperFit(paper: Dated, times: readonly TimeReading[]): { fit: number; isOther: boolean } {
  if (isOfDays(times)) return { fit: dayFit(paper, times), isOther: false };
  const { periods, months } = paper;
  const isOf = (spans: readonly Span[]) => spans.some((span) => overlaps(span, times));
  const said = spansOf(periods);
  const isDated = monthsOf(periods).length > 0;
  const isOfMonth = isOf(months.map(monthSpan));
  if (isDated ? isOf(said) : isOf(namedSpans(paper))) return { fit: 1, isOther: false };
  if (isOf(said)) {
    // "Invoice March" of another year
    if (periods.periods.length > 0) return { fit: UNTOLD, isOther: false };
    // "Rechnung April 2026" is of that year, and not of its March.
    const isOfPart = months.length > 0 && !isOfMonth && !said.some((span) => isWhole(span, times));
    return { fit: isOfPart ? UNTOLD : 1, isOther: false };
  }
  if (isOfMonth) return { fit: said.length > 0 ? 0.6 : 0.95, isOther: false };
  if (said.length > 0) return { fit: 0.45, isOther: true };
  const year = folderYear(paper.folder);
  if (year && isWhole(monthsFrom(year, 1, 12), times)) return { fit: 0.95, isOther: false };
  const saved = { takenMs: null, mtimeMs: paper.mtimeMs };
  const fit = isMadeThen(saved, times, 0) ? 0.93 : isMadeThen(saved, times) ? 0.9 : UNTOLD;
  return { fit, isOther: false };
}

/** "Invoice March" and "Rechnung März" are of the year of their folder, or else of the last March before they were saved. */
function namedSpans({ name, folder, periods, mtimeMs }: Dated): Span[] {
  const saved = new Date(mtimeMs);
  const [said = folderYear(folder)] = periods.years;
  const bare = periods.periods.flatMap(({ month, year }) => (month && !year ? month : []));
  return [...namedMonths(name), ...bare].map((month) => {
    const last = saved.getFullYear() - (month > saved.getMonth() + 1 ? 1 : 0);
    return monthsFrom(said ?? last, month, 1);
  });
}

function folderYear(folder: string): number | null {
  const year = folder.match(/(?<!\d)(?:19|20)\d\d(?!\d)/g)?.at(-1);
  return year ? Number(year) : null;
}

function isWhole([start, end]: Span, times: readonly TimeReading[]): boolean {
  return times.some(({ from, to }) => from !== undefined && to !== undefined && from <= start && to >= end);
}

/** A photo, a video or a recording, by the clock on the wall. Whatever says no time was copied at some other one. */
export function mediaFit(ms: number, isTaken: boolean, times: readonly TimeReading[]): number {
  const score = whenScore(ms, times) ?? 1;
  return Math.max(score, isTaken ? 0 : 0.3);
}

/** Whether a file was made or changed then, as far as that can be told without its words. */
export function isMadeThen(
  { takenMs, mtimeMs }: { takenMs: number | null; mtimeMs: number },
  times: readonly TimeReading[],
  lateMs = LATE_MS,
): boolean {
  const ms = takenMs ?? wallMs(mtimeMs);
  return times.some(({ from, to, months }) =>
    from !== undefined && to !== undefined
      ? ms >= from && ms < to + lateMs
      : months?.includes(new Date(ms).getUTCMonth() + 1),
  );
}

const MOST_MONTHS = 36;
const YEARS_BACK = 20;

/** The facts by which documents of these times are found: months, or years where there are many. */
export function timeFacts(times: readonly TimeReading[]): string[] {
  const thisYear = new Date().getFullYear();
  const facts = times.flatMap(({ from, to, months = [] }) => {
    const years = Array.from({ length: YEARS_BACK }, (_, back) => thisYear - back);
    if (from === undefined || to === undefined)
      return years.flatMap((year) => months.map((month) => factWord('time', monthKey(year, month))));
    const last = new Date(Math.min(to - 1, Date.UTC(thisYear + 1, 11)));
    const first = new Date(Math.max(from, Date.UTC(thisYear - YEARS_BACK * 2, 0)));
    const count =
      (last.getUTCFullYear() - first.getUTCFullYear()) * 12 + last.getUTCMonth() - first.getUTCMonth() + 1;
    if (count > MOST_MONTHS || count % 12 === 0)
      return Array.from({ length: Math.max(0, last.getUTCFullYear() - first.getUTCFullYear() + 1) }, (_, at) =>
        factWord('time', first.getUTCFullYear() + at),
      );
    return Array.from({ length: Math.max(0, count) }, (_, at) => {
      const month = new Date(Date.UTC(first.getUTCFullYear(), first.getUTCMonth() + at));
      return factWord('time', monthKey(month.getUTCFullYear(), month.getUTCMonth() + 1));
    });
  });
  return [...new Set(facts)];
}

const monthKey = (year: number, month: number) => `${year}-${String(month).padStart(2, '0')}`;

type Span = [from: number, to: number];

function spansOf(said: PeriodReading): Span[] {
  const months = monthsOf(said);
  if (months.length > 0) return months.map(monthSpan);
  const bare = said.periods.flatMap(({ month }) => (month ? [month] : []));
  // "Invoice March" is of any year.
  if (bare.length > 0) {
    const now = new Date().getFullYear();
    return [now, now - 1].flatMap((year) => bare.map((month): Span => monthsFrom(year, month, 1)));
  }
  return said.years.map((year): Span => monthsFrom(year, 1, 12));
}

function monthSpan(month: string): Span {
  return monthsFrom(Number(month.slice(0, 4)), Number(month.slice(5)), 1);
}

const monthsFrom = (year: number, month: number, count: number): Span => [
  Date.UTC(year, month - 1),
  Date.UTC(year, month - 1 + count),
];

function overlaps([start, end]: Span, times: readonly TimeReading[]): boolean {
  return times.some(({ from, to, months }) => {
    if (from !== undefined && to !== undefined) return start < to && end > from;
    const first = new Date(start).getUTCMonth() + 1;
    return months?.some(
      (month) => month >= first && Date.UTC(new Date(start).getUTCFullYear(), month - 1) < end,
    );
  });
}

/** What the owner is told of a file that is of another time. */
export function periodCheck(said: PeriodReading, range: DateRange): PeriodCheck | null {
  const asked = periodOf(range);
  const found: Period | null = said.periods[0] ?? (said.years[0] ? { year: said.years[0] } : null);
  if (!asked || !found) return null;
  const { month, quarter, year = said.years[0] } = found;
  return {
    k: 'period',
    asked,
    found: { ...(month && { month }), ...(quarter && { quarter }), ...(year && { year }) },
  };
}

function periodOf({ from, to }: DateRange): Period | null {
  const year = yearOf(from);
  const lastDay = new Date(Date.UTC(yearOf(to), Number(to.slice(5, 7)), 0)).getUTCDate();
  if (year !== yearOf(to) || !from.endsWith('-01') || Number(to.slice(8)) !== lastDay) return null;
  const [first, last] = [Number(from.slice(5, 7)), Number(to.slice(5, 7))];
  if (first === last) return { month: first, year };
  if (first === 1 && last === 12) return { year };
  return last - first === 2 && last % 3 === 0 ? { quarter: last / 3, year } : null;
}

/** A day's beginning by the clock on the wall, `later` days on. */
export function dayMs(day: string, later = 0): number {
  return Date.parse(day) + later * DAY_MS;
}

/** An instant by this computer's clock on the wall, as asks are read. */
export function wallMs(ms: number): number {
  return ms - new Date(ms).getTimezoneOffset() * 60_000;
}

const yearOf = (day: string) => Number(day.slice(0, 4));
