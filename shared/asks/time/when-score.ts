// How well a date fits the times of an ask: 1 inside, and less the further away it is.

import type { TimeReading } from '../records/time-reading.ts';
import { DAY, dateOf, isDated, ymd } from './windows.ts';

/** The score just outside. */
export const OUTSIDE = 0.9;

/** A score from 0 to 1 for a wall-clock time; nothing without a time or without readings. */
export function whenScore(at: number | null | undefined, readings: readonly TimeReading[]): number | undefined {
  if (at === null || at === undefined || !Number.isFinite(at) || readings.length === 0) return undefined;
  const best = Math.max(...readings.map((reading) => scoreOf(at, reading)));
  return Math.round(best * 1000) / 1000;
}

function scoreOf(at: number, reading: TimeReading): number {
  const { months, margin } = reading;
  if (isDated(reading)) return outside(gapTo(at, reading.from, reading.to), margin);
  if (!months) return 0;
  const { y, m } = dateOf(at);
  if (months.includes(m)) return 1;
  const gaps = [y - 1, y, y + 1].flatMap((year) =>
    months.map((month) => gapTo(at, ymd(year, month, 1), ymd(year, month + 1, 1))),
  );
  return outside(Math.min(...gaps), margin);
}

/** The distance to a window, or nothing inside it. */
function gapTo(at: number, from: number, to: number): number {
  if (at >= from && at < to) return -1;
  return at < from ? from - at : at - to;
}

function outside(gap: number, margin: number): number {
  if (gap < 0) return 1;
  return margin > 0 ? OUTSIDE * Math.exp(-gap / (margin * DAY)) : 0;
}
