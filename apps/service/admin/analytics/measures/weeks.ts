// Weeks, which begin on Mondays at midnight, UTC.
import { DAY_MS } from '../../history/event-days.ts';

export const WEEK_MS = 7 * DAY_MS;
/** The first Monday of all. */
const MONDAY = 4 * DAY_MS;

export function weekOf(time: number): number {
  return Math.floor((time - MONDAY) / WEEK_MS) * WEEK_MS + MONDAY;
}

/** All that have begun since then, the oldest first. */
export function weeksBetween(since: number, now: number): number[] {
  const [first, last] = [weekOf(since), weekOf(now)];
  return Array.from({ length: (last - first) / WEEK_MS + 1 }, (_, index) => first + index * WEEK_MS);
}

/** As ISO has its first day. */
export const dateOf = (time: number): string => new Date(time).toISOString().slice(0, 10);
