// Above the field in which the person asks: what they let go without asking waits for their team.
import type { ReactNode } from 'react';
import type { Translate } from '../../../core/words/translate.ts';
import type { TeamAutoState } from '../words/team-state.ts';

export interface ComposerAutoWaitProps {
  st: TeamAutoState;
  t: Translate;
  /** Opens the sharing sheet, where the team's switch is. */
  onOpenSharing?: () => void;
}

export function ComposerAutoWait({ st, t, onOpenSharing }: ComposerAutoWaitProps): ReactNode {
  if (st.kind !== 'off') return null;
  const key = st.canChange ? 'teammate.thread.lock.autoOff' : 'teammate.thread.lock.autoOffAsk';
  return (
    <p className="ru-composer-wait" data-testid="auto-waits">
      {t(key, { team: st.teamName })}{' '}
      {st.canChange && onOpenSharing && (
        <button type="button" className="ru-link" onClick={onOpenSharing}>
          {t('teammateStandalone.you.inSharing')} ›
        </button>
      )}
    </p>
  );
}
