// What the service does with invitations into a team.
import { apiCall } from '../../../core/service/api-client.ts';

export type InviteApi = (method: string, path: string, body?: unknown) => Promise<unknown>;

export interface RedeemedInvite {
  /** "self": the person's own; "pending": an admin has to let them in; anything else: they are in. */
  status: string;
  inviter: { userId: string; displayName: string };
  workspaceId: string;
  teamName: string;
}

export function invitesApi(api: InviteApi = apiCall) {
  return {
    redeem: (code: string) => api('POST', '/teammate/invites/redeem', { code }) as Promise<RedeemedInvite>,
  };
}
