// What people reach in workspaces that they don't belong to, or may change there although they only read the rest.
import { FORM_ROUTES } from '#shared/documents/form-routes.ts';
import { isHtmlName, isInside, leafOf, segmentsOf } from '#shared/files/drive-path.ts';
import { childRel, parentRel } from '#shared/files/local-key.ts';
import { itemsBelow } from '../../desktop/main/workspace/items-below.ts';
import { PEOPLE, type Person } from '../accounts/people.ts';
import type { World } from '../serving/area.ts';
import { jsonIn } from '../serving/json-in.ts';
import { commentedPage } from '../workspaces/page-comments.ts';
import { pathOfPageId } from '../workspaces/page-id.ts';
import { placeOfPage } from '../workspaces/renamed-items.ts';
import type { Role, Workspace } from '../workspaces/sample-workspaces.ts';
import { pageOfPicture, pictureIdOf } from '../workspaces/thumbnail-routes.ts';
import { isClosedTo } from './closed-places.ts';
import { isMediaOf } from './page-media.ts';
import { permissionsBy } from './permissions.ts';
import { isKeptFrom } from './private-folders.ts';
import { type PersonShare, sharedRole, sharesIn } from './stored-shares.ts';

/** Whom a folder of the workspace is shared with, by their ids. */
export function readersOf(workspace: Workspace, rel: string): string[] {
  return sharesIn(workspace).people.flatMap((share) => (share.rel === rel ? share.person : []));
}

/** What somebody has of a workspace by shares alone. */
export function givenTo(person: Pick<Person, 'id'>, workspace: Workspace): PersonShare[] {
  const isMember = workspace.roles[person.id] !== undefined;
  return sharesIn(workspace).people.filter(
    (share) =>
      share.person === person.id &&
      // Members find it among the others, unless it lies in a folder that they don't see.
      (!isMember || isClosedTo(person.id, workspace, share.rel.split('/')[0]!)),
  );
}

/** As `/folders/accessible` lists them. */
export async function foldersSharedWith(person: Person, workspaces: readonly Workspace[]): Promise<object[]> {
  const listed: object[] = [];
  for (const workspace of workspaces) {
    for (const share of givenTo(person, workspace)) {
      const folder = await workspace.store.stat(share.rel);
      if (folder?.type !== 'folder') continue;
      const { id, slug, name } = workspace;
      const path = `${slug}/${share.rel}`;
      const owner = { id: share.by, name: PEOPLE.find((one) => one.id === share.by)?.displayName };
      listed.push({
        id: path,
        name: leafOf(path),
        slug: share.rel,
        defaultLocalPath: path,
        workspace: { id, slug, name },
        accessSource: 'folder_member',
        isDirectShare: true,
        effectiveRole: share.role,
        permissions: permissionsBy(share.role, share.withAnswers === true),
        owner,
        sharedBy: owner,
        updatedAt: folder.updatedAt,
        memberCount: readersOf(workspace, share.rel).length + 1,
      });
    }
  }
  return listed;
}

export interface Reach {
  workspace: Workspace;
  role: Role;
}

/** What a request reaches by a share, when its person has no such right as a member. */
export async function reachByShare(
  request: Request,
  person: Person,
  { workspaces, rooms }: Pick<World, 'workspaces' | 'rooms'>,
): Promise<Reach | undefined> {
  try {
    const page = request.method === 'GET' && PAGE.exec(new URL(request.url).pathname)?.[1];
    const named = page ? pathOfPageId(page) : await sharedPlaceIn(request);
    const workspace = workspaces.find(({ slug }) => slug === segmentsOf(named)[0]);
    const store = page && workspace?.store;
    const path = store ? store.keyOf(await placeOfPage(workspace, page)) : named;
    // A picture that was put into its page just now is named in the page's room alone.
    const shared = workspace && path.includes('/media/') ? sharesIn(workspace).people : [];
    for (const share of shared.filter((one) => one.person === person.id && isHtmlName(one.rel)))
      await (await rooms.find(workspace!, share.rel))?.stored();
    const picture = PICTURE.exec(new URL(request.url).pathname)?.[1];
    const pictured = workspace && picture && (await sharedPageOf(workspace, picture, person));
    const isNewPicture = workspace && UPLOAD.test(request.url) && (await mayPutInto(workspace, path, person));
    const role = workspace && (isNewPicture ? 'EDITOR' : sharedRoleAt(workspace, pictured || path, person));
    const isKept = workspace && isKeptFrom(person.id, workspace, relIn(pictured || path));
    const held = isKept ? undefined : workspace?.roles[person.id];
    return role && (!held || (held === 'VIEWER' && role === 'EDITOR')) ? { workspace, role } : undefined;
  } catch {
    return undefined;
  }
}

const UPLOAD = /\/api\/v1\/media\/upload$/;

/** Whoever may write in a page puts pictures into it: new ones, beside what others have there. */
async function mayPutInto(workspace: Workspace, path: string, { id }: Person): Promise<boolean> {
  const { store } = workspace;
  const rel = store.relOf(path);
  const isPage = (share: PersonShare) =>
    share.person === id && share.role === 'EDITOR' && isBesidePage(rel, share);
  if (!sharesIn(workspace).people.some(isPage) || (await store.exists(rel))) return false;
  putInto.add(`${id} ${store.keyOf(rel)}`);
  return true;
}

function isBesidePage(rel: string, { rel: page }: PersonShare): boolean {
  return isHtmlName(page) && parentRel(rel) === childRel(parentRel(page), 'media');
}

/** Who has put which picture there: the page shows it to them before anybody else knows that it names it. */
const putInto = new Set<string>();

/** The workspace of a path that the person reaches by a share alone. */
export function sharedWorkspaceAt(
  path: string,
  person: Person,
  workspaces: readonly Workspace[],
): Workspace | undefined {
  const workspace = workspaces.find(({ slug }) => slug === segmentsOf(path)[0]);
  if (!workspace || workspace.roles[person.id]) return undefined;
  return sharedRoleAt(workspace, path, person) && workspace;
}

/** The higher of what somebody may do as a member and by shares. */
export function roleAt(workspace: Workspace, path: string, person: Pick<Person, 'id'>): Role | undefined {
  const rel = relIn(path);
  if (isClosedTo(person.id, workspace, rel)) return undefined;
  const held = isKeptFrom(person.id, workspace, rel) ? undefined : workspace.roles[person.id];
  return held && held !== 'VIEWER' ? held : (sharedRoleAt(workspace, path, person) ?? held);
}

function sharedRoleAt(workspace: Workspace, path: string, { id }: Pick<Person, 'id'>): Role | undefined {
  if (path.split(/[/\\]/).includes('..')) return undefined;
  const rel = relIn(path);
  if (isClosedTo(id, workspace, rel)) return undefined;
  const role = sharedRole(workspace, rel, id);
  if (role) return role;
  const isOwn = putInto.has(`${id} ${path}`);
  const isShown = sharesIn(workspace).people.some(
    (share) =>
      share.person === id && ((isOwn && isBesidePage(rel, share)) || isMediaOf(workspace, share.rel, rel)),
  );
  return isShown ? 'VIEWER' : undefined;
}

function relIn(path: string): string {
  return segmentsOf(path).slice(1).join('/');
}

/** The small picture of a page is known by an id made of the page's path. */
const PICTURE = /^\/api\/v1\/thumbnails\/[^/]+\/([\da-f]{32})\.jpg$/;

/** Among the pages that the person has by a share. */
async function sharedPageOf(workspace: Workspace, id: string, person: Person): Promise<string | undefined> {
  const { store } = workspace;
  const shares = sharesIn(workspace).people.filter((share) => share.person === person.id);
  const known = pageOfPicture(store, id);
  if (known !== undefined)
    return shares.some(({ rel }) => isInside(known, rel)) ? store.keyOf(known) : undefined;
  for (const { rel } of shares) {
    const below = isHtmlName(rel) ? [] : await itemsBelow(store, rel);
    const found = [rel, ...below.map((item) => item.rel)].find((page) => pictureIdOf(store, page) === id);
    if (found !== undefined) return store.keyOf(found);
  }
  return undefined;
}

/** Also an old id of a page, which asks where the page is now. */
const PAGE = /^\/api\/v1\/pages\/(page-[\w-]+)$/;

const PLACES = [
  /^(?:GET|POST) \/files\/(.+)/,
  /^GET \/(?:thumbnails|preview|media\/raw|sheet-rows|sheet-preview)\/(.+)/,
  /^GET \/workspaces\/_\/folders\/([^/]+)\/(?:export|snapshots)/,
];

/** What names the place in the body of a request, by its route. */
const NAMED: Readonly<Record<string, string>> = {
  'POST /folders/import': 'path',
  'POST /files': 'folderPath',
  'POST /folders': 'parentPath',
  'POST /uploads/init': 'destPath',
  'POST /media/upload': 'key',
  'POST /media/list': 'prefix',
  [`POST ${FORM_ROUTES.keys}`]: 'pagePath',
};

/** The drive path that a request is about, if shares count for its route. */
async function sharedPlaceIn(request: Request): Promise<string> {
  const { pathname, searchParams } = new URL(request.url);
  const route = `${request.method} ${pathname.slice('/api/v1'.length)}`;
  const field = NAMED[route];
  if (field) return String(((await jsonIn(request.clone())) as Record<string, unknown>)[field] ?? '');
  if (route === 'GET /pages/resolve') return searchParams.get('filePath') ?? '';
  const commented = commentedPage(pathname.slice('/api/v1'.length));
  if (commented) return commented;
  const named = PLACES.map((place) => place.exec(route)?.[1]).find(Boolean);
  return decodeURIComponent(named ?? '');
}
