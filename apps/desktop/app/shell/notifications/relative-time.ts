// How long ago something happened, in very few letters.
import { useCallback } from 'react';
import { wholeAge } from '../../core/words/dates.ts';
import { useTranslation } from '../../core/words/provider.tsx';

const KEYS = {
  minute: 'notifications.minutesShort',
  hour: 'notifications.hoursShort',
  day: 'notifications.daysShort',
} as const;

/**
 * An unreadable time gives an empty string, and an age of 0 reads as just now whatever its unit.
 * The function stays the same until the translation changes.
 */
export function useRelTime(): (time: string) => string {
  const { t } = useTranslation();
  return useCallback(
    (time) => {
      const { n, unit } = wholeAge(time);
      if (Number.isNaN(n)) return '';
      return n === 0 ? t('notifications.justNow') : t(KEYS[unit], { n });
    },
    [t],
  );
}
