// Says that the person has asked as much as they can for now, and when they can go on.
import { Clock } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button } from '../../core/kit/controls/button.tsx';
import { toBcp47 } from '../../core/words/locales.ts';
import { useTranslation } from '../../core/words/provider.tsx';

export interface ResetWhen {
  day: 'today' | 'tomorrow';
  time: string;
}

export function LimitNotice({ resetsAt }: { resetsAt?: string }): ReactNode {
  const { t } = useTranslation();
  // Worked out anew for whichever locale is asked for. A missing or unreadable time gives null,
  // and the notice then falls back to the general wording for tomorrow.
  const resetIn = (locale: string) => (resetsAt ? resetWhen(resetsAt, new Date(), locale) : null);
  // Just the day is used from this call, and that doesn't depend on the locale, so any would do.
  const reset = resetIn('en');
  const when = reset
    ? t(reset.day === 'today' ? 'chat.limit.atToday' : 'chat.limit.atTomorrow', {
        // Passed as a function so the clock time can be written in the locale the translation asks
        // for.
        time: (locale: string) => resetIn(locale)?.time,
      })
    : t('chat.limit.tomorrow');
  return (
    <p className="cht-limit" role="status" data-testid="chat-limit">
      <Clock size={16} aria-hidden="true" />
      {t('chat.limit.paid', { when })}
    </p>
  );
}

/** A guest goes on with an account. */
export function GuestNotice({ onNeedAccount }: { onNeedAccount(): void }): ReactNode {
  const { t } = useTranslation();
  return (
    <div className="cht-limit" role="status" data-testid="chat-guest-limit">
      {t('chat.limit.guest')}
      <Button look="outline" onClick={onNeedAccount}>
        {t('chat.limit.signUp')}
      </Button>
    </div>
  );
}

/** Null for a time that can't be read. */
export function resetWhen(resetsAt: string, now: Date, locale: string): ResetWhen | null {
  const reset = new Date(resetsAt);
  if (Number.isNaN(reset.getTime())) return null;
  // Days are compared in the computer's time zone. At 23:30, a reset at 00:15 is tomorrow though
  // it is 45 minutes away. A time already past counts as today, and whatever lies beyond today is
  // called tomorrow.
  const isToday = reset <= now || reset.toDateString() === now.toDateString();
  return { day: isToday ? 'today' : 'tomorrow', time: clockTime(reset, locale) };
}

function clockTime(time: Date, locale: string): string {
  const parts = { hour: 'numeric', minute: '2-digit' } as const;
  try {
    // A locale tag the runtime rejects makes this throw; the catch then writes the time in the
    // runtime's own locale, so the notice still appears.
    return time.toLocaleTimeString(toBcp47(locale), parts);
  } catch {
    return time.toLocaleTimeString(undefined, parts);
  }
}
