// The days of a place: an answer belongs to the day that it was there, wherever this computer stands.

const STEP_MS = 15 * 60_000;
const HOUR_MS = 60 * 60_000;

export interface CalendarDays {
  /** Such as "2026-12-24". */
  dayAt(time: number): string;
  /** The first moment of a day, and of those beside it: 1 is the next one. */
  beginOf(day: string, away?: number): number;
}

/** Days are those of this computer where no time zone is named, or one that it doesn't know. */
export function calendarDays(timeZone?: string | null): CalendarDays {
  const format = formatFor(timeZone);
  const dayAt = (time: number): string => {
    const parts = Object.fromEntries(format.formatToParts(time).map(({ type, value }) => [type, value]));
    return `${parts.year!.padStart(4, '0')}-${parts.month}-${parts.day}`;
  };
  return {
    dayAt,
    beginOf(day, away = 0) {
      const noon = Date.parse(`${day}T12:00Z`) + away * 24 * HOUR_MS;
      const wanted = new Date(noon).toISOString().slice(0, 10);
      // Clocks are up to 14 hours off, change at night, and by whole quarters of an hour.
      let [before, from] = [(noon - 27 * HOUR_MS) / STEP_MS, (noon + HOUR_MS) / STEP_MS];
      while (from - before > 1) {
        const middle = Math.floor((before + from) / 2);
        if (dayAt(middle * STEP_MS) < wanted) before = middle;
        else from = middle;
      }
      return from * STEP_MS;
    },
  };
}

function formatFor(timeZone?: string | null): Intl.DateTimeFormat {
  const parts = { calendar: 'gregory', year: 'numeric', month: '2-digit', day: '2-digit' } as const;
  try {
    return new Intl.DateTimeFormat('en-GB', { ...parts, timeZone: timeZone || undefined });
  } catch {
    return new Intl.DateTimeFormat('en-GB', parts);
  }
}
