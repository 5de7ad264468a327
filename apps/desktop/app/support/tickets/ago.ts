// How long ago something was, in whole minutes, hours or days.
import type { Translate } from '../../core/words/translate.ts';

const MINUTE_MS = 60_000;

export function ago(time: string | number, t: Translate): string {
  const minutes = Math.floor((Date.now() - new Date(time).getTime()) / MINUTE_MS);
  const hours = Math.floor(minutes / 60);
  if (!(minutes >= 1)) return t('support.justNow');
  if (hours < 1) return t('support.minutesAgo', { n: minutes });
  if (hours < 24) return t('support.hoursAgo', { n: hours });
  return t('support.daysAgo', { n: Math.floor(hours / 24) });
}
