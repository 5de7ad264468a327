// What follows from the events of one day. Days that are over don't change: theirs is worked out once, so that a long range takes
// no longer than a short one.
import type { World } from '../../../serving/area.ts';
import { oneForEach } from '../../../serving/one-for-each.ts';
import { DAY_MS, type Day, daysBetween } from '../../history/event-days.ts';
import type { History } from '../../history/events.ts';
import { historyOf } from '../../received/history-of.ts';

/** What was begun before midnight may be told of a little later. */
const SETTLES_MS = 3600_000;

/** `make` gets a past that ends with the day: `history.aiCalls(day.from)` are the calls of that day. */
export function keptDays<Sum>(
  make: (history: History, day: Day) => Sum,
): (world: World, since: number, now: number) => Sum[] {
  const keptOf = oneForEach((_: World) => new Map<string, Sum>());
  return (world, since, now) => {
    const kept = keptOf(world);
    return daysBetween(since, now).map((day) => {
      const known = kept.get(day.date);
      if (known !== undefined) return known;
      const sum = make(historyOf(world, Math.min(now, day.from + DAY_MS - 1)), day);
      if (day.from + DAY_MS + SETTLES_MS <= now) kept.set(day.date, sum);
      return sum;
    });
  };
}
