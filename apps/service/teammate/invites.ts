// Invitations into a team by a link, which whoever has it may follow. The service keeps no link: only a digest of its code.
import { randomBytes } from 'node:crypto';
import { SERVICE_APP_HOST, SERVICE_TEAMMATE_HOST } from '#shared/shell/local-hosts.ts';
import type { NewInvite, RedeemedInvite } from '#shared/teammate/records/invites.ts';
import type { InviteRoutes } from '#shared/teammate/routes.ts';
import { isAddress, mailRefusal } from '../accounts/addresses.ts';
import type { Person } from '../accounts/people.ts';
import { wasRemoved } from '../gates/removed-people.ts';
import { admit, ask, isBlocked } from '../gates/workspace-doors.ts';
import { type PersonsCall, type RoutesFor, signedIn } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import { makeWorkspace } from '../workspaces/new-workspace-route.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import { runs } from './clients.ts';
import { digestOf } from './digest-of.ts';
import type { TeammateWorld } from './teammate-area.ts';
import { type KeptInvite, newId, type TeammateStore } from './teammate-store.ts';

const DAYS = 7;
const LINK_USES = 10;
/**
 * Counted for each person over all their teams, links and mails together.
 */
const EACH_HOUR = 20;
const HOUR_MS = 3600_000;

const DONE = { success: true } as const;

/**
 * An invitation is found again by the digest of its code, which itself leaves only in the answer
 * to its making and in the mail. All routes work on the same `invites` list: they change its
 * entries in place and then call `keep()`, without which a change would stay in memory only.
 */
export function inviteRoutes(world: TeammateWorld): RoutesFor<InviteRoutes> {
  const { store, people, workspaces, outbox, options } = world;
  const { invites } = store;

  /** A team that the caller may invite into. */
  const ownTeam = ({ person }: PersonsCall, workspaceId: unknown): Workspace | undefined =>
    workspaces.find((one) => one.id === workspaceId && runs(one, person));

  /** Nobody invites into their own space: the team that it gets instead stays the same for all whom they invite. */
  function knownTeam(person: Person, place: Workspace): Workspace | undefined {
    // Any other kind of place counts as somebody's own space and needs a team in its stead.
    if (place.kind === 'STANDARD') return place;
    // A former one may have been deleted, or be run by others.
    const before = invites.value.filter((one) => one.from === place.id).map(({ workspaceId }) => workspaceId);
    // `from` is the space that was invited from, and `workspaceId` the team that stood in for it.
    // If none of those teams still exists and is run by this person, the result is undefined and
    // the caller makes a new one.
    return workspaces.find((one) => before.includes(one.id) && runs(one, person));
  }

  // Takes the first word of the display name: 'Ada Lindqvist' gives 'Ada’s team'.
  function newTeam(person: Person): Promise<Workspace> {
    return makeWorkspace(world, person, { name: `${person.displayName.split(' ')[0]}’s team` });
  }

  /** Why a mail to this address would bring nobody. */
  function problemWith(email: string, place: Workspace): Response | null {
    // Only an address that somebody has confirmed can show a member. For any other, the team's
    // blocks are all that can refuse it.
    const known = people.confirmed(email);
    if (known && place.roles[known.id]) return refusal(409, 'They are in the team already', 'AlreadyMember');
    return isBlocked(place, email) ? refusal(409, 'The team has blocked this address', 'AddressBlocked') : null;
  }

  // The code stands behind the '#', a part that browsers do not send along when they ask for the
  // page. The port is that of the incoming request, so the link leads back to wherever this
  // service listens.
  function linkOf({ url }: Request, code: string): string {
    const host = options.teammateApart ? SERVICE_TEAMMATE_HOST : SERVICE_APP_HOST;
    return `http://${host}:${new URL(url).port}/i#${code}`;
  }

  return {
    'POST /teammate/invites': signedIn(async (call) => {
      const { person, json, request } = call;
      // The values are typed as unknown because the body may hold anything; each is checked below
      // before it is used.
      const { workspaceId, kind, email } = (await json()) as Partial<Record<keyof NewInvite, unknown>>;
      const place = ownTeam(call, workspaceId);
      if (!place || person.isGuest)
        return refusal(403, 'Ask an admin of the team to invite them', 'NotAllowed');
      const to = typeof email === 'string' ? email.trim() : '';
      // For a link the address is ignored, whatever it holds. A mail needs one that passes
      // `isAddress` after trimming.
      if (kind !== 'link' && !(kind === 'email' && isAddress(to))) return refusal(400, 'Whom?', 'InvalidEmail');
      const refused = kind === 'email' && mailRefusal(person);
      if (refused) return refused;
      // Times from `toISOString` are all in UTC and of one shape, so comparing them as text orders
      // them by time.
      const lately = new Date(Date.now() - HOUR_MS).toISOString();
      // Stopped, ended and used-up invitations count as well, so revoking one does not make room
      // for another.
      const count = invites.value.filter(({ by, createdAt }) => by === person.id && createdAt > lately).length;
      if (count >= EACH_HOUR) return refusal(429, 'Try again in an hour', 'TooManyInvites');

      const known = knownTeam(person, place);
      // Checked before a team is made, so that a refused mail leaves no empty team behind. Where
      // there is no team yet, the space itself is asked for its roles and blocks.
      const problem = kind === 'email' ? problemWith(to, known ?? place) : null;
      if (problem) return problem;

      const team = known ?? (await newTeam(person));
      // 24 random bytes become 32 characters that need no escaping in a link.
      const code = randomBytes(24).toString('base64url');
      // Holds the digest and not the code, so a lost link cannot be read back from here. `from`
      // and `workspaceId` are the same for a STANDARD team and differ for somebody's own space;
      // `knownTeam` relies on the pair.
      const invite: KeptInvite = {
        id: newId(),
        digest: digestOf(code),
        kind,
        by: person.id,
        workspaceId: team.id,
        from: place.id,
        createdAt: new Date().toISOString(),
        expiresAt: new Date(Date.now() + DAYS * 24 * HOUR_MS).toISOString(),
        maxUses: kind === 'email' ? 1 : LINK_USES,
        usedBy: [],
        isRevoked: false,
      };
      // Entered before the mail goes out, so the link in it already has something to match.
      invites.value.push(invite);
      invites.keep();
      if (kind === 'email') {
        outbox.send(to, `${person.displayName} invites you to “${team.name}”.`, `/i#${code}`);
      }
      return {
        id: invite.id,
        code,
        url: linkOf(request, code),
        expiresAt: invite.expiresAt,
        maxUses: invite.maxUses,
        workspaceId: team.id,
        teamName: team.name,
        teamCreated: !known,
        ...(kind === 'email' && { emailed: true }),
      };
    }),

    'GET /teammate/invites': signedIn((call) => {
      const team = ownTeam(call, call.query.get('workspaceId'));
      if (!team) return refusal(403, 'Only its admins see them', 'NotAllowed');
      // Dead ones are only left out of the answer. They stay in the list, where the hourly count,
      // `knownTeam` and `hasInvited` still read them.
      const open = invites.value.filter((one) => one.workspaceId === team.id && isOpenInvite(one));
      return {
        invites: open.map(({ id, kind, by, createdAt, expiresAt, usedBy, maxUses }) => ({
          id,
          kind,
          mine: by === call.person.id,
          createdAt,
          expiresAt,
          uses: usedBy.length,
          maxUses,
        })),
        rule: { linkUses: LINK_USES, days: DAYS },
      };
    }),

    'POST /teammate/invites/:invite/revoke': signedIn((call) => {
      const invite = invites.value.find(({ id }) => id === call.param('invite'));
      // Whoever made it may stop it even if they run the team no more; anybody else must run the
      // team.
      const isTheirs = invite && (invite.by === call.person.id || ownTeam(call, invite.workspaceId));
      // An unknown id and somebody else's invitation get the same answer, so it doesn't tell which
      // ids exist.
      if (!isTheirs) return refusal(404, 'There is no such invitation', 'InviteUnknown');
      invite.isRevoked = true;
      invites.keep();
      return DONE;
    }),

    'POST /teammate/invites/redeem': signedIn(async ({ person, json }) => {
      const { code } = await json();
      // A missing code turns into the text 'undefined', which matches no digest and ends in the
      // 404 below.
      const invite = invites.value.find(({ digest }) => digest === digestOf(String(code)));
      const team = workspaces.find(({ id }) => id === invite?.workspaceId);
      const inviter = people.find('id', invite?.by);
      // A deleted team or a vanished inviter makes the invitation unknown too, and everything
      // below can count on all three being there.
      if (!invite || !team || !inviter) return refusal(404, 'We don’t know this invitation', 'InviteUnknown');
      const answer = (status: RedeemedInvite['status']): RedeemedInvite => ({
        status,
        inviter: { userId: inviter.id, displayName: inviter.displayName },
        workspaceId: team.id,
        teamName: team.name,
      });
      // These two answers come before the look at `deadBy`: the inviter and members still learn
      // where a link leads after it has ended, and opening it again uses nothing up.
      if (inviter.id === person.id) return answer('self');
      if (team.roles[person.id]) return answer('joined');
      // Asked before the guest check, so that nobody is sent to make an account for a link that no
      // longer works.
      const dead = deadBy(invite);
      if (dead) return refusal(410, 'Ask for a new invitation', dead);
      if (person.isGuest) return refusal(403, 'Make an account first', 'AccountNeeded');
      if (isBlocked(team, person.email))
        return refusal(403, 'The team doesn’t let this account in', 'NotAllowed');
      // Who invited them may run the team no more; and who was removed comes back by an admin's word alone.
      if (!runs(team, inviter) || wasRemoved(team, person)) {
        // Nothing goes into `usedBy` here, so waiting for an admin takes none of the uses.
        ask(team, person);
        return answer('pending');
      }
      admit(team, person, 'VIEWER');
      // Booked only once somebody is let in. The entry is also what `hasInvited` and the list of
      // those who joined go by.
      invite.usedBy.push({ id: person.id, at: new Date().toISOString() });
      invites.keep();
      return answer('joined');
    }),
  };
}

/** Whether one of them has brought the other into the team. */
export function hasInvited(
  { invites }: TeammateStore,
  { id }: Workspace,
  inviter: string,
  guest: string,
): boolean {
  // Goes by recorded uses alone, so it stays true after the invitation was stopped or has ended,
  // and also after the guest has left the team. Somebody whose request is still pending does not
  // count.
  return invites.value.some(
    ({ by, workspaceId, usedBy }) =>
      by === inviter && workspaceId === id && usedBy.some((one) => one.id === guest),
  );
}

/** Somebody can still come by it. */
export function isOpenInvite(invite: KeptInvite): boolean {
  return deadBy(invite) === null;
}

/**
 * The order decides which reason is told: one that was stopped and has also ended says
 * 'InviteRevoked'. With `maxUses` 10, nine uses leave it open and the tenth closes it. Null means
 * that it still works.
 */
function deadBy({ isRevoked, expiresAt, usedBy, maxUses }: KeptInvite): string | null {
  if (isRevoked) return 'InviteRevoked';
  if (expiresAt < new Date().toISOString()) return 'InviteExpired';
  return usedBy.length >= maxUses ? 'InviteUsedUp' : null;
}
