// Single folders that people may read without belonging to their workspace. Chiara shares her press kit with the others.
import { isInside, leafOf, segmentsOf } from '#shared/files/drive-path.ts';
import { PEOPLE, type Person } from '../accounts/people.ts';
import { READING, type Workspace } from '../workspaces/sample-workspaces.ts';

const SHARES = [{ path: 'chiara/Press kit', by: 'chiara', readers: ['ada', 'ben'] }];

/** Whom a folder is shared with, by their ids. */
export function readersOf(path: string): readonly string[] {
  return SHARES.find((share) => share.path === path)?.readers ?? [];
}

/** Until the service ends. Its owner reads it anyway. */
export function addReader(path: string, person: string): void {
  const share = SHARES.find((one) => one.path === path);
  if (share && share.by !== person && !share.readers.includes(person)) share.readers.push(person);
}

/** As `/folders/accessible` lists them. */
export async function foldersSharedWith(person: Person, workspaces: readonly Workspace[]): Promise<object[]> {
  const listed: object[] = [];
  for (const { path, by, readers } of SHARES) {
    const workspace = sharedWorkspaceAt(path, person, workspaces);
    const folder = await workspace?.store.stat(workspace.store.relOf(path));
    if (!workspace || !folder) continue;
    const { id, slug, name } = workspace;
    const owner = { id: by, name: PEOPLE.find((one) => one.id === by)?.displayName };
    listed.push({
      ...{
        id: path,
        name: leafOf(path),
        slug: leafOf(path),
        defaultLocalPath: path,
        workspace: { id, slug, name },
      },
      ...{ accessSource: 'folder_member', isDirectShare: true, effectiveRole: 'VIEWER', permissions: READING },
      ...{ owner, sharedBy: owner, memberCount: readers.length + 1, updatedAt: folder.updatedAt },
    });
  }
  return listed;
}

/** The workspace in which a request reads something that is shared with the person. */
export async function sharedWorkspaceRead(
  request: Request,
  person: Person,
  workspaces: readonly Workspace[],
): Promise<Workspace | undefined> {
  const route = `${request.method} ${new URL(request.url).pathname.slice('/api/v1'.length)}`;
  try {
    const named =
      /^GET \/(?:files|preview|media\/raw)\/(.+)/.exec(route)?.[1] ??
      /^GET \/workspaces\/_\/folders\/([^/]+)\/(?:export|snapshots)/.exec(route)?.[1];
    const isListing = route === 'POST /folders/import';
    const path = isListing
      ? ((await request.clone().json()) as { path: string }).path
      : decodeURIComponent(named ?? '');
    return sharedWorkspaceAt(path, person, workspaces);
  } catch {
    return undefined;
  }
}

/** The workspace of a path that the person reaches by a share alone. */
export function sharedWorkspaceAt(
  path: string,
  { id }: Person,
  workspaces: readonly Workspace[],
): Workspace | undefined {
  const isShared = SHARES.some((share) => share.readers.includes(id) && isInside(path, share.path));
  if (!isShared || path.split(/[/\\]/).includes('..')) return undefined;
  return workspaces.find(({ slug, roles }) => slug === segmentsOf(path)[0] && !roles[id]);
}
