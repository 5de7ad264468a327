// What goes across workspaces: the folders that a person reaches anywhere.
import type { Person } from '../accounts/people.ts';
import type { Workspace } from './sample-workspaces.ts';
import { foldersSharedWith } from './shared-folders.ts';

/** Null for a route that is about something else. */
export function reachRoutes(workspaces: readonly Workspace[]) {
  return async (route: string, request: Request, person: Person): Promise<Response | null> => {
    const own = workspaces.filter(({ roles }) => roles[person.id]);
    if (route !== 'GET /folders/accessible') return null;
    const wish = new URL(request.url).searchParams;
    if (wish.get('accessSource') !== 'folder_member') return accessible(own, wish, person);
    return Response.json({ folders: await foldersSharedWith(person, workspaces) });
  };
}

async function accessible(own: Workspace[], wish: URLSearchParams, person: Person): Promise<Response> {
  const isWanted = (path: string, name: string) =>
    (!wish.has('paths') || wish.get('paths')!.split('\n').includes(path)) &&
    (!wish.has('ids') || wish.get('ids')!.split('\n').includes(path)) &&
    name.toLowerCase().includes(wish.get('q')?.toLowerCase() ?? '');
  const folders = await Promise.all(
    own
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
