// Links that open a folder or a page to whoever has them and an account, and those who make, change and send them.
import { leafOf, segmentsOf } from '#shared/files/drive-path.ts';
import type { ShareLinkView } from '#shared/service/gates.ts';
import type { ShareLink, ShareLinkRoutes } from '#shared/service/sharing.ts';
import { whenFollowed } from '../../desktop/main/local-api/when-followed.ts';
import { isAddress, mailRefusal } from '../accounts/addresses.ts';
import type { Person } from '../accounts/people.ts';
import { keptOut } from '../gates/join-routes.ts';
import { wasRemoved } from '../gates/removed-people.ts';
import { isBlocked } from '../gates/workspace-doors.ts';
import { mainPageOf } from '../publishing/main-page.ts';
import {
  type Call,
  everybody,
  type PersonsCall,
  type RoutesFor,
  signedIn,
  type World,
} from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import { isGoodLink, isKeptFrom } from './private-folders.ts';
import { isServicesOwn, seeingAll } from './seen-store.ts';
import { roleAt } from './shared-folders.ts';
import { givePerson, isGivenAnswers, keepShares, type LinkShare, makeLink, sharesIn } from './stored-shares.ts';
import { mayWrite } from './transfers.ts';

interface Found {
  workspace: Workspace;
  link: LinkShare;
}

export function shareLinkRoutes({ people, outbox, workspaces }: World): RoutesFor<ShareLinkRoutes> {
  // Takes the first link that fits, over all workspaces. The `!` only quiets the type: workspaces
  // without such a link give undefined and are dropped by the second find.
  const find = (isMeant: (link: LinkShare) => boolean): Found | undefined =>
    workspaces
      .map((workspace) => ({ workspace, link: sharesIn(workspace).links.find(isMeant)! }))
      .find(({ link }) => link);
  const nameOf = (id: string) => people.find('id', id)?.displayName ?? '';

  /** For whoever has the link. */
  const withLink = <Answer>({ param }: Call, answer: (found: Found) => Answer): Answer | Response => {
    // Looked up by its token, while those who manage a link name it by its id.
    const found = find(({ token }) => token === param('token'));
    if (!found) return refusal(404, 'There is no such link');
    // Comes before the check for links that are off, so that whoever follows a link to something
    // deleted hears that, and not that it was turned off.
    if (found.link.status === 'gone') return refusal(410, 'What was shared was deleted', 'ShareLinkTargetGone');
    return found.link.status === 'off' || !isOpen(found) ? turnedOff() : answer(found);
  };

  /** For those who may share what it leads to. */
  const owners = <Answer>(answer: (found: Found, call: PersonsCall) => Answer) =>
    signedIn((call): Answer | Response => {
      // The part of the route called token holds the link's id here. A link that is off isn't
      // found, so it can't be changed, sent or turned on again by these routes.
      const found = find(({ id, status }) => id === call.param('token') && status === 'on');
      // Whoever can't see the item gets the same answer as for a link that doesn't exist. Only
      // those who see it learn that their role is too small.
      if (!found || !maySee(call.person, found.workspace, found.link.rel))
        return refusal(404, 'There is no such link');
      if (!mayShare(call.person, found.workspace, found.link.rel))
        return refusal(403, 'Your role here does not allow this');
      return answer(found, call);
    });

  /** The item of a drive path that the person may share by a link. */
  async function itemAt(
    { person }: PersonsCall,
    path: unknown,
  ): Promise<{ workspace: Workspace; rel: string } | Response> {
    // The first part of a drive path is the workspace: harbour/Spring fair is looked up in the one
    // with the slug harbour.
    const workspace = workspaces.find(({ slug }) => slug === segmentsOf(String(path))[0]);
    const rel = workspace && relOf(workspace, path);
    if (!rel || !maySee(person, workspace, rel) || !(await workspace.store.exists(rel)))
      return refusal(404, 'Not Found');
    // A link to the old name would open whatever gets that next.
    const now = await whenFollowed(workspace.store, rel);
    // Checked once more, as the item may by now have a path that this person can't see, or be
    // gone.
    if (!maySee(person, workspace, now) || !(await workspace.store.exists(now)))
      return refusal(404, 'Not Found');
    return mayShare(person, workspace, now)
      ? { workspace, rel: now }
      : refusal(403, 'Your role here does not allow this');
  }

  /**
   * Those who came by a page's link have what the link allows, and no longer than it is on: no list names them. Whoever was let in
   * because they had asked never gets more by it. Who is in a folder is listed there, and changed by name.
   */
  async function changeForAll({ workspace, link }: Found): Promise<void> {
    // Its folder may just have got another name.
    await workspace.store.followed(link.rel);
    // Read only after the wait above, since the link may have another path by then. With the old
    // one, no share would be found below.
    const { rel, role, status, withAnswers } = link;
    const shares = sharesIn(workspace);
    if ((await workspace.store.stat(rel))?.type === 'folder') return;
    if (status !== 'on') shares.people = shares.people.filter((share) => share.rel !== rel);
    for (const share of shares.people.filter((one) => one.rel === rel)) {
      const { hasAsked } = share;
      // Whoever had asked and is a VIEWER stays one when the link goes to EDITOR, but an EDITOR
      // among them becomes a VIEWER when the link does. The answers work alike: they can be taken
      // from such a person here, not given.
      if (!hasAsked || role === 'VIEWER') share.role = role;
      if (!hasAsked || !withAnswers) share.withAnswers = withAnswers;
    }
  }

  const linkAt = ({ workspace, rel }: { workspace: Workspace; rel: string }) =>
    sharesIn(workspace).links.find(
      (link) => link.rel === rel && link.status === 'on' && isOpen({ workspace, link }),
    );

  return {
    /** Null when the item has none. */
    'GET /share-links': signedIn(async (call) => {
      const item = await itemAt(call, call.query.get('path'));
      if (item instanceof Response) return item;
      const link = linkAt(item);
      return link ? factsOf(link, call) : null;
    }),
    'POST /share-links': signedIn(async (call) => {
      const { path, role } = await call.json();
      const item = await itemAt(call, path);
      if (item instanceof Response) return item;
      const shared = { rel: item.rel, role: role === 'EDITOR' ? role : 'VIEWER', by: call.person.id } as const;
      // A link that is already there is given back as it is, even if another role was asked for;
      // PATCH is the way to change it. Any role but EDITOR makes a VIEWER link.
      return factsOf(linkAt(item) ?? makeLink(item.workspace, shared), call);
    }),
    'PATCH /share-links/:token': owners(async (found, call) => {
      const { workspace, link } = found;
      // What the request leaves out stays as it is on the link.
      const { role = link.role, includeResponses = link.withAnswers === true } = await call.json();
      if (role !== 'EDITOR' && role !== 'VIEWER') return refusal(400, 'Choose what they may do.');
      Object.assign(link, { role, withAnswers: includeResponses === true });
      await changeForAll(found);
      keepShares(workspace);
      return factsOf(link, call);
    }),
    'DELETE /share-links/:token': owners(async (found) => {
      // Has to come before changeForAll, which takes the shares of a page away only when it finds
      // the link off.
      found.link.status = 'off';
      await changeForAll(found);
      keepShares(found.workspace);
    }),
    'POST /share-links/:token/send': owners(async ({ link }, { json, person }) => {
      // Whether this person may send mail at all is settled before the address is read.
      const refused = mailRefusal(person);
      if (refused) return refused;
      const email = String((await json()).email ?? '').trim();
      if (!isAddress(email)) return refusal(400, 'This is no email address.');
      outbox.send(email, `${person.displayName} shares “${leafOf(link.rel)}” with you.`, `/s/${link.token}`);
      return undefined;
    }),

    'GET /share-links/:token': everybody((call) =>
      withLink(call, async ({ workspace, link: { rel, role, by } }): Promise<ShareLinkView> => {
        const isFolder = (await placeToOpen(workspace, rel)).isFolder;
        return { name: leafOf(rel), kind: isFolder ? 'folder' : 'page', sharedBy: nameOf(by), role };
      }),
    ),
    'POST /share-links/:token/open': everybody((call) =>
      withLink(call, async ({ workspace, link: { rel, role, by, withAnswers } }) => {
        const { person } = call;
        // These checks come before anything is given: an account that isn't a guest's, then
        // whether the person is blocked, then whether they were removed. Someone removed hears
        // only that the link is off.
        if (!person || person.isGuest) return refusal(401, 'Sign in first');
        if (isBlocked(workspace, person.email)) return keptOut();
        if (wasRemoved(workspace, person)) return turnedOff();
        // Nobody loses a role, or the answers, that they have.
        const path = `${workspace.slug}/${rel}`;
        const held = roleAt(workspace, path, person);
        const hasMore = role === 'EDITOR' || (withAnswers && !isGivenAnswers(workspace, rel, person.id));
        // A VIEWER who opens an EDITOR link becomes an EDITOR, while an EDITOR who opens a VIEWER
        // link keeps what they have. A VIEWER also gets a new share when the link brings answers
        // that they weren't given yet.
        if (!held || (held === 'VIEWER' && hasMore))
          givePerson(workspace, person, { rel, role, by, withAnswers: withAnswers || undefined });
        const place = await placeToOpen(workspace, rel);
        // A folder goes into the query as one encoded value. A page's path is encoded part by
        // part, so that its slashes stay: harbour/Spring fair/index.html becomes
        // /app/harbour/Spring%20fair/index.html.
        return {
          path: place.isFolder
            ? `/app?folder=${encodeURIComponent(path)}`
            : `/app/${place.path.split('/').map(encodeURIComponent).join('/')}`,
        };
      }),
    ),
  };
}

/** The links of somebody who was removed from the workspace let nobody in any more: not even themselves, by another account. */
function isOpen({ workspace, link }: Found): boolean {
  return isGoodLink(workspace, link) && !wasRemoved(workspace, { id: link.by });
}

const turnedOff = () => refusal(410, 'The link was turned off', 'ShareLinkOff');

/** A folder with a main page is that page to whoever comes to it. */
async function placeToOpen({ store }: Workspace, rel: string): Promise<{ path: string; isFolder: boolean }> {
  const isFolder = (await store.stat(rel))?.type === 'folder';
  // Listed with seeingAll because the one who asks may not be signed in, or have no share here
  // yet. The link is what lets them see the name of the main page.
  const names = isFolder ? (await seeingAll(() => store.list(rel))).map(({ name }) => name) : [];
  const page = mainPageOf(names);
  return page ? { path: store.keyOf(`${rel}/${page}`), isFolder: false } : { path: store.keyOf(rel), isFolder };
}

function factsOf({ id, role, token, withAnswers }: LinkShare, { request }: Call): ShareLink {
  // Built on the origin of the request, so the link leads to the address under which the service
  // was just reached.
  const url = `${new URL(request.url).origin}/s/${token}`;
  return { id, role, url, includeResponses: withAnswers === true };
}

function maySee(person: Person, workspace: Workspace, rel: string): boolean {
  return roleAt(workspace, workspace.store.keyOf(rel), person) !== undefined;
}

function mayShare(person: Person, workspace: Workspace, rel: string): boolean {
  // Takes all three: no guest, the right to write in the workspace, and an item that isn't kept
  // from them. An EDITOR's role on a single shared folder isn't looked at here.
  return !person.isGuest && mayWrite(person, workspace) && !isKeptFrom(person.id, workspace, rel);
}

function relOf({ store }: Workspace, path: unknown): string | null {
  // The path comes from the request and the store throws on one it can't take. That becomes null,
  // as for the service's own files, and itemAt answers both with 404.
  try {
    const rel = store.relOf(path);
    return isServicesOwn(rel) ? null : rel;
  } catch {
    return null;
  }
}
