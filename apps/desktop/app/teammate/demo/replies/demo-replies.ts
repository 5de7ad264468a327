// What screens of the demo ask the service by themselves, answered out of its world. Nothing of it leaves the page.
import type { GrowSettings, OpenTeamInvite } from '#shared/teammate/records/invites.ts';
import type { Team, TeamPerson } from '#shared/teammate/records/teams.ts';
import type { TeammateAlerts } from '#shared/teammate/routes.ts';
import { showToast } from '../../../core/kit/notices/notices.ts';
import { translateStandalone } from '../../../core/words/translate.ts';
import { ME, MY_EMAIL, MY_NAME, sampleConnections, sampleSpaces } from '../world/cast.ts';
import { listedPeople, myDevices } from '../world/listed-people.ts';
import { mockRefusal } from '../world/refusals.ts';
import type { World } from '../world/world.ts';
import { linkReplies } from './link-replies.ts';
import { type Replies, replying } from './reply.ts';

const DONE = { success: true } as const;
const DAY_MS = 24 * 3600_000;
const LINK_USES = 10;
const INVITE_DAYS = 7;

/** In place of the service: see `beforeSending`. */
export function demoReplies(world: World) {
  // The groups are spread into one table, so a route named in two of them would be answered by the
  // later one. Each group is made once here and keeps its state in its closure.
  return replying({
    ...accountReplies(world),
    ...teamReplies(world),
    ...connectionReplies(world),
    ...linkReplies(world),
    // It belongs to the sign-in, which has no list of its routes.
    'GET /auth/phone/config': () => ({ enabled: true, countries: ['DE', 'GB', 'US'], defaultCountry: 'DE' }),
  });
}

function accountReplies(world: World): Replies {
  let alerts: TeammateAlerts = { askedMe: true, fileArrived: true, missedAskEmail: true };
  let phone: string | null = null;
  let findable = false;
  // Worked out at each call from the number and the switch, so it can't fall behind them. A number
  // that ends in 4567 shows as …567; without a number the hint and the country code are null.
  const grow = (): GrowSettings => ({
    findable,
    hasNumber: phone !== null,
    numberHint: phone && `…${phone.slice(-3)}`,
    cc: phone && '49',
  });
  return {
    'GET /teammate/account': () => ({ userId: ME, displayName: MY_NAME, avatarUrl: null }),
    'GET /teammate/config': () => ({
      enabled: true,
      workspaces: sampleSpaces(world.param('manyTeams')).map((space) => ({
        workspaceId: space.id,
        name: space.name,
        kind: space.kind,
        memberCount: space.memberCount ?? 1,
        enabled: space.enabled,
        autoSendAllowed: space.autoSendAllowed ?? true,
        canChangeSettings: space.canChangeSettings ?? false,
        permissions: {},
      })),
    }),
    'GET /teammate/alerts': () => alerts,
    'PATCH /teammate/alerts': ({ body }) => {
      // Only the switches that were sent change; the others keep their value.
      alerts = { ...alerts, ...body };
      return DONE;
    },
    'GET /teammate/devices': () => ({ devices: myDevices(world) }),
    'PATCH /teammate/devices/:device': ({ names, body }) => {
      const device = myDevices(world).find(({ id }) => id === names.device);
      if (!device) throw mockRefusal('no such device', { status: 404 });
      // The name is kept in the world, not here, so that other parts of the demo can read it.
      world.own.deviceName = body.name;
      // The device was read before the renaming, so the new name is laid over it for the answer.
      return { device: { ...device, name: body.name } };
    },
    'DELETE /teammate/devices/:device': ({ names }) => {
      // An id that is unknown or already removed is answered with success as well.
      world.removedDevices.add(names.device);
      return DONE;
    },
    // No row for passkeys: the person's own device would keep one.
    'GET /teammate/blocks': () => ({ people: [] }),
    'GET /teammate/gift-blocks': () => ({ people: [] }),

    'GET /teammate/account/phone': () => ({ phone }),
    'POST /teammate/account/phone/start': () => {
      // Nothing is sent and the number isn't kept yet; a notice in the page stands in for the
      // message. The number is stored at the next step, verify.
      showToast(translateStandalone('teammate.demo.code'));
      return DONE;
    },
    'POST /teammate/account/phone/verify': ({ body }) => {
      phone = body.phone;
      return { phone };
    },
    'DELETE /teammate/account/phone': () => {
      phone = null;
      // Nobody can be found by a number that is gone, so the switch goes off with it and stays off
      // when a new number comes.
      findable = false;
      return { phone };
    },
    'GET /teammate/grow/find': grow,
    'PUT /teammate/grow/find': ({ body }) => {
      // Being findable needs a number. Without one the wish is dropped, and the answer shows the
      // switch as still off.
      findable = body.findable && phone !== null;
      return grow();
    },
    'POST /teammate/grow/match': () => ({ matches: [] }),
    'GET /teammate/grow/joined': () => ({ joined: [] }),

    'POST /teammate/reports': () => {
      showToast(translateStandalone('teammate.demo.report'));
      return { replyTo: MY_EMAIL };
    },
    'DELETE /account': () => DONE,
  };
}

function teamReplies(world: World): Replies {
  // Roles go by person and hold for all teams alike. Whoever isn't in the map counts as a MEMBER.
  const roles = new Map([[ME, 'OWNER']]);
  let invites: OpenTeamInvite[] = [];
  const spaces = () => sampleSpaces(world.param('manyTeams'));
  // Throws for an unknown team, so the routes that use it need no check of their own.
  const teamOf = (workspaceId: string) => {
    const space = spaces().find(({ id }) => id === workspaceId);
    if (!space) throw mockRefusal('no such team', { status: 404 });
    return space;
  };
  // People and their number are read from the world at each question. Only devices of the kind
  // agent are listed as computers, and each is online when its person is.
  return {
    'GET /teammate/teams': () =>
      spaces().map(
        (space): Team => ({
          id: space.id,
          name: space.name,
          kind: 'team',
          role: roles.get(ME)!,
          memberCount: listedPeople(world, space.id).length,
          pendingInviteCount: invites.length,
          permissions: { 'teammate-invite': true },
        }),
      ),
    'GET /teammate/teams/:workspace/people': ({ names }) =>
      listedPeople(world, teamOf(names.workspace).id).map(
        (person): TeamPerson => ({
          userId: person.userId,
          displayName: person.displayName,
          avatarUrl: person.avatarUrl,
          isMe: person.isMe,
          role: roles.get(person.userId) ?? 'MEMBER',
          readOnly: false,
          computers: person.devices
            .filter(({ kind }) => kind === 'agent')
            .map(({ id, name }) => ({ id, name, online: person.online, lastSeenAt: null, shares: true })),
        }),
      ),
    'PATCH /teammate/teams/:workspace/people/:user': ({ names, body }) => {
      roles.set(names.user, body.role);
      return DONE;
    },
    'POST /teammate/teams/:workspace/owner': ({ body }) => {
      // The order matters: if the new owner is the person of the demo, the second line wins and
      // they stay OWNER.
      roles.set(ME, 'ADMIN');
      roles.set(body.userId, 'OWNER');
      return DONE;
    },
    'PATCH /teammate/workspaces/:workspace': () => DONE,
    'GET /teammate/invites': () => ({ invites, rule: { linkUses: LINK_USES, days: INVITE_DAYS } }),
    'POST /teammate/invites': ({ body }) => {
      // Comes first, so that a request for an unknown team fails before an invite is made.
      const { id, name } = teamOf(body.workspaceId);
      const code = `sample-${invites.length + 1}`;
      // What the list and the answer have in common, so both name the same times and the same
      // number of uses. An invite by email can be used once, one by link ten times.
      const made = {
        id: code,
        createdAt: new Date(world.now()).toISOString(),
        expiresAt: new Date(world.now() + INVITE_DAYS * DAY_MS).toISOString(),
        maxUses: body.kind === 'email' ? 1 : LINK_USES,
      };
      // The newest stands first.
      invites = [{ ...made, kind: body.kind, mine: true, uses: 0 }, ...invites];
      // Where there is no location, as outside a browser, the address is just the path, such as
      // /i#sample-1.
      const url = `${globalThis.location?.origin ?? ''}/i#${code}`;
      const team = { workspaceId: id, teamName: name, teamCreated: false };
      return { ...made, ...team, code, url, ...(body.kind === 'email' && { emailed: true }) };
    },
    'POST /teammate/invites/:invite/revoke': ({ names }) => {
      // Revoking an id that isn't there changes nothing and still succeeds.
      invites = invites.filter(({ id }) => id !== names.invite);
      return DONE;
    },
  };
}

/**
 * New connections are kept here, but revoked ones are noted in the world. A revoked connection
 * stays in this array and is left out only when the list is asked for.
 */
function connectionReplies(world: World): Replies {
  let connections = sampleConnections(world.keys, world.t0);
  return {
    'GET /teammate/connections': () => ({
      connections: connections.filter(({ id }) => !world.revoked.has(id)),
    }),
    'POST /teammate/connections': ({ body: { workspaceId, label, role } }) => {
      // The array only grows, so its length gives each new connection a number of its own, even
      // after others were revoked.
      const connection = {
        id: `conn-new-${connections.length}`,
        side: 'firm',
        status: 'PENDING',
        firm: { workspaceId, name: sampleSpaces(null)[0]!.name },
        person: null,
        label,
        role,
        createdAt: new Date(world.now()).toISOString(),
      } as const;
      connections = [...connections, connection];
      // The token follows from the id, so asking for the link again later gives the same one.
      return { connection, token: `sample-token-${connection.id}` };
    },
    'POST /teammate/connections/:connection/link': ({ names }) => ({
      token: `sample-token-${names.connection}`,
    }),
    'DELETE /teammate/connections/:connection': ({ names }) => {
      // The set takes the id as it comes; revoking twice has no further effect.
      world.revoked.add(names.connection);
      return DONE;
    },
  };
}
