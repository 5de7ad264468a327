// Tells people's windows what has happened to their teams. People come, go and get other roles at many doors of the service, so
// after each call the teams are compared with what they were.
import type { TeamChanged } from '#shared/service/sync-events.ts';
import { wasRemoved } from '../gates/removed-people.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import type { TeammateWorld } from './teammate-area.ts';
import { openInvites } from './teams.ts';

interface TeamFacts {
  name: string;
  roles: Workspace['roles'];
  invites: number;
}

/** To be called after whatever may have changed a team. */
export function teamNews({ workspaces, store, tellTeam }: TeammateWorld): () => void {
  let before = factsNow();

  function factsNow(): Map<string, TeamFacts> {
    const teams = workspaces.filter(({ kind }) => kind === 'STANDARD');
    return new Map(
      teams.map((team) => {
        const { id, name, roles } = team;
        return [id, { name, roles: { ...roles }, invites: openInvites(store, team) }];
      }),
    );
  }

  function tell(teamId: string, was: TeamFacts, now: TeamFacts): void {
    const team = workspaces.find(({ id }) => id === teamId)!;
    const stayed = Object.keys(now.roles).filter((id) => was.roles[id]);
    const toAll = (reason: TeamChanged['reason'], userId: string | null): void => {
      for (const id of stayed) tellTeam(id, { teamId, reason, userId });
    };
    for (const userId of Object.keys(now.roles)) {
      if (!was.roles[userId]) {
        tellTeam(userId, { teamId, reason: 'joined', userId });
        for (const id of stayed) tellTeam(id, { teamId });
      } else if (was.roles[userId] !== now.roles[userId]) toAll('role', userId);
    }
    for (const userId of Object.keys(was.roles)) {
      if (now.roles[userId]) continue;
      const reason = wasRemoved(team, { id: userId }) ? 'removed' : 'left';
      tellTeam(userId, { teamId, reason, userId });
      toAll(reason, userId);
    }
    if (was.name !== now.name) toAll('renamed', null);
    if (was.invites !== now.invites) toAll('invites', null);
  }

  return () => {
    const now = factsNow();
    for (const [teamId, was] of before) {
      const is = now.get(teamId);
      if (is) tell(teamId, was, is);
      else {
        for (const id of Object.keys(was.roles)) tellTeam(id, { teamId, reason: 'deleted', userId: null });
      }
    }
    before = now;
  };
}
