import { formatFor } from '../../core/words/dates.ts';
import { englishIn } from '../../core/words/locales.ts';
import { detectLocale } from '../../core/words/translate.ts';

const DAY: Intl.DateTimeFormatOptions = { year: 'numeric', month: 'short', day: 'numeric' };

/** "Mar 1, 2026" in the person's language, and "—" for what is no date. A bare day is that day wherever they are. */
export function fmtDate(text: string | null | undefined, locale = detectLocale()): string {
  if (!text) return '—';
  const isBareDay = /^\d{4}-\d\d-\d\d$/.test(text);
  try {
    const format = formatFor(Intl.DateTimeFormat, locale, {
      ...DAY,
      ...(isBareDay && { timeZone: 'UTC' }),
    });
    return format.format(new Date(text));
  } catch {
    return '—';
  }
}

/** For the staff, whose screens are in English whatever the person's language is. */
export function englishDate(text: string | null | undefined): string {
  return fmtDate(text, englishIn(detectLocale()));
}
