// Each team has a switch for sending without asking, which those who run it can change.
import { useMemo, useState } from 'react';
import { errCode } from '#shared/crypto/err-code.ts';
import type { TeammateWorkspaceView } from '#shared/teammate/records/people.ts';
import { createLogger } from '../../../../core/log/logger.ts';
import type { TeammateHost } from '../../../hosts/teammate-host.ts';
import type { TeammateModel } from '../../../model/use-teammate.ts';

export interface TeamSwitchState {
  teams: readonly SwitchedTeam[];
  currentId: string | null;
  /** Null where the host can't. */
  allow: ((teamId: string) => Promise<void>) | null;
}

export interface SwitchedTeam {
  id: string;
  name: string;
  personal: boolean;
  /** Absent while nobody knows. */
  autoSendAllowed?: boolean;
  /** The person may change the team's settings. */
  canChange: boolean;
}

export type TeamAuto =
  { kind: 'off'; teamId: string; teamName: string; canChange: boolean } | { kind: 'on' | 'unknown' };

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

export function useTeamSwitch({ state, actions }: TeammateModel, host: TeammateHost): TeamSwitchState {
  const { workspaces, workspaceId } = state;
  return useMemo(
    () => ({
      teams: workspaces.map(switchedTeam),
      currentId: workspaceId,
      allow: host.setTeamAutoSend
        ? async (teamId) => {
            await host.setTeamAutoSend!(teamId, true);
            await actions.reloadWorkspaces();
          }
        : null,
    }),
    [workspaces, workspaceId, host, actions],
  );
}

function switchedTeam({
  id,
  name,
  kind,
  autoSendAllowed,
  canChangeSettings,
}: TeammateWorkspaceView): SwitchedTeam {
  return {
    id,
    name,
    personal: kind === 'PERSONAL',
    ...(autoSendAllowed !== undefined && { autoSendAllowed }),
    canChange: canChangeSettings === true,
  };
}

/** How the switch of a team stands. */
export function teamAutoOf({ teams }: Pick<TeamSwitchState, 'teams'>, teamId: string | null): TeamAuto {
  const team = teams.find(({ id }) => id === teamId);
  if (team?.autoSendAllowed === undefined) return { kind: 'unknown' };
  if (team.autoSendAllowed) return { kind: 'on' };
  return { kind: 'off', teamId: team.id, teamName: team.name, canChange: team.canChange };
}

/** `where` tells the log from which place it was done. */
export function useAllowTeam({ allow }: Pick<TeamSwitchState, 'allow'>, where: string): AllowTeam {
  const [state, setState] = useState({ busy: false, failed: false, allowed: null as string | null });
  return {
    ...state,
    can: allow !== null,
    async turnOn(teamId, teamName) {
      if (!allow || state.busy) return false;
      setState({ busy: true, failed: false, allowed: null });
      const about = { where, team: teamId.slice(0, 8) };
      try {
        await allow(teamId);
        log.debug('[ruleux] team auto-send allowed', about);
        setState({ busy: false, failed: false, allowed: teamName });
        return true;
      } catch (error) {
        log.error('[ruleux] team auto-send not allowed', { ...about, name: errCode(error) });
        setState({ busy: false, failed: true, allowed: null });
        return false;
      }
    },
  };
}
