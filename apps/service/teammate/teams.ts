// The person's teams, who is in them with which computers, and who may change what.
import type { TeamPerson } from '#shared/teammate/records/teams.ts';
import type { TeamRoutes } from '#shared/teammate/routes.ts';
import { doorsOf } from '../gates/workspace-doors.ts';
import { giveRole, running } from '../members/running.ts';
import { members, type RoutesFor, signedIn } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import { runs } from './clients.ts';
import { isOpenInvite } from './invites.ts';
import { listName } from './people.ts';
import type { TeammateWorld } from './teammate-area.ts';
import type { TeammateStore } from './teammate-store.ts';

/** Nobody has written down when that was. */
const FIRST_DAY = new Date(0).toISOString();

/**
 * Builds the handlers around shared state of the service. Each reads roles, devices and
 * invitations when it is called, so a change shows at the next request. `signedIn`, `members` and
 * `running` stand before the handlers and take the role that a route demands.
 */
export function teamRoutes({ store, people, workspaces, devicesOnline }: TeammateWorld): RoutesFor<TeamRoutes> {
  return {
    'GET /teammate/teams': signedIn(({ person }) =>
      workspaces.flatMap((team) => {
        // The roles double as the list of members: whoever has none isn't in the team, and the
        // empty array makes `flatMap` leave the team out.
        const role = team.roles[person.id];
        if (!role) return [];
        const isShared = team.kind === 'STANDARD';
        return {
          id: team.id,
          name: team.name,
          kind: isShared ? 'team' : 'personal',
          role,
          memberCount: Object.keys(team.roles).length,
          pendingInviteCount: openInvites(store, team),
          permissions: { 'teammate-invite': runs(team, person) },
        };
      }),
    ),

    'GET /teammate/teams/:workspace/people': members('VIEWER', ({ workspace, person: me }) => {
      const ids = Object.keys(workspace.roles);
      return ids.flatMap((userId): TeamPerson[] => {
        const person = people.find('id', userId);
        // An id with a role but no known person is passed over, so this list can be shorter than
        // `memberCount`, which counts the roles.
        if (!person) return [];
        const online = devicesOnline(userId);
        const role = workspace.roles[userId]!;
        // Phones and browsers are left out here, and `devicesOf` has already dropped devices that
        // were signed out.
        const computers = store.devicesOf(userId).filter(({ kind }) => kind === 'agent');
        return [
          {
            userId,
            displayName: person.displayName,
            avatarUrl: null,
            isMe: userId === me.id,
            role,
            readOnly: role === 'VIEWER',
            joinedAt: workspace.joined?.[userId] ?? FIRST_DAY,
            computers: computers.map(({ id, name, lastSeenAt }) => ({
              id,
              name,
              online: online.has(id),
              lastSeenAt,
              // Whoever shares folders there has sealed a list of them for each of the others.
              shares: ids.some((reader) => store.sealed(listName(id, workspace.id, reader)) !== null),
            })),
          },
        ];
      });
    }),

    'PATCH /teammate/teams/:workspace/people/:user': running('ADMIN', async (call) => {
      const { role } = await call.json();
      // OWNER is refused here too, so ownership can't slip through a route that admins may use; it
      // has its own below.
      if (role !== 'ADMIN' && role !== 'MEMBER') return refusal(400, 'An admin or a member?');
      // The routes say MEMBER where the workspace says EDITOR: a body of 'MEMBER' is stored as
      // 'EDITOR'.
      return giveRole(call, call.param('user'), role === 'ADMIN' ? 'ADMIN' : 'EDITOR');
    }),

    'POST /teammate/teams/:workspace/owner': running('OWNER', async (call) =>
      giveRole(call, String((await call.json()).userId), 'OWNER'),
    ),
  };
}

/** By a link, and by email. */
export function openInvites({ invites }: TeammateStore, team: Workspace): number {
  // Adds up two sources: invitations in the teammate's store that are still open, and pending ones
  // kept with the workspace. Two of the first and one of the second give 3.
  const links = invites.value.filter((one) => one.workspaceId === team.id && isOpenInvite(one));
  return links.length + doorsOf(team).invites.filter(({ status }) => status === 'pending').length;
}
