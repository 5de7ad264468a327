// What the service does with invitations into a team.
import { teammateAsker } from '#shared/teammate/ask-service.ts';
import type {
  InviteRule,
  MadeTeamInvite,
  NewInvite,
  OpenTeamInvite,
  RedeemedInvite,
} from '#shared/teammate/records/invites.ts';
import { apiCall } from '../../../core/service/api-client.ts';

/** Fails as the service refuses. */
export type InviteApi = (method: string, path: string, body?: unknown) => Promise<unknown>;

/**
 * `inviteCalls` builds on this for making invitations. The tests put their own `InviteApi` beneath
 * it or replace single methods.
 */
export interface InvitesApi {
  /** The code stands in the link alone. */
  create(
    teamId: string,
    kind: NewInvite['kind'],
    email?: string,
    locale?: string,
    via?: string,
  ): Promise<MadeTeamInvite>;
  list(teamId: string): Promise<OpenTeamInvite[]>;
  /** Null where the service has no rule. */
  listWithRule(teamId: string): Promise<{ invites: OpenTeamInvite[]; rule: InviteRule | null }>;
  revoke(inviteId: string): Promise<void>;
  redeem(code: string): Promise<RedeemedInvite>;
}

export function invitesApi(api: InviteApi = apiCall): InvitesApi {
  const ask = teammateAsker(api);
  const listWithRule: InvitesApi['listWithRule'] = async (workspaceId) => {
    const { invites = [], rule } = await ask('GET /teammate/invites', {}, { query: { workspaceId } });
    // A rule without a numeric `linkUses` counts as none. { linkUses: 10 } passes as it is, while
    // a missing or empty rule becomes null, and `ruleLine` then has just the invitation's
    // `maxUses` to go by.
    return { invites, rule: typeof rule?.linkUses === 'number' ? rule : null };
  };
  return {
    async create(workspaceId, kind, email, locale, via) {
      // An empty string spreads to nothing, so its field stays out of the body. `makeLink` hands
      // on '' for the email.
      const body = {
        workspaceId,
        kind,
        ...(email && { email }),
        ...(locale && { locale }),
        ...(via && { via }),
      };
      // Takes `code` out here because `make` in invite-calls.ts spreads what is left into the
      // invitation it returns.
      const { code: _, ...made } = await ask('POST /teammate/invites', {}, { body });
      return made;
    },
    list: async (teamId) => (await listWithRule(teamId)).invites,
    listWithRule,
    async revoke(invite) {
      await ask('POST /teammate/invites/:invite/revoke', { invite }, { body: {} });
    },
    redeem: (code) => ask('POST /teammate/invites/redeem', {}, { body: { code } }),
  };
}
