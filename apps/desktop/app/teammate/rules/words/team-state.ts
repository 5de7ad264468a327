// Whether a team lets files go without asking at all. Until it does, every rule that sends to it waits.
import type { FolderRule } from '#shared/teammate/records/folder-rule.ts';
import { grantedTeams } from '#shared/teammate/rules/rule-tests.ts';
import type { SwitchedTeam } from '../../summon/folders/sharing/team-switch.ts';

export type TeamAutoState =
  | { kind: 'unknown' | 'no-team' | 'on' }
  | { kind: 'off'; teamId: string; teamName: string; canChange: boolean };

/** Of the current team, or of all where there is none. */
export function teamAutoState(entries: readonly SwitchedTeam[], currentId: string | null): TeamAutoState {
  if (entries.length === 0) return { kind: 'unknown' };
  const teams = entries.filter(({ personal }) => !personal);
  if (teams.length === 0) return { kind: 'no-team' };
  const current = teams.find(({ id }) => id === currentId);
  const looked = current ? [current] : teams;
  if (looked.some(({ autoSendAllowed }) => autoSendAllowed === undefined)) return { kind: 'unknown' };
  const off = looked.find(({ autoSendAllowed }) => autoSendAllowed === false);
  return off ? { kind: 'off', teamId: off.id, teamName: off.name, canChange: off.canChange } : { kind: 'on' };
}

/** How many folders send without asking, and the first team whose switch keeps one from it. */
export function autoFolders(
  folders: readonly FolderRule[],
  entries: readonly SwitchedTeam[],
  teamId?: string,
): { sending: number; waiting: TeamAutoState | null } {
  const stateOf = (id: string): TeamAutoState => {
    const team = entries.find((entry) => entry.id === id && !entry.personal);
    return team ? teamAutoState([team], id) : { kind: 'unknown' };
  };
  const states = folders.map((folder) =>
    grantedTeams(folder)
      .filter((id) => teamId === undefined || id === teamId)
      .map(stateOf),
  );
  return {
    sending: states.filter((teams) => teams.some(({ kind }) => kind === 'on' || kind === 'unknown')).length,
    waiting: states.flat().find(({ kind }) => kind === 'off') ?? null,
  };
}
