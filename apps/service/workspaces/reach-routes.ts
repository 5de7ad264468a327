// What goes across workspaces: the folders that a person reaches anywhere, and where things are that have moved meanwhile.
import { setImmediate } from 'node:timers/promises';
import { segmentsOf } from '#shared/files/drive-path.ts';
import { fold } from '#shared/text/fold.ts';
import type { Person } from '../accounts/people.ts';
import { type Routes, signedIn, type World } from '../serving/area.ts';
import { seeingAll } from '../sharing/seen-store.ts';
import { foldersSharedWith, roleAt } from '../sharing/shared-folders.ts';
import { placeNow } from './renamed-items.ts';
import type { Workspace } from './sample-workspaces.ts';

export function reachRoutes({ workspaces }: World): Routes {
  return {
    'GET /folders/accessible': signedIn(async ({ person, query }) => {
      // Folders shared one by one come from elsewhere, and the other filters of the query aren't
      // applied to them.
      if (query.get('accessSource') === 'folder_member')
        return { folders: await foldersSharedWith(person, workspaces) };
      return accessible(
        workspaces.filter(({ roles }) => roles[person.id]),
        query,
        person,
      );
    }),
    'POST /items/places': signedIn(async ({ person, json }) => {
      const { paths } = await json();
      // Anything but a list counts as an empty one. Paths beyond the first `MOST_PLACES` are
      // dropped without a word, so a caller with more has to ask in portions.
      const known = (Array.isArray(paths) ? paths : []).slice(0, MOST_PLACES).map(String);
      const places: Record<string, string> = {};
      for (const path of known) {
        const now = await pathNow(path, person, workspaces);
        // Only paths that have changed are answered. One that is absent may be unchanged, unknown
        // or closed to this person; the caller can't tell which.
        if (now !== null && now !== path) places[path] = now;
        // Others are answered in between.
        await setImmediate();
      }
      return { places };
    }),
  };
}

const MOST_PLACES = 500;

/** Null for what was never there, and for what the person may not see. */
async function pathNow(path: string, person: Person, workspaces: readonly Workspace[]): Promise<string | null> {
  // "quay/Plans/index.html" is looked up as "Plans/index.html" in the workspace whose slug is
  // "quay" now. A workspace by itself, with nothing below it, gives null.
  const [slug, ...below] = segmentsOf(path);
  const workspace = workspaces.find((one) => one.slug === slug);
  if (!workspace || below.length === 0) return null;
  // What has its old place now may be closed to them.
  const rel = await seeingAll(() => placeNow(workspace, below.join('/'))).catch(() => null);
  const now = rel && workspace.store.keyOf(rel);
  // The search above ran with everything visible, so this check on the person's role at the new
  // place must stay: without it, the answer would give away where closed items are.
  return now && roleAt(workspace, now, person) ? now : null;
}

async function accessible(own: Workspace[], wish: URLSearchParams, person: Person): Promise<object> {
  // All conditions given must hold together. `paths` and `ids` are lists with one entry per line,
  // and both are compared with the drive path, since that serves as a folder's id here.
  const isWanted = (path: string, name: string) =>
    (!wish.has('paths') || wish.get('paths')!.split('\n').includes(path)) &&
    (!wish.has('ids') || wish.get('ids')!.split('\n').includes(path)) &&
    fold(name).includes(fold(wish.get('q')));
  // The results keep the order of the workspaces, whichever is read first. `writable` works by
  // being present; its value isn't looked at.
  const folders = await Promise.all(
    own
      .filter(({ roles }) => !wish.has('writable') || roles[person.id] !== 'VIEWER')
      .map(async ({ id, store, roles }) => {
        // Just the top level of each workspace, without names that begin with a dot.
        const nodes = (await store.list('')).filter(
          ({ type, name }) => type === 'folder' && !name.startsWith('.'),
        );
        return nodes
          .filter(({ path = '', name }) => isWanted(path, name))
          .map(({ path, name, permissions }) => ({
            id: path,
            name,
            slug: name,
            defaultLocalPath: path,
            workspaceId: id,
            permissions,
            effectiveRole: roles[person.id],
            viewerIsWorkspaceMember: true,
            accessSource: 'workspace_member',
            isOwner: roles[person.id] === 'OWNER',
            hasOtherMembers: Object.keys(roles).length > 1,
          }));
      }),
  );
  // Applied after the folders of all workspaces are joined: with a limit of 3 and two workspaces
  // of two folders each, the second one contributes a single folder. Without a limit, infinity
  // lets `slice` keep everything. The list of workspaces is never cut.
  const limit = Number(wish.get('limit') ?? Number.POSITIVE_INFINITY);
  return {
    folders: folders.flat().slice(0, limit),
    workspaces: own.map(({ id, slug, name }) => ({ id, slug, publicId: id, name })),
  };
}
