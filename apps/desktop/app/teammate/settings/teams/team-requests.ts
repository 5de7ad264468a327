// What the service is asked for the person's teams.
import type { OpenTeamInvite } from '#shared/teammate/records/invites.ts';
import type { Team, TeamPerson } from '#shared/teammate/records/teams.ts';
import { ask } from '../../../core/service/ask.ts';

/** Fails with the service's error. */
export interface TeamApi {
  teams(): Promise<Team[]>;
  people(teamId: string): Promise<TeamPerson[]>;
  /** Those that somebody can still follow. */
  invites(teamId: string): Promise<OpenTeamInvite[]>;
  stopInvite(teamId: string, inviteId: string): Promise<void>;
  setRole(teamId: string, userId: string, role: 'ADMIN' | 'MEMBER'): Promise<void>;
  makeOwner(teamId: string, userId: string): Promise<void>;
}

/**
 * Each method hands one route to ask and catches nothing, so a failed request reaches the caller
 * as a rejected promise.
 */
export const teamApi: TeamApi = {
  teams: () => ask('GET /teammate/teams', {}),
  people: (workspace) => ask('GET /teammate/teams/:workspace/people', { workspace }),
  // An answer without invites becomes an empty list, so callers can count on an array.
  invites: async (workspaceId) =>
    (await ask('GET /teammate/invites', {}, { query: { workspaceId } })).invites ?? [],
  // The team's id is taken to fit the interface but isn't sent; the route names the invite alone.
  async stopInvite(_, invite) {
    await ask('POST /teammate/invites/:invite/revoke', { invite }, { body: {} });
  },
  // Awaiting without returning drops the service's answer and keeps the promise void, as in the
  // other two that change something.
  async setRole(workspace, user, role) {
    await ask('PATCH /teammate/teams/:workspace/people/:user', { workspace, user }, { body: { role } });
  },
  async makeOwner(workspace, userId) {
    await ask('POST /teammate/teams/:workspace/owner', { workspace }, { body: { userId } });
  },
};
