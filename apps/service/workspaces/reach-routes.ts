// What goes across workspaces: the folders that a person reaches anywhere, and items on their way to another workspace.
import type { Person } from '../accounts/people.ts';
import { refusal } from '../accounts/refusal.ts';
import type { PageRooms } from '../rooms/page-rooms.ts';
import type { Workspace } from './sample-workspaces.ts';

/** Null for a route that is about something else. */
export function reachRoutes(workspaces: readonly Workspace[], rooms: PageRooms) {
  return async (route: string, request: Request, person: Person): Promise<Response | null> => {
    const own = workspaces.filter(({ roles }) => roles[person.id]);
    if (route === 'GET /folders/accessible') return accessible(own, new URL(request.url).searchParams, person);
    if (route !== 'POST /files/transfer-folder') return null;
    const wish = (await request.json()) as Record<string, string | undefined>;
    return transfer(own, wish, person, rooms);
  };
}

async function accessible(own: Workspace[], wish: URLSearchParams, person: Person): Promise<Response> {
  // Nobody shares a single folder yet.
  const reached = wish.get('accessSource') === 'folder_member' ? [] : own;
  const isWanted = (path: string, name: string) =>
    (!wish.has('paths') || wish.get('paths')!.split('\n').includes(path)) &&
    (!wish.has('ids') || wish.get('ids')!.split('\n').includes(path)) &&
    name.toLowerCase().includes(wish.get('q')?.toLowerCase() ?? '');
  const folders = await Promise.all(
    reached
      .filter(({ roles }) => !wish.has('writable') || roles[person.id] !== 'VIEWER')
      .map(async ({ id, store, roles }) => {
        const nodes = (await store.list('')).filter(
          ({ type, name }) => type === 'folder' && !name.startsWith('.'),
        );
        return nodes
          .filter(({ path = '', name }) => isWanted(path, name))
          .map(({ path, name, permissions }) => ({
            ...{ id: path, name, slug: name, defaultLocalPath: path, workspaceId: id, permissions },
            ...{
              effectiveRole: roles[person.id],
              viewerIsWorkspaceMember: true,
              accessSource: 'workspace_member',
            },
            ...{ isOwner: roles[person.id] === 'OWNER', hasOtherMembers: Object.keys(roles).length > 1 },
          }));
      }),
  );
  const limit = Number(wish.get('limit') ?? Number.POSITIVE_INFINITY);
  return Response.json({
    folders: folders.flat().slice(0, limit),
    workspaces: own.map(({ id, slug, name }) => ({ id, slug, publicId: id, name })),
  });
}

async function transfer(
  own: Workspace[],
  { sourcePath = '', destWorkspaceSlug, destParentPath, mode }: Record<string, string | undefined>,
  person: Person,
  rooms: PageRooms,
): Promise<Response> {
  const from = own.find(({ slug }) => sourcePath.startsWith(`${slug}/`));
  const to = own.find(({ slug }) => slug === destWorkspaceSlug);
  if (!from || !to) return refusal(404, 'Not Found');
  const changed = mode === 'move' ? [from, to] : [to];
  if (changed.some(({ roles }) => roles[person.id] === 'VIEWER')) return refusal(403, 'You can only read here');
  const rel = from.store.relOf(sourcePath);
  const source = await from.store.resolve(rel);
  const [landed] = await to.store.importFrom([source], to.store.relOf(destParentPath || to.slug));
  if (!landed) return refusal(404, 'Not Found');
  if (mode === 'move') {
    await rooms.follow(from, rel, null);
    await from.store.trash(rel);
  }
  return Response.json({ success: true, destPath: to.store.keyOf(landed) });
}
