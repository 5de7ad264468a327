// How long ago something was, in few letters.
import { wholeAge } from '../../core/words/dates.ts';
import type { Translate } from '../../core/words/translate.ts';

const KEYS = { minute: 'support.minutesAgo', hour: 'support.hoursAgo', day: 'support.daysAgo' } as const;

export function ago(time: string | number, t: Translate): string {
  const { n, unit } = wholeAge(time);
  return n > 0 ? t(KEYS[unit], { n }) : t('support.justNow');
}
