// The figures of visits, made ready to be drawn: a point for every day, and one list out of several.
import type { DayVisits, RankedRow } from '#shared/service/activity.ts';

const DAY = 86_400_000;

/** One point for each day, the oldest first; the last one is today, as the service counts days. */
export function fillDays(daily: readonly Partial<DayVisits>[], range: number, now: number): DayVisits[] {
  const count = Math.max(1, Math.floor(range) || 1);
  const known = new Map<string, DayVisits>();
  for (const { date: time, views, unique } of daily) {
    if (typeof time !== 'string') continue;
    const date = time.slice(0, 10);
    const day = known.get(date) ?? { date, views: 0, unique: 0 };
    known.set(date, { date, views: day.views + numberOf(views), unique: day.unique + numberOf(unique) });
  }
  return Array.from({ length: count }, (_, at) => {
    const date = new Date(now - (count - 1 - at) * DAY).toISOString().slice(0, 10);
    return known.get(date) ?? { date, views: 0, unique: 0 };
  });
}

/** Rows of the same key become one, called as the first of them. */
export function mergeRanked(lists: readonly (readonly RankedRow[])[], limit = 6): RankedRow[] {
  const merged = new Map<string, RankedRow & { label: string }>();
  for (const { key, label, sub, views } of lists.flat()) {
    if (typeof key !== 'string') continue;
    const known = merged.get(key);
    if (known) known.views += numberOf(views);
    else merged.set(key, { key, label: String(label ?? key), sub, views: numberOf(views) });
  }
  return [...merged.values()]
    .filter(({ views }) => views > 0)
    .sort((a, b) => b.views - a.views || a.label.localeCompare(b.label))
    .slice(0, Math.max(0, limit));
}

function numberOf(value: unknown): number {
  return Number(value) || 0;
}
