// Joins the team's header and its row to the list of threads.
import { type ReactNode, useEffect } from 'react';
import { isTeammateAlone } from '../../../core/address/teammate-address.ts';
import { useStore } from '../../../core/store.ts';
import { noteEnv } from '../../rules/cards/last-env.ts';
import type { SlotProps } from '../../thread/extensions/extension.ts';
import { stepContext } from '../stack/use-teammate-standalone.ts';
import { RailTeamHeader, RailTeamRow } from './rail-team.tsx';

export function RailHead({ env }: SlotProps): ReactNode {
  const ctx = useStore(stepContext);
  // In a narrow window, the settings are opened beside no thread.
  useEffect(() => noteEnv(env), [env]);
  if (!ctx?.sa.available) return null;
  const { sa, t, go } = ctx;
  return (
    <div className="tp-rail">
      <RailTeamHeader sa={sa} t={t} onOpen={() => go('teams')} />
      <RailTeamRow
        sa={sa}
        t={t}
        // Inside the whole program, people are invited below the list.
        onInvite={isTeammateAlone() ? () => go('invite') : undefined}
        onPeople={() => go('people')}
      />
    </div>
  );
}
