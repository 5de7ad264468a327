// How long ago something happened, in very few letters.
import { useCallback } from 'react';
import { useTranslation } from '../../core/words/provider.tsx';

export function useRelTime(): (time: string) => string {
  const { t } = useTranslation();
  return useCallback(
    (time) => {
      const at = new Date(time).getTime();
      if (Number.isNaN(at)) return '';
      const { key, n } = relativeTime(at, Date.now());
      return t(`notifications.${key}`, { n });
    },
    [t],
  );
}

export function relativeTime(time: number, now: number): { key: string; n: number } {
  const minutes = Math.floor((now - time) / 60_000);
  const hours = Math.floor(minutes / 60);
  if (minutes < 1) return { key: 'justNow', n: 0 };
  if (minutes < 60) return { key: 'minutesShort', n: minutes };
  return hours < 24 ? { key: 'hoursShort', n: hours } : { key: 'daysShort', n: Math.floor(hours / 24) };
}
