// Makes invitations, and notes on this device where each has gone.
import type {
  InviteRule,
  MadeTeamInvite,
  NewInvite,
  OpenTeamInvite,
} from '#shared/teammate/records/invites.ts';
import { createStore } from '../../../core/store.ts';
import {
  addressOf,
  invitesElsewhere,
  notedInvites,
  pruneAddresses,
  rememberAddress,
  rememberLink,
} from './invite-book.ts';
import { type InvitesApi, invitesApi } from './invites-api.ts';

export interface MadeInvite extends Omit<MadeTeamInvite, 'workspaceId' | 'maxUses'> {
  teamId: string;
  /** Null where the service doesn't say. */
  maxUses: number | null;
}

/** Where a team's invitations are listed and stopped. */
export interface TeamRoutes {
  invites(teamId: string): Promise<readonly OpenTeamInvite[]>;
  stopInvite(teamId: string, inviteId: string): Promise<void>;
}

export interface InviteCalls {
  makeLink(teamId: string, locale?: string, via?: string): Promise<MadeInvite>;
  emailInvite(teamId: string, email: string, locale?: string): Promise<MadeInvite>;
  rule(teamId: string): Promise<InviteRule | null>;
  /** What this device knows of those that have ended there is forgotten. */
  listInvites(teamId: string): Promise<readonly OpenTeamInvite[]>;
  stopInvite(teamId: string, inviteId: string): Promise<void>;
  /** A new link in place of an invitation, for whom that was. Nothing is mailed. */
  resend(teamId: string, inviteId: string): Promise<MadeInvite>;
}

/** The invitation that was made or stopped last in this page: whoever lists them reads anew. */
export const changedInvite = createStore<{ teamId: string; inviteId: string; isStopped?: true } | null>(null);

export function inviteCalls(routes: TeamRoutes | null = null, api: InvitesApi = invitesApi()): InviteCalls {
  async function make(teamId: string, ...how: [kind: NewInvite['kind'], ...string[]]): Promise<MadeInvite> {
    const { workspaceId, maxUses, teamCreated, ...made } = await api.create(teamId, ...how);
    const invite: MadeInvite = {
      ...made,
      teamId: workspaceId ?? teamId,
      maxUses: typeof maxUses === 'number' ? maxUses : null,
      teamCreated: teamCreated === true,
    };
    rememberLink(invite.id, invite.url, invite.teamId);
    changedInvite.set({ teamId: invite.teamId, inviteId: invite.id });
    return invite;
  }

  return {
    makeLink: (teamId, locale = '', via = '') => make(teamId, 'link', '', locale, via),
    async emailInvite(teamId, email, locale = '') {
      const invite = await make(teamId, 'email', email, locale);
      rememberAddress(invite.id, email);
      return invite;
    },
    rule: async (teamId) => (await api.listWithRule(teamId)).rule,
    async listInvites(teamId) {
      if (!routes) return [];
      const known = new Set(notedInvites());
      const invites = await routes.invites(teamId);
      // The list may be older than an invitation that was made meanwhile.
      const newer = notedInvites().filter((id) => !known.has(id));
      pruneAddresses([...invites.map(({ id }) => id), ...newer, ...invitesElsewhere(teamId)]);
      return invites;
    },
    async stopInvite(teamId, inviteId) {
      if (!routes) throw new Error('no team routes');
      await routes.stopInvite(teamId, inviteId);
    },
    async resend(teamId, inviteId) {
      const who = addressOf(inviteId);
      await routes?.stopInvite(teamId, inviteId);
      const invite = await make(teamId, 'link');
      if (who) rememberAddress(invite.id, who);
      return invite;
    },
  };
}
