// Times as the threads show them, in the person's language.

const [MINUTE_S, HOUR_S, DAY_MS] = [60, 3600, 86_400_000];

/** "5 min. ago", "yesterday", "Mar 3"; empty for what is no time. */
export function relativeTime(iso: string, now = Date.now(), locale = 'en'): string {
  const at = new Date(iso);
  if (Number.isNaN(at.getTime())) return '';
  const seconds = Math.round((at.getTime() - now) / 1000);
  const format = relativeFormat(locale);
  if (Math.abs(seconds) < 45) return format.format(0, 'second');
  if (Math.abs(seconds) < HOUR_S) return format.format(Math.round(seconds / MINUTE_S), 'minute');
  const days = calendarDays(new Date(now), at);
  if (days === 0) return format.format(Math.round(seconds / HOUR_S), 'hour');
  if (Math.abs(days) < 7) return format.format(days, 'day');
  try {
    return at.toLocaleDateString(locale, { month: 'short', day: 'numeric' });
  } catch {
    return at.toDateString();
  }
}

/** The clock's time at which something may be tried again, never before it. */
export function retryTimeText(at: number, locale: string): string {
  const minute = new Date(Math.ceil(at / 60_000) * 60_000);
  const options = { hour: 'numeric', minute: '2-digit' } as const;
  try {
    return minute.toLocaleTimeString(locale, options);
  } catch {
    return minute.toLocaleTimeString(undefined, options);
  }
}

/** Midnights from one day to the other, also where the clocks change between them. */
function calendarDays(from: Date, to: Date): number {
  const day = (date: Date) => Date.UTC(date.getFullYear(), date.getMonth(), date.getDate());
  return (day(to) - day(from)) / DAY_MS;
}

function relativeFormat(locale: string): Intl.RelativeTimeFormat {
  const options = { numeric: 'auto', style: 'short' } as const;
  try {
    return new Intl.RelativeTimeFormat(locale, options);
  } catch {
    return new Intl.RelativeTimeFormat('en', options);
  }
}
