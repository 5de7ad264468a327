// What goes across workspaces: the folders that a person reaches anywhere.
import type { Person } from '../accounts/people.ts';
import { type Routes, signedIn, type World } from '../serving/area.ts';
import { foldersSharedWith } from '../sharing/shared-folders.ts';
import type { Workspace } from './sample-workspaces.ts';

export function reachRoutes({ workspaces }: World): Routes {
  return {
    'GET /folders/accessible': signedIn(async ({ person, query }) => {
      if (query.get('accessSource') === 'folder_member')
        return { folders: await foldersSharedWith(person, workspaces) };
      return accessible(
        workspaces.filter(({ roles }) => roles[person.id]),
        query,
        person,
      );
    }),
  };
}

async function accessible(own: Workspace[], wish: URLSearchParams, person: Person): Promise<object> {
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
  const limit = Number(wish.get('limit') ?? Number.POSITIVE_INFINITY);
  return {
    folders: folders.flat().slice(0, limit),
    workspaces: own.map(({ id, slug, name }) => ({ id, slug, publicId: id, name })),
  };
}
