// Joins what an ask says about both ends of a time: "after March but before June", "November to February".

import type { TimeContext, TimeReading } from '../records/time-reading.ts';
import { dateOf, OPEN_FROM, OPEN_TO, type TimeWindow, ymd } from './windows.ts';

/**
 * The window of a reading, as one end of a range. A month without a year takes it from the other end, which lies in the
 * year `hint` at `other`; without one, it is the last such month.
 */
export function resolveMonths(
  reading: TimeWindow,
  { today }: TimeContext,
  isEnd: boolean,
  hint?: number,
  other?: number,
): [from: number, to: number] | undefined {
  const { from, to, months } = reading;
  if (from !== undefined && to !== undefined) return [from, to];
  const month = isEnd ? months?.at(-1) : months?.[0];
  if (month === undefined) return undefined;
  let year = month <= today.m ? today.y : today.y - 1;
  if (hint !== undefined && other !== undefined) {
    const otherMonth = dateOf(other).m;
    if (isEnd) year = month >= otherMonth ? hint : hint + 1;
    else year = month <= otherMonth ? hint : hint - 1;
  }
  return [ymd(year, month, 1), ymd(year, month + 1, 1)];
}

/** One range in place of a lower and an upper bound. */
export function bothEnds(readings: readonly TimeReading[]): TimeReading[] {
  const uppers = readings.filter(({ from, to }) => from === OPEN_FROM && to !== undefined && to !== OPEN_TO);
  const lowers = readings.filter(({ from, to }) => to === OPEN_TO && from !== undefined && from !== OPEN_FROM);
  if (uppers.length === 0 || lowers.length === 0) return [...readings];
  const from = Math.max(...lowers.map((lower) => lower.from!));
  const to = Math.min(...uppers.map((upper) => upper.to!));
  if (from >= to) return [...readings];
  const bounds = [...uppers, ...lowers];
  const range: TimeReading = {
    span: [Math.min(...bounds.map(({ span }) => span[0])), Math.max(...bounds.map(({ span }) => span[1]))],
    kind: 'range',
    from,
    to,
    margin: Math.min(...bounds.map(({ margin }) => margin ?? 3)),
    bound: 'between',
  };
  const first = bounds.reduce((best, bound) => (bound.span[0] < best.span[0] ? bound : best));
  return readings.flatMap((reading) => {
    if (reading === first) return [range];
    return bounds.includes(reading) ? [] : [reading];
  });
}
