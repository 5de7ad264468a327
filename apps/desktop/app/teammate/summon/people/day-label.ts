import { toBcp47 } from '../../../core/words/locales.ts';
import type { Translate } from '../../../core/words/translate.ts';

/** What a day is called at the head of a list. Whatever lies ahead is today. */
export function dayLabel(ms: number, locale: string, t: Translate, now = Date.now()): string {
  const days = Math.round((midnight(now) - midnight(ms)) / (24 * 3600_000));
  if (days <= 0) return t('teammate.thread.today');
  if (days === 1) return t('teammate.thread.yesterday');
  const date = new Date(ms);
  const isThisYear = date.getFullYear() === new Date(now).getFullYear();
  try {
    return date.toLocaleDateString(
      toBcp47(locale),
      days < 7
        ? { weekday: 'long' }
        : { month: 'long', day: 'numeric', ...(!isThisYear && { year: 'numeric' }) },
    );
  } catch {
    return date.toISOString().slice(0, 10);
  }
}

/** The person's own. */
export function midnight(ms: number): number {
  return new Date(ms).setHours(0, 0, 0, 0);
}
