// Takes this device from the person's. What it has learned of their choices goes with it, if they want that.
import { type ReactNode, useId, useState } from 'react';
import { errCode } from '#shared/crypto/err-code.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { createLogger } from '../../../core/log/logger.ts';
import type { Translate } from '../../../core/words/translate.ts';
import type { StepContext } from '../stack/step-context.ts';
import { SettingRow } from '../you/setting-row.tsx';
import './account.css';

export function SignOutRow({ ctx: { t, tm, host, say } }: { ctx: StepContext }): ReactNode {
  const [erases, setErases] = useState(false);
  const [isBusy, setBusy] = useState(false);
  const { keepsLearning, learnPlace } = host.caps;
  const signOut = async (): Promise<void> => {
    setBusy(true);
    try {
      await tm.actions.signOutDevice(erases ? { eraseLearned: true } : undefined);
    } catch (error) {
      log.warn('[teammate-settings] sign out failed', { code: errCode(error) });
      say(t('teammate.settings.saveFailed'));
    }
    setBusy(false);
  };
  return (
    <SettingRow
      title={t('teammateStandalone.youTabs.tab.computer')}
      sub={
        <>
          {t('teammateStandalone.you.signOutLine')}
          {keepsLearning && <EraseLearnedChoice t={t} place={learnPlace} on={erases} set={setErases} />}
        </>
      }
      control={
        <Button look="outline" busy={isBusy} testId="sign-out" onClick={signOut}>
          {t('teammateStandalone.you.signOut')}
        </Button>
      }
    />
  );
}

const log = createLogger('teammate');

export interface EraseLearnedChoiceProps {
  t: Translate;
  /** Where this device keeps it; the computer by default. */
  place?: string;
  on: boolean;
  set(on: boolean): void;
}

export function EraseLearnedChoice({ t, place = 'computer', on, set }: EraseLearnedChoiceProps): ReactNode {
  const id = useId();
  return (
    <span className="tt-account-erase">
      <input type="checkbox" id={id} checked={on} onChange={({ target }) => set(target.checked)} />
      <label htmlFor={id}>{t(eraseLearnedKey(place))}</label>
      {place === 'browser' && <span>{t('teammateStandalone.you.eraseLearnedBrowserHint')}</span>}
    </span>
  );
}

function eraseLearnedKey(place: string): string {
  if (place === 'phone') return 'teammateStandalone.you.eraseLearnedPhone';
  if (place === 'browser') return 'teammateStandalone.you.eraseLearnedBrowser';
  return 'teammateStandalone.you.eraseLearnedComputer';
}
