// The day of a file, as short as it can be said.
import { editedAgo } from '../../../core/words/dates.ts';
import { toBcp47 } from '../../../core/words/locales.ts';

const RECENT_MS = 7 * 86_400_000;

/** "2 hours ago", "yesterday", "3 Feb", "3 Feb 2024"; empty for a time that can't be read. */
export function dateLabel(iso: string | undefined, locale: string, now = Date.now()): string {
  const at = Date.parse(iso ?? '');
  const isRecent = at <= now && now - at < RECENT_MS;
  return isRecent ? editedAgo(at, locale, 'long', now) : sentDay(iso, locale, now);
}

/** "3 Feb"; with its year, where that isn't this one. */
export function sentDay(iso: string | undefined, locale: string, now = Date.now()): string {
  const at = new Date(iso ?? '');
  if (Number.isNaN(at.getTime())) return '';
  const isThisYear = at.getFullYear() === new Date(now).getFullYear();
  try {
    return new Intl.DateTimeFormat(toBcp47(locale), {
      month: 'short',
      day: 'numeric',
      ...(!isThisYear && { year: 'numeric' }),
    }).format(at);
  } catch {
    return at.toISOString().slice(0, 10);
  }
}
