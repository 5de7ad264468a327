// Who else reaches a folder: giving a person access, changing it, taking it back, and finding the people to ask for.

import type { AccessRole } from '#shared/service/access-requests.ts';
import type {
  Contact,
  InheritedSection,
  ItemAccess,
  ItemMember,
  ItemRole,
  ShareAnswer,
  ShareRoutes,
} from '#shared/service/sharing.ts';
import { fold } from '#shared/text/fold.ts';
import { isAddress, mailRefusal } from '../accounts/addresses.ts';
import { accountOf, addressOf, type Person } from '../accounts/people.ts';
import { isBlocked } from '../gates/workspace-doors.ts';
import { type MembersCall, members, type RoutesFor, type World } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import { folderIdOf, folderOfId } from '../workspaces/folder-ids.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import { isKeptFrom, keeperOf, privateFolderAt } from './private-folders.ts';
import { isServicesOwn } from './seen-store.ts';
import { givePerson, inviteAddress, isKnownTo, keepShares, sharesIn } from './stored-shares.ts';

const MOST_FOUND = 8;
const NOT_YOURS = 'Only whoever made this private folder shares it.';

/**
 * Keeps the records of who may use which folder and answers from them. Reading, sharing and
 * changing first turn the named folder into a path with `folderIn`; the two that write then refuse
 * whoever the private folder is kept from. Reading and changing both answer with `accessTo`, so a
 * change returns the list as it stands afterwards.
 */
export function shareRoutes({ people, outbox, notices, workspaces }: World): RoutesFor<ShareRoutes> {
  // Gives a list of one or none, so that `flatMap` drops shares whose person can't be found any
  // more.
  const memberOf = (id: string, role: ItemRole): ItemMember[] => {
    const person = people.find('id', id);
    if (!person) return [];
    const { displayName, email, avatarUrl } = accountOf(person);
    return [{ userId: id, role, displayName, email, avatarUrl }];
  };
  const membersAt = (workspace: Workspace, rel: string) =>
    sharesIn(workspace).people.flatMap((share) =>
      share.rel === rel ? memberOf(share.person, share.role) : [],
    );

  // Gathers access from the folder outwards. For `a/b/c`, `above` is `a`, `b`, which makes the
  // sections `a` and `a/b`; reversed, the nearest comes first. Sections without members are left
  // out, and the workspace itself closes the list even when it has none.
  function accessTo(workspace: Workspace, rel: string): ItemAccess {
    const above = rel.split('/').slice(0, -1);
    const sections = above.map((name, place): InheritedSection => {
      const folder = above.slice(0, place + 1).join('/');
      return { folderId: folderIdOf(workspace, folder), name, members: membersAt(workspace, folder) };
    });
    // Inside a private folder the roles of the workspace don't count, so its keeper stands alone
    // as owner in place of all members.
    const own = privateFolderAt(workspace, rel);
    const all = own
      ? memberOf(keeperOf(workspace, own) ?? '', 'OWNER')
      : Object.entries(workspace.roles).flatMap(([id, role]) =>
          memberOf(id, role === 'ADMIN' ? 'OWNER' : role!),
        );
    return {
      folderId: folderIdOf(workspace, rel),
      members: membersAt(workspace, rel),
      inherited: [
        ...sections.reverse().filter((section) => section.members.length > 0),
        { folderId: workspace.id, name: workspace.name, members: all },
      ],
      invited: sharesIn(workspace).invites.flatMap(({ email, role, status, ...invite }) =>
        invite.rel === rel && status === 'pending' ? { email, role } : [],
      ),
    };
  }

  /** Those whom the person already works with, and whoever has exactly this address. */
  function find(typed: string, asker: Person): Contact[] {
    const wanted = typed.trim().toLowerCase();
    // Working together means having a role in the same workspace; a folder share alone doesn't
    // make somebody findable by a part of their name.
    const shared = workspaces.filter(({ roles }) => roles[asker.id]);
    const isKnown = ({ id }: Person) => shared.some(({ roles }) => roles[id]);
    const fits = (one: Person) =>
      addressOf(one) === wanted ||
      (isKnown(one) && fold(`${one.displayName} ${addressOf(one) ?? ''}`).includes(fold(wanted)));
    // An empty search has to stop here, because every text includes the empty one and all known
    // people would fit. The cut comes after the filter, so the limit counts matches only.
    return people.all
      .filter((one) => wanted && one.id !== asker.id && !one.isGuest && fits(one))
      .slice(0, MOST_FOUND)
      .map((one) => ({ userId: one.id, email: addressOf(one), displayName: one.displayName }));
  }

  /** By their confirmed address or, where they are known, by their id. Names are anybody's. */
  function personFor(typed: string, asker: Person): Person | null {
    // An id of somebody unknown to the asker isn't accepted as such; the text is then tried as a
    // confirmed address. Guests count as not found, so `share` invites their address instead.
    const named = people.find('id', typed);
    const person = named && isKnownTo(asker, named, workspaces) ? named : people.confirmed(typed);
    return person?.isGuest ? null : person;
  }

  // Checks everything before it stores or sends anything. Somebody with an account gets the share
  // at once, with a notice; any other address gets an invitation whose token is in the mailed
  // link.
  async function share(call: MembersCall): Promise<ShareAnswer | Response> {
    const { workspace, person } = call;
    const { emailOrUserId, role, includeResponses, ...about } = await call.json();
    const rel = await folderIn(call, about.folderId);
    if (rel === null) return refusal(404, 'This folder was deleted');
    if (isKeptFrom(person.id, workspace, rel)) return refusal(403, NOT_YOURS);
    const given = roleOf(role);
    if (!given) return refusal(400, 'Choose what they may do.');
    const typed = String(emailOrUserId ?? '').trim();
    const to = personFor(typed, person);
    const folderId = folderIdOf(workspace, rel);
    const name = rel.split('/').at(-1)!;
    // Three states: true, false, or undefined when the request didn't say.
    const withAnswers = typeof includeResponses === 'boolean' ? includeResponses : undefined;
    const facts = { rel, role: given, by: person.id, withAnswers };
    const told = `${person.displayName} shares “${name}” with you.`;
    const path = `${workspace.slug}/${rel}`;
    const address = `/app/?folder=${encodeURIComponent(path)}`;
    // Stands before the two ways part, so that it holds for invitations as well as for people with
    // accounts.
    if (isBlocked(workspace, to?.email ?? typed))
      return refusal(409, 'The admins of this workspace don’t let this address in.');
    if (!to) {
      if (!isAddress(typed)) return refusal(404, 'User not found');
      const invite = inviteAddress(workspace, { ...facts, email: typed.toLowerCase() });
      outbox.send(invite.email, told, `/share-invite?token=${invite.token}`);
      return { folderId, invited: true };
    }
    if (to.id === person.id) return refusal(400, 'This is your own address.');
    givePerson(workspace, to, facts);
    notices.tell(to.id, {
      type: 'access_granted',
      workspaceId: workspace.id,
      resourceId: folderId,
      deepLink: address,
      data: { actor: person.displayName, workspace: workspace.name, page: name },
    });
    // Without an address to write to, the notice is all they get; the share holds either way.
    const email = addressOf(to);
    if (email) outbox.send(email, told, address);
    return { folderId };
  }

  // Sets a new role, or takes access back when `role` is null. Any other value is refused, and
  // nothing changes.
  async function change(call: MembersCall): Promise<ItemAccess | Response> {
    const { folderId, emailOrUserId, role } = await call.json();
    const rel = await folderIn(call, folderId);
    if (rel === null) return refusal(404, 'This folder was deleted');
    if (isKeptFrom(call.person.id, call.workspace, rel)) return refusal(403, NOT_YOURS);
    const shares = sharesIn(call.workspace);
    // People are recorded by id and invitations by address, so what was typed is compared as it is
    // and also as the id of whoever has confirmed it.
    const named = [String(emailOrUserId), people.confirmed(emailOrUserId)?.id];
    const isMeant = (one: { rel: string; person?: string; email?: string }) =>
      one.rel === rel && named.includes(one.person ?? one.email);
    // The new list holds the same objects as the two old ones, which is why setting `role` on them
    // below changes the records themselves.
    const held = [...shares.people, ...shares.invites].filter(isMeant);
    if (held.length === 0) return refusal(404, 'Their access was taken back already: not found');
    const given = roleOf(role);
    if (given) for (const one of held) one.role = given;
    else if (role === null) {
      shares.people = shares.people.filter((one) => !isMeant(one));
      shares.invites = shares.invites.filter((one) => !isMeant(one));
    } else return refusal(400, 'Choose what they may do.');
    keepShares(call.workspace);
    return accessTo(call.workspace, rel);
  }

  /** The folder below the workspace that a request names by its id or its drive path; null when there is none. */
  async function folderIn({ workspace }: MembersCall, named: unknown): Promise<string | null> {
    // An id that belongs to another workspace isn't followed there: the text is then read as a
    // path in this one.
    const find = () => {
      const known = folderOfId(workspaces, String(named));
      return known?.workspace === workspace ? known.rel : workspace.store.relOf(named);
    };
    try {
      // The place is looked up again after this wait, since the folder may have another path by
      // then.
      await workspace.store.followed(find());
      const rel = find();
      // An empty path is the workspace itself, which can't be shared as a folder; files and the
      // service's own folders are turned away too.
      return rel && !isServicesOwn(rel) && (await workspace.store.stat(rel))?.type === 'folder' ? rel : null;
    } catch {
      // `relOf` throws for places that the person may not see, so these look just like deleted
      // ones.
      return null;
    }
  }

  return {
    'GET /workspaces/:workspace/members/search': members('VIEWER', ({ query, person }) =>
      find(query.get('q') ?? '', person),
    ),
    'GET /workspaces/:workspace/share': members('VIEWER', async (call) => {
      const rel = await folderIn(call, call.query.get('path'));
      return rel === null ? refusal(404, 'This folder was deleted') : accessTo(call.workspace, rel);
    }),
    'POST /workspaces/:workspace/share': members('EDITOR', (call) => mailRefusal(call.person) ?? share(call)),
    // It writes to nobody: also who has a new address, and hasn't confirmed that yet, takes back what was given.
    'PATCH /workspaces/:workspace/share': members('EDITOR', (call) =>
      call.person.isGuest ? refusal(403, 'Make an account first.') : change(call),
    ),
  };
}

/** Nobody becomes an owner by a share. */
function roleOf(role: unknown): AccessRole | null {
  // `OWNER` or a missing role gives null and so a 400. Null itself gives null too, which `change`
  // tells apart by looking at the raw value.
  return role === 'EDITOR' || role === 'VIEWER' ? role : null;
}
