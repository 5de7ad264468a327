// When something goes that was put off: "tomorrow at 9:00".
import type { Translate } from '../../../core/words/translate.ts';

export function laterWhen(at: number, t: Translate, now = Date.now()): string {
  const date = new Date(at);
  const time = (locale: string) => date.toLocaleTimeString(locale, { hour: 'numeric', minute: '2-digit' });
  const day = (locale: string) => date.toLocaleDateString(locale, { weekday: 'short' });
  const days = Math.round((midnightOf(at) - midnightOf(now)) / 86_400_000);
  if (days === 0) return t('teammate.later.when.today', { time });
  if (days === 1) return t('teammate.later.when.tomorrow', { time });
  return t('teammate.later.when.day', { day, time });
}

/** The person's own midnight: not all days have the same length. */
function midnightOf(at: number): number {
  return new Date(at).setHours(0, 0, 0, 0);
}
