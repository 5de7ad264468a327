// Teammates whose device has a new key. Nothing is sealed for it before the person has compared its code.
import { ShieldAlert } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button } from '../../../core/kit/controls/button.tsx';
import { useTranslation } from '../../../core/words/provider.tsx';
import { Note } from '../../thread/notices/note.tsx';
import { SafetyCode } from '../../thread/people/safety-code.tsx';
import type { ThreadEnv } from '../../thread/thread-env.ts';

export interface KeyWarningsProps extends Pick<ThreadEnv, 'tm' | 'say'> {
  /** Only this person's. */
  of?: string;
}

/**
 * Draws one note for each device, not for each person: somebody with two changed devices gets two,
 * each with its own code and button. Without warnings the list is empty and nothing is drawn.
 */
export function KeyWarnings({ tm, say, of }: KeyWarningsProps): ReactNode {
  const { t } = useTranslation();
  const { keyWarnings, people } = tm.state;
  const shown = of ? keyWarnings.filter(({ userId }) => userId === of) : keyWarnings;
  return shown.map(({ userId, deviceId, currentCode }) => {
    // The person may be missing from `people`; the title then falls back to a general word for
    // somebody.
    const person = people.find((one) => one.userId === userId);
    // Hands over the very code that the note shows, together with its device. A warning without a
    // code has neither code nor button, so there is nothing to confirm.
    const trust = (): void => {
      tm.actions.trustKey(deviceId, currentCode).catch(() => say(t('teammate.settings.saveFailed')));
    };
    return (
      <Note
        key={deviceId}
        testId="teammate-key-warning"
        icon={<ShieldAlert size={18} />}
        isWarning
        title={t('teammate.keys.changedTitle', { name: person?.displayName ?? t('teammate.settings.someone') })}
        ways={currentCode && <Button onClick={trust}>{t('teammate.keys.trust')}</Button>}
      >
        <p>{t('teammate.keys.compare')}</p>
        {currentCode && <SafetyCode code={currentCode} />}
      </Note>
    );
  });
}
