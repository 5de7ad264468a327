// How long ago an invitation was sent: in minutes, hours or days.
import { wholeAge } from '../../core/words/dates.ts';
import { toBcp47 } from '../../core/words/locales.ts';
import type { Translate } from '../../core/words/translate.ts';

/** Nothing, for a moment that can't be read. */
export function formatRelativeTime(moment: string | undefined, t: Translate, locale: string): string {
  const { n, unit } = wholeAge(moment ?? '');
  if (Number.isNaN(n)) return '';
  if (n === 0) return t('notifications.justNow');
  try {
    return new Intl.RelativeTimeFormat(toBcp47(locale), { numeric: 'auto' }).format(-n, unit);
  } catch {
    return `${n}${unit[0]} ago`;
  }
}
