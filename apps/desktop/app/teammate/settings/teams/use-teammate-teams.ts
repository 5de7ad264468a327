// Keeps the person's teams, and the people of the one that is shown, for as long as the teammate's screen stands.
import { useMemo } from 'react';
import type { TeammateModel } from '../../model/use-teammate.ts';
import type { TeamsState } from './teams-state.ts';

const NOBODY: ReadonlySet<string> = new Set();
const notHere = () => Promise.reject(new Error('[tm-teams] not available'));

export function useTeammateTeams(_tm: TeammateModel): TeamsState {
  return useMemo(
    () => ({
      teams: [],
      current: null,
      fresh: NOBODY,
      rings: NOBODY,
      account: null,
      offline: false,
      reload: async () => {},
      setRole: notHere,
      makeOwner: notHere,
    }),
    [],
  );
}
