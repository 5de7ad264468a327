// How many answers and visits there were on each of the last days. Days are those of the person's own calendar.

export interface DailyCount {
  /** Such as "2026-12-24". */
  date: string;
  count: number;
}

export interface DailyViews {
  date: string;
  views: number;
}

export interface DatedDay extends DailyCount, DailyViews {
  weekend: boolean;
}

/** The oldest day first; of two entries for a day the later one counts. */
export function fillDailySeries(daily: readonly DailyCount[], days: number, now = new Date()): number[] {
  return fillDailyDated(daily, null, days, now).map(({ count }) => count);
}

export function fillDailyDated(
  daily: readonly DailyCount[],
  views: readonly DailyViews[] | null,
  days: number,
  now = new Date(),
): DatedDay[] {
  const counts = new Map(daily.map(({ date, count }) => [date, count]));
  const seen = new Map((views ?? []).map((day) => [day.date.slice(0, 10), day.views]));
  return Array.from({ length: days }, (_, at) => {
    const day = new Date(now.getFullYear(), now.getMonth(), now.getDate() - (days - 1 - at));
    const date = dayKey(day);
    const weekend = day.getDay() === 0 || day.getDay() === 6;
    return { date, count: counts.get(date) ?? 0, views: seen.get(date) ?? 0, weekend };
  });
}

function dayKey(day: Date): string {
  const two = (part: number): string => String(part).padStart(2, '0');
  return `${String(day.getFullYear()).padStart(4, '0')}-${two(day.getMonth() + 1)}-${two(day.getDate())}`;
}
