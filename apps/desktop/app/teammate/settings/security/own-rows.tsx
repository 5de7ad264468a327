// What guards the person's files between their own devices.
import type { ReactNode } from 'react';
import { SafetyCode } from '../../thread/people/safety-code.tsx';
import type { StepContext } from '../stack/step-context.ts';
import { SettingRow, SwitchRow } from '../you/setting-row.tsx';

interface RowGiven {
  ctx: StepContext;
}

/** Whether their other devices may ask this computer. */
export function OwnReachRow({ ctx: { t, tm, say } }: RowGiven): ReactNode {
  const { ownReach } = tm.state.settings;
  if (ownReach === undefined) return null;
  return (
    <SwitchRow
      title={t('teammate.settings.ownReach')}
      sub={t('teammate.settings.ownReachSub')}
      act="own-reach"
      isOn={ownReach !== 'off'}
      onChange={(on) => tm.actions.setSettings({ ownReach: on ? 'home' : 'off' })}
      onFailure={() => say(t('teammate.settings.saveFailed'))}
    />
  );
}

/** Whether they may also get what has to be unlocked first. */
export function OwnUnlockRow({ ctx: { t, tm, say } }: RowGiven): ReactNode {
  const { ownUnlock } = tm.state.settings;
  if (ownUnlock === undefined) return null;
  return (
    <SwitchRow
      title={t('teammate.settings.ownUnlock')}
      sub={t('teammate.settings.ownUnlockSub')}
      act="own-unlock"
      isOn={ownUnlock === true}
      onChange={(on) => tm.actions.setSettings({ ownUnlock: on })}
      onFailure={() => say(t('teammate.settings.saveFailed'))}
    />
  );
}

/** What others compare with theirs. */
export function SafetyCodeRow({ ctx: { t, tm } }: RowGiven): ReactNode {
  return (
    <SettingRow
      stack
      title={t('teammate.settings.code')}
      sub={t('teammate.settings.codeHelp')}
      control={<SafetyCode code={tm.state.device?.safetyCode ?? ''} testId="own-safety-code" />}
    />
  );
}
