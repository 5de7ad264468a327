// Each team has a switch for sending without asking, which those who run it can change.
import { useMemo } from 'react';
import type { TeammateWorkspaceView } from '#shared/teammate/records/people.ts';
import type { TeammateHost } from '../../../hosts/teammate-host.ts';
import type { TeammateModel } from '../../../model/use-teammate.ts';
import { noteTeamAllowed } from '../../../rules/team-switch/team-switch-store.ts';

/**
 * Brings the workspaces into the shape that the sharing screens need for the switch, and tells how
 * it stands for one team. The hook maps the model's workspaces and adds `allow`, which only ever
 * turns the switch on; `teamAutoOf` then reads the mapped teams.
 */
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

/**
 * Only "off" carries the team and `canChange`, since there is something to lift only there.
 * "unknown" is kept apart, so that a missing answer isn't taken for a no.
 */
export type TeamAuto =
  { kind: 'off'; teamId: string; teamName: string; canChange: boolean } | { kind: 'on' | 'unknown' };

export function useTeamSwitch({ state, actions }: TeammateModel, host: TeammateHost): TeamSwitchState {
  const { workspaces, workspaceId } = state;
  return useMemo(
    () => ({
      teams: workspaces.map(switchedTeam),
      currentId: workspaceId,
      allow: host.setTeamAutoSend
        ? async (teamId) => {
            // The host comes first: if it refuses, nothing is noted or reloaded, and the error
            // reaches the caller.
            await host.setTeamAutoSend!(teamId, true);
            noteTeamAllowed(teamId);
            await actions.reloadWorkspaces();
          }
        : null,
    }),
    [workspaces, workspaceId, host, actions],
  );
}

export function switchedTeam({
  id,
  name,
  kind,
  autoSendAllowed,
  canChangeSettings,
}: TeammateWorkspaceView): SwitchedTeam {
  // An unknown `autoSendAllowed` is left out altogether, while a missing `canChangeSettings`
  // counts as no.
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
  // Covers a null id, a team that isn't in the list and one without an answer. The test is for
  // undefined, so a plain false goes on to "off".
  if (team?.autoSendAllowed === undefined) return { kind: 'unknown' };
  if (team.autoSendAllowed) return { kind: 'on' };
  return { kind: 'off', teamId: team.id, teamName: team.name, canChange: team.canChange };
}
