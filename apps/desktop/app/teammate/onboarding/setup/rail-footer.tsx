// What there is to set up, below the list of threads: the first run, what the system should allow, and the people of the team.
import type { ReactNode } from 'react';
import { useStore } from '../../../core/store.ts';
import type { SlotProps } from '../../thread/extensions/extension.ts';
import { RailInvite } from '../invites/views/rail-invite.tsx';
import { remembered } from '../layer/remembered.ts';
import { FinishSetup } from './finish-setup.tsx';
import { PermissionsRail } from './permissions-rail.tsx';

export function OnboardRailFooter({ env }: SlotProps): ReactNode {
  const { t } = env;
  const memory = useStore(remembered);
  const hasAsked = Boolean(memory?.allowAnswered || memory?.placesChosen || memory?.finished);
  return (
    <>
      <FinishSetup env={env} />
      <PermissionsRail t={t} ready={hasAsked} />
      <RailInvite env={env} />
    </>
  );
}
