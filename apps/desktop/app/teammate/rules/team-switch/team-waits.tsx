// Under a grant that was just made: it waits for its team, which lets nothing go without asking yet.
import { type ReactNode, useState } from 'react';
import { createLogger } from '../../../core/log/logger.ts';
import { useAction } from '../../../core/service/use-action.ts';
import { useStore } from '../../../core/store.ts';
import type { Translate } from '../../../core/words/translate.ts';
import { codeOf } from '../client/refusals.ts';
import { teamSwitchStore } from './team-switch-store.ts';

/**
 * Shows a waiting note while the store says that the given team's switch is off, with a button for
 * whoever can change it. A press runs the store's allow through useAction, and success sets a
 * local flag that swaps the note for a confirmation.
 */
const log = createLogger('teammate');

export function TeamWaits({ t, teamId }: { t: Translate; teamId: string }): ReactNode {
  const { teams, allow } = useStore(teamSwitchStore);
  const [isOn, setOn] = useState(false);
  // A team that isn't in the store, or whose switch is undefined, counts as not known to be off:
  // no note appears unless the action is running.
  const found = teams.find(({ id }) => id === teamId);
  const team = found?.name || t('teammate.remember.yourTeam');
  const turnOn = useAction(
    'team-sending',
    async () => {
      try {
        // The assertion holds because the button that starts this is drawn only when allow is
        // there.
        await allow!(teamId);
      } catch (error) {
        log.warn('[grant] team sending not turned on', { code: codeOf(error) || Object(error).name });
        // Thrown on so that the action learns of the failure; setOn is not reached.
        throw error;
      }
      setOn(true);
      log.info('[grant] team sending turned on', { from: 'made-line' });
    },
    () => t('teammate.remember.error'),
  );
  if (isOn) {
    return (
      <p className="ru-note" role="status">
        {t('teammate.remember.teamNowOn', { team })}
      </p>
    );
  }
  if (found?.autoSendAllowed !== false && !turnOn.isBusy) return null;
  return (
    <div className="ru-note" data-waits="">
      <span>{t('teammate.remember.teamWaits', { team })}</span>
      {allow && found?.canChange && (
        <button type="button" className="ru-link" disabled={turnOn.isBusy} onClick={() => void turnOn.run()}>
          {t('teammate.remember.teamTurnOn', { team })}
        </button>
      )}
      {turnOn.failure && <p role="status">{turnOn.failure}</p>}
    </div>
  );
}
