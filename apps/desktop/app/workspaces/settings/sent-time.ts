// How long ago an invitation was sent: in minutes, hours or days.
import { toBcp47 } from '../../core/words/locales.ts';
import type { Translate } from '../../core/words/translate.ts';

const MINUTE = 60_000;

/** Nothing, for a moment that can't be read. */
export function formatRelativeTime(moment: string | undefined, t: Translate, locale: string): string {
  const minutes = Math.floor((Date.now() - Date.parse(moment ?? '')) / MINUTE);
  if (Number.isNaN(minutes)) return '';
  if (minutes < 1) return t('notifications.justNow');
  if (minutes < 60) return ago(minutes, 'minute', locale);
  const hours = Math.floor(minutes / 60);
  return hours < 24 ? ago(hours, 'hour', locale) : ago(Math.floor(hours / 24), 'day', locale);
}

function ago(count: number, unit: 'minute' | 'hour' | 'day', locale: string): string {
  try {
    return new Intl.RelativeTimeFormat(toBcp47(locale), { numeric: 'auto' }).format(-count, unit);
  } catch {
    return `${count}${unit[0]} ago`;
  }
}
