// Who belongs to a workspace, who is invited by email, and who waits to be let in.
import {
  type Done,
  type MemberRoutes,
  rolesToGive,
  type WorkspaceInvite,
  type WorkspaceJoinRequest,
  type WorkspaceMember,
} from '#shared/service/workspace-admin.ts';
import { isAddress, mailRefusal } from '../accounts/addresses.ts';
import { accountOf, addressOf, type Person } from '../accounts/people.ts';
import {
  addInvite,
  decideRequest,
  doorsOf,
  isBlocked,
  type JoinRequest,
  type MailedInvite,
} from '../gates/workspace-doors.ts';
import { type MembersCall, members, type Route, type RoutesFor, type World } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import { endMembership } from '../sharing/leaving-people.ts';
import type { Role, Workspace } from '../workspaces/sample-workspaces.ts';
import { amongOthers, givenRole, giveRole, NOT_YOURS_TO_GIVE, running } from './running.ts';

const BLOCKED = 'This address is blocked. Unblock it first.';

export function memberRoutes(world: World): RoutesFor<MemberRoutes> {
  const { people, outbox } = world;

  /** For an invitation that waits, and whose role the one who asks may give. */
  const withInvite = (
    answer: (invite: MailedInvite, call: MembersCall) => Done | Response,
  ): Route<Done | Response> =>
    running('ADMIN', (call) => {
      const invite = doorsOf(call.workspace).invites.find(({ id }) => id === call.param('invite'));
      // Covers an unknown id as well, because `invite?.status` is then undefined. Accepted or
      // revoked invitations are treated like missing ones.
      if (invite?.status !== 'pending') return refusal(404, 'This invitation doesn’t wait any more.');
      // Measured by the role inside the invitation. Whoever may not give that role can neither
      // resend nor revoke it.
      return givenRole(call, invite.role) ? answer(invite, call) : refusal(403, NOT_YOURS_TO_GIVE);
    });
  // Builds the handler for both approving and denying, so the two share their lookup and their
  // 404.
  const deciding = (isWelcome: boolean): Route<Done | Response> =>
    running('ADMIN', ({ workspace, param }): Done | Response => {
      const request = doorsOf(workspace).requests.find(({ id }) => id === param('request'));
      const person = people.find('id', request?.person);
      if (!request || !person) return refusal(404, 'Somebody has decided this already.');
      // Only a welcome is refused here. The request of a blocked person can still be denied.
      if (isWelcome && isBlocked(workspace, person.email)) return refusal(409, BLOCKED);
      // Has to succeed before the mail below, or somebody would read that they belong while the
      // answer was a 409.
      if (!decideRequest(workspace, request, isWelcome)) {
        return refusal(409, 'Their code was good for one person, who has joined. Invite them by email.');
      }
      const email = addressOf(person);
      // A denial sends no mail, and neither does a welcome to a person without an address.
      if (email && isWelcome) {
        outbox.send(email, `You now belong to “${workspace.name}”.`, `/app/${workspace.slug}/`);
      }
      return { success: true };
    });

  return {
    'GET /workspaces/:workspace/members': members('VIEWER', ({ workspace: { roles } }): WorkspaceMember[] =>
      people.all.filter(({ id }) => roles[id]).map((one) => ({ ...accountOf(one), role: roles[one.id]! })),
    ),
    'PATCH /workspaces/:workspace/members/:member': amongOthers('ADMIN', async (call) =>
      giveRole(call, call.param('member'), (await call.json()).role),
    ),
    /** People also remove themselves. */
    'DELETE /workspaces/:workspace/members/:member': amongOthers('VIEWER', ({ workspace, person, param }) => {
      const { roles } = workspace;
      const member = param('member');
      const held = roles[member];
      if (!held) return refusal(404, 'They don’t belong to this workspace any more.');
      // Looks only at people removing themselves. Somebody else who tries to remove the owner is
      // judged by the next check.
      if (member === person.id && held === 'OWNER') {
        return refusal(403, 'The owner can’t leave. Delete the workspace instead.');
      }
      // The route lets viewers in because everybody may leave, so this check is what keeps them
      // from removing others. Nobody can remove a person whose role they couldn't give.
      if (member !== person.id && !rolesToGive(roles[person.id]!).includes(held)) {
        return refusal(403, NOT_YOURS_TO_GIVE);
      }
      // The last argument is true when somebody else does the removing and false when a person
      // leaves.
      endMembership(workspace, member, people, member !== person.id);
      return { success: true };
    }),
    'GET /workspaces/:workspace/invites': running('ADMIN', ({ workspace }): WorkspaceInvite[] =>
      doorsOf(workspace)
        .invites.filter(({ status }) => status === 'pending')
        .map(({ token, status, ...invite }) => invite),
    ),
    'POST /workspaces/:workspace/invites': running('ADMIN', async (call) => {
      const { email, role } = await call.json();
      const refused = mailRefusal(call.person);
      if (refused) return refused;
      const given = givenRole(call, role);
      if (!given) return refusal(403, NOT_YOURS_TO_GIVE);
      // `String` keeps a missing or numeric address from throwing at `trim`. It then goes through
      // the same address check as typed text.
      const problem = invite(world, call, String(email), given);
      return problem ? refusal(409, problem) : { success: true };
    }),
    'POST /workspaces/:workspace/invites/:invite/resend': withInvite((waiting, { workspace, person }) => {
      const refused = mailRefusal(person);
      if (refused) return refused;
      // Asked again here, as the address may have been blocked after the invitation went out.
      if (isBlocked(workspace, waiting.email)) return refusal(409, BLOCKED);
      // The waiting invitation itself is changed and mailed again with the token it has, so a
      // resend makes no second entry.
      waiting.sendCount++;
      waiting.lastSentAt = new Date().toISOString();
      mail(world, workspace, waiting, person.displayName);
      return { success: true };
    }),
    'DELETE /workspaces/:workspace/invites/:invite': withInvite((waiting) => {
      // The entry stays in the list under another status. A second attempt to revoke it gets the
      // 404 of `withInvite`.
      waiting.status = 'revoked';
      return { success: true };
    }),
    'GET /workspaces/:workspace/join-requests': running('ADMIN', ({ workspace }) =>
      doorsOf(workspace).requests.flatMap((request) => {
        const person = people.find('id', request.person);
        // A request whose person can't be found any more is left out, since `flatMap` turns the
        // empty array into nothing.
        return person ? requestView(request, person) : [];
      }),
    ),
    'POST /workspaces/:workspace/join-requests/:request/approve': deciding(true),
    'POST /workspaces/:workspace/join-requests/:request/deny': deciding(false),
  };
}

/** Sends the invitation. Otherwise it answers what speaks against it. */
export function invite(
  world: World,
  { workspace, person }: MembersCall,
  typed: string,
  role: Role,
): string | null {
  const email = typed.trim().toLowerCase();
  const { invites } = doorsOf(workspace);
  const known = world.people.confirmed(email);
  if (!isAddress(email)) return 'This is no email address.';
  if (known && workspace.roles[known.id]) return 'They belong to this workspace already.';
  if (isBlocked(workspace, email)) return BLOCKED;
  // Only a waiting invitation stands in the way. After a revoked one the same address can be
  // invited again.
  if (invites.some((one) => one.email === email && one.status === 'pending')) {
    return 'They have an invitation already. Send it again instead.';
  }
  // `addInvite` runs first, as an argument, because the mail needs the token of the new entry.
  mail(world, workspace, addInvite(workspace, email, role), person.displayName);
  return null;
}

function mail({ outbox }: World, { name }: Workspace, { email, token }: MailedInvite, by: string): void {
  outbox.send(email, `${by} invites you to “${name}”.`, `/invite?token=${token}`);
}

function requestView({ id, role, createdAt }: JoinRequest, person: Person): WorkspaceJoinRequest {
  return { id, displayName: person.displayName, email: addressOf(person), role, createdAt };
}
