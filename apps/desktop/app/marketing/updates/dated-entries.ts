// Entries with a date, by day: the newest first, and each day as people write it.

export interface DatedEntry {
  /** "2026-12-28", or "2026-12" for something of that month. */
  date: string;
}

export interface DayGroup<Entry extends DatedEntry> {
  date: string;
  entries: Entry[];
}

/** Of one day, the entries keep their order. What has no such date is left out. */
export function orderedDays<Entry extends DatedEntry>(entries: readonly Entry[]): DayGroup<Entry>[] {
  const days = Map.groupBy(
    entries.filter(({ date }) => /^\d{4}-\d{2}(?:-\d{2})?$/.test(date)),
    ({ date }) => date,
  );
  return [...days]
    .map(([date, ofDay]) => ({ date, entries: ofDay }))
    .sort((one, other) => (one.date < other.date ? 1 : -1));
}

/** The date as it is, where the locale can't be used. */
export function formatDay(date: string, locale = 'en'): string {
  const [year = 0, month = 1, day] = date.split('-').map(Number);
  try {
    // At noon, it is the same day everywhere that counts.
    return new Intl.DateTimeFormat(locale, {
      timeZone: 'UTC',
      year: 'numeric',
      month: 'long',
      ...(day !== undefined && { day: 'numeric' }),
    }).format(Date.UTC(year, month - 1, day ?? 1, 12));
  } catch {
    return date;
  }
}
