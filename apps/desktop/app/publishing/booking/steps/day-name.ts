// The days of the week and the hours of the day in the person's language.
import { toBcp47 } from '../../../core/words/locales.ts';
import { format12Hour } from '../times.ts';

/** `day` is from 0, Sunday. */
export function weekdayName(day: number, locale: string, weekday: 'short' | 'long'): string {
  const sunday = Date.UTC(2026, 0, 4);
  const format = new Intl.DateTimeFormat(toBcp47(locale), { weekday, timeZone: 'UTC' });
  return format.format(new Date(sunday + day * 86_400_000));
}

/** Minutes after midnight, by the clock that the language's readers are used to. */
export function shownTime(minutes: number, locale: string): string {
  if (locale === 'en') return format12Hour(minutes);
  const parts = { hour: 'numeric', minute: '2-digit', timeZone: 'UTC' } as const;
  return new Intl.DateTimeFormat(toBcp47(locale), parts).format(minutes * 60_000);
}
