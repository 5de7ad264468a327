// The days of the week in the person's language.
import { toBcp47 } from '../../../core/words/locales.ts';

/** `day` is from 0, Sunday. */
export function weekdayName(day: number, locale: string, weekday: 'short' | 'long'): string {
  const sunday = Date.UTC(2026, 0, 4);
  const format = new Intl.DateTimeFormat(toBcp47(locale), { weekday, timeZone: 'UTC' });
  return format.format(new Date(sunday + day * 86_400_000));
}
