// What publishing and sharing need to know of the place that a drive path names: whose it is, what may be done there,
// and what the service calls it.

import { leafOf, segmentsOf } from '#shared/files/drive-path.ts';
import type { ItemPermissions } from '#shared/files/tree-node.ts';
import { ask } from '../../core/service/ask.ts';
import { activeWorkspace, allWorkspaces } from '../../core/workspace/active-workspace.ts';
import type { FolderEntry } from '../../drive/model/folder-entry.ts';
import { accessibleFolders } from '../files/tree/accessible-folders.ts';
import { folderTree } from '../files/tree/folder-tree.ts';

export interface ServiceFolder {
  id: string | number;
  publicId?: string | null;
}

/** The top-level folder that holds a path, or is it. Rights and publishing are kept for these. */
export function rootFolderOf(path: string): FolderEntry | undefined {
  const root = segmentsOf(path).slice(0, 2).join('/');
  return folderTree.get().folders.find((folder) => folder.path === root);
}

export function rootPermissionsOf(path: string): Partial<ItemPermissions> | undefined {
  return rootFolderOf(path)?.permissions;
}

/** What a folder is called when it is published. */
export function siteNameOf(folderPath: string): string {
  return leafOf(folderPath) || 'site';
}

/** A path may lie in a folder that another workspace shares with the person. */
export function resolveOwningWorkspaceId(path: string): string {
  const [slug] = segmentsOf(path);
  const own = allWorkspaces.get().find((workspace) => workspace.slug === slug);
  const shared = accessibleFolders().flat.find(({ workspace }) => workspace?.slug === slug)?.workspace;
  return own?.id ?? shared?.id ?? activeWorkspace.get()?.id ?? '';
}

/** What names a folder in a route: its path below the workspace that owns `path`. */
export function folderNamed(path: string, folder: string): { workspace: string; folder: string } {
  return { workspace: resolveOwningWorkspaceId(path), folder };
}

/** Null when the service knows no folder there. Rejects when it can't be asked. */
export async function resolveFolder(workspaceId: string, folderPath: string): Promise<ServiceFolder | null> {
  const given = { query: { q: folderPath }, credentials: 'include' } as const;
  const here = { workspace: workspaceId };
  const answer = await ask('GET /workspaces/:workspace/folders/resolve-path', here, given);
  return answer?.found && answer.folder?.id ? answer.folder : null;
}
