// What the person shares with the team that they are in, and the change of a folder's teams.
import { useMemo } from 'react';
import type { FolderRule } from '#shared/teammate/records/folder-rule.ts';
import { createLogger } from '../../../core/log/logger.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import type { TeammateModel } from '../../model/use-teammate.ts';
import { canAsk, reachable, sharedElsewhere, type TeamReach, teamReach, teamSummary } from './team-reach.ts';

export interface TeamShare {
  /** Sharing is possible here. */
  active: boolean;
  /** Null, and no name, in a space of one's own. */
  teamId: string | null;
  teamName: string;
  teams: { id: string; name: string }[];
  /** By team: how many folders it can ask. */
  counts: Readonly<Record<string, number>>;
  reach(teamId: string | null): TeamReach;
  /** The names of the folders that somebody of the team may ask. */
  namesFor(userId: string): string[];
  /** The names of the folders that reach the team. */
  teamNames: string[];
  /** The folders that only other teams can ask. */
  elsewhere: FolderRule[];
  teamNameOf(teamId: string): string;
  addToTeam(path: string, teamId: string): Promise<void>;
  /** Answers the rule as it was. */
  removeFromTeam(path: string, teamId: string): Promise<FolderRule | null>;
}

export function useTeamShare(
  { state, actions }: TeammateModel,
  { caps }: Pick<TeammateHost, 'caps'>,
): TeamShare {
  const { folders, workspaces, workspaceId } = state;
  const active = caps.shareFolders && (folders.length > 0 || caps.searchesHere);
  return useMemo(
    () => teamShare({ active, folders, workspaces, workspaceId, setAccess: actions.setAccess }),
    [active, folders, workspaces, workspaceId, actions],
  );
}

type Parts = Pick<TeammateModel['state'], 'folders' | 'workspaces' | 'workspaceId'> &
  Pick<TeammateModel['actions'], 'setAccess'> & { active: boolean };

export function teamShare({ active, folders, workspaces, workspaceId, setAccess }: Parts): TeamShare {
  const teams = workspaces.filter(({ kind }) => kind === 'STANDARD').map(({ id, name }) => ({ id, name }));
  const allIds = teams.map(({ id }) => id);
  const team = teams.find(({ id }) => id === workspaceId);
  const teamId = team?.id ?? null;
  const folderAt = (path: string) => folders.find((rule) => rule.path === path);
  const setTeams = async ({ path }: FolderRule, workspaceIds: readonly string[]): Promise<void> => {
    try {
      await setAccess(path, { kind: 'teams', workspaceIds });
    } catch (error) {
      log.warn('[share-team] update failed', { message: Object(error).message });
      throw error;
    }
  };
  return {
    active,
    teamId,
    teamName: team?.name ?? '',
    teams,
    counts: teamSummary(folders, allIds),
    reach: (id) => teamReach(folders, id),
    namesFor: (userId) => canAsk(folders, { userId, workspaceId: teamId ?? undefined }).map(({ name }) => name),
    teamNames: reachable(teamReach(folders, teamId)).map(({ folder }) => folder.name),
    elsewhere: teamId ? sharedElsewhere(folders, teamId) : [],
    teamNameOf: (id) => teams.find((one) => one.id === id)?.name ?? '',
    async addToTeam(path, id) {
      const rule = folderAt(path);
      // Without a list every team can ask already, and a list would shut the others out.
      if (rule?.workspaceIds) await setTeams(rule, [...new Set([...rule.workspaceIds, id])]);
    },
    async removeFromTeam(path, id) {
      const rule = folderAt(path);
      if (!rule) return null;
      await setTeams(
        rule,
        (rule.workspaceIds ?? allIds).filter((one) => one !== id),
      );
      return rule;
    },
  };
}

const log = createLogger('teammate');
