// Lets a team's files go without asking, for those who run it.
import { useState } from 'react';
import { createLogger } from '../../../core/log/logger.ts';
import { useStore } from '../../../core/store.ts';
import type { TeamSwitchState } from '../../summon/folders/sharing/team-switch.ts';
import { teamSwitchStore } from './team-switch-store.ts';

export interface AllowTeam {
  /** True when it is done. */
  turnOn(teamId: string, teamName: string): Promise<boolean>;
  busy: boolean;
  failed: boolean;
  /** The name of the team that was just turned on. */
  allowed: string | null;
  can: boolean;
}

const log = createLogger('teammate');

/** `where` tells the log from which place it was done. */
export function useAllowTeam(where: string, given?: Pick<TeamSwitchState, 'allow'>): AllowTeam {
  const known = useStore(teamSwitchStore);
  const { allow } = given ?? known;
  const [state, setState] = useState({ busy: false, failed: false, allowed: null as string | null });
  return {
    ...state,
    can: allow !== null,
    async turnOn(teamId, teamName) {
      if (!allow || state.busy) return false;
      setState((before) => ({ ...before, busy: true, failed: false }));
      const about = { where, team: teamId.slice(0, 8) };
      try {
        await allow(teamId);
        log.debug('[ruleux] team auto-send allowed', about);
        setState({ busy: false, failed: false, allowed: teamName });
        return true;
      } catch (error) {
        log.error('[ruleux] team auto-send not allowed', { ...about, name: Object(error).name });
        setState((before) => ({ ...before, busy: false, failed: true }));
        return false;
      }
    },
  };
}
