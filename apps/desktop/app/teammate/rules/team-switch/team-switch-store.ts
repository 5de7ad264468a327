// The switches of the person's teams for sending without asking, for what stands outside of the screens that know the model. The
// rules layer keeps them current.
import { createStore } from '../../../core/store.ts';
import type { TeamSwitchState } from '../../summon/folders/sharing/team-switch.ts';

export const teamSwitchStore = createStore<TeamSwitchState>({ teams: [], currentId: null, allow: null });

/** Shown at once, before the service is asked for the teams anew. */
export function noteTeamAllowed(teamId: string): void {
  teamSwitchStore.update((state) => ({
    ...state,
    teams: state.teams.map((team) => (team.id === teamId ? { ...team, autoSendAllowed: true } : team)),
  }));
}
