// Whether those who have the person's number in their contacts can find them.
import { type ReactNode, useState } from 'react';
import type { GrowSettings } from '#shared/teammate/records/invites.ts';
import { useAnswer } from '../../../core/service/use-answer.ts';
import { useStore } from '../../../core/store.ts';
import { growApi } from '../../onboarding/invites/grow-api.ts';
import type { StepContext } from '../stack/step-context.ts';
import { SwitchRow } from '../you/setting-row.tsx';
import { ownPhone } from './phone/own-phone.ts';

const calls = growApi();

export function FindableRow({ ctx: { t, say } }: { ctx: StepContext }): ReactNode {
  // A number that is linked or removed in the meantime changes what can be switched.
  const number = useStore(ownPhone, (own) => own?.phone ?? '');
  const read = useAnswer('tm-grow', `number ${number}`, calls.settings, '', { keepsLast: true });
  const [changed, setChanged] = useState<{ from: GrowSettings; now: GrowSettings } | null>(null);
  const settings = changed?.from === read.answer ? changed?.now : read.answer;
  if (!settings) return null;
  const { findable, hasNumber, numberHint } = settings;
  return (
    <SwitchRow
      title={t('teammate.w3.friends.findable')}
      sub={
        hasNumber
          ? t('teammate.w3.friends.findableSub', { hint: numberHint ?? '' })
          : t('teammate.w3.friends.findableNeedNumber')
      }
      act="findable"
      // What was wished for a number that is gone finds nobody.
      isOn={findable && hasNumber}
      disabled={!hasNumber}
      onChange={async (on) => {
        const now = await calls.setFindable(on);
        setChanged({ from: read.answer!, now });
        say(t(now.findable ? 'teammate.w3.friends.findableOnToast' : 'teammate.w3.friends.findableOffToast'));
      }}
      onFailure={() => say(t('teammate.settings.saveFailed'))}
    />
  );
}
