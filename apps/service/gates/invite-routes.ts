// Invitations into workspaces that were sent by email. Whoever has the link may read what it is about.
import type { InviteContext } from '#shared/service/gates.ts';
import { addressOf } from '../accounts/people.ts';
import { type Call, everybody, type Routes, signedIn, type World } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import { keptOut } from './join-routes.ts';
import { REMOVED, wasRemoved } from './removed-people.ts';
import { admit, doorsOf, isBlocked, type MailedInvite } from './workspace-doors.ts';

export function inviteRoutes({ workspaces, people }: World): Routes {
  /** For an invitation that is still good. */
  function withInvite(call: Call, answer: (workspace: Workspace, invite: MailedInvite) => unknown): unknown {
    // Goes through the workspaces until one has the token, and that invitation's status settles
    // the answer. Only a pending one reaches the callback, so reading and accepting share the same
    // refusals: 410 for one that was accepted or taken back, 404 when no workspace has the token.
    for (const workspace of workspaces) {
      const invite = doorsOf(workspace).invites.find(({ token }) => token === call.param('token'));
      if (invite?.status === 'pending') return answer(workspace, invite);
      if (invite?.status === 'accepted')
        return refusal(410, 'This invitation has been accepted already. The workspace is among yours.');
      if (invite) return refusal(410, 'This invitation was taken back. Ask whoever sent it for a new one.');
    }
    return refusal(404, 'We don’t know this invitation. Ask whoever sent it for a new one.');
  }

  return {
    'GET /invites/:token': everybody((call) =>
      withInvite(call, ({ id, slug, name, roles }, { role, email }): InviteContext => {
        // Without an owner among the known people, invitedBy stays undefined.
        const owner = people.all.find((person) => roles[person.id] === 'OWNER');
        return { workspace: { id, slug, name }, role, email, invitedBy: owner?.displayName };
      }),
    ),
    'POST /invites/:token/accept': signedIn((call) => {
      // Stands before the lookup, so a guest gets 403 even with an unknown token.
      if (call.person.isGuest) return refusal(403, 'Make an account first, then accept.');
      return withInvite(call, (workspace, invite) => {
        // Both addresses count: a block on the account's own or on the invited one is enough to
        // keep the person out.
        if ([call.person.email, invite.email].some((email) => isBlocked(workspace, email))) return keptOut();
        // They may have kept one that was sent to another address while they belonged there.
        if (wasRemoved(workspace, call.person) && invite.email !== addressOf(call.person))
          return refusal(403, REMOVED);
        // Nothing is awaited between the check for pending and this line, so two requests with the
        // same token can't both get through.
        invite.status = 'accepted';
        admit(workspace, call.person, invite.role);
        return { success: true };
      });
    }),
  };
}
