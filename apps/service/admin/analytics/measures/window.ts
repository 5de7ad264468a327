// Which days a sheet is of. Days are UTC days.
import { GEN_RANGES, type SheetWindow, USUAL_DAYS } from '#shared/service/admin/analytics/window.ts';
import { DAY_MS } from '../../history/event-days.ts';

const HOUR_MS = 3600_000;

export interface Span {
  days: number;
  since: number;
  until: number;
  /** The period before is as long and ends at `since`. It begins in the middle of a day: count its events, never its days. */
  previousSince: number;
}

/** So many days, today among them. */
export function windowOf(days: number, now: number): Span {
  const since = Math.floor(now / DAY_MS) * DAY_MS - (days - 1) * DAY_MS;
  return { days, since, until: now, previousSince: since - (now - since) };
}

/** The hour that runs now, and those before it. */
export function hoursOf(hours: number, now: number): { since: number; until: number } {
  return { since: Math.floor(now / HOUR_MS) * HOUR_MS - (hours - 1) * HOUR_MS, until: now };
}

/** For the answer. */
export function sheetWindow({ days, since, until }: Pick<Span, 'days' | 'since' | 'until'>): SheetWindow {
  return { days, since: new Date(since).toISOString(), until: new Date(until).toISOString() };
}

/** What isn't among the ranges is read as the usual one. */
export function daysIn(query: URLSearchParams): number {
  return GEN_RANGES.find((days) => String(days) === query.get('days')) ?? USUAL_DAYS;
}
