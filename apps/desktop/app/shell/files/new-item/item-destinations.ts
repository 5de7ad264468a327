// Where a new page or folder can go, as the dialogs that make one need it.

import { leafOf, tidyPath } from '#shared/files/drive-path.ts';
import type { TreeNode } from '#shared/files/tree-node.ts';
import { decoded } from '#shared/text/decoded.ts';
import type { DestinationNode } from '../../../drive/files/move/destinations.ts';
import type { AccessScope } from '../../../drive/files/new-folder/scope-rows.tsx';
import type { AccessibleFolder } from '../../../drive/model/accessible-folders.ts';
import type { FolderEntry } from '../../../drive/model/folder-entry.ts';
import { sightOf } from '../../../drive/model/page-folder.ts';

export interface FolderOption {
  path: string;
  /** Indented by two no-break spaces for each level below a top-level folder. */
  label: string;
}

export interface CreatableFolder extends DestinationNode {
  /** It is shared with the person from outside their workspaces. */
  isShared?: boolean;
}

/** The workspace itself, then its folders in tree order, and the `asked` one wherever it is: somebody else may share it. */
export function folderOptions(
  workspace: { slug: string; label: string } | null,
  folders: readonly FolderEntry[],
  asked = '',
): FolderOption[] {
  if (!workspace) return [];
  const options: FolderOption[] = [{ path: workspace.slug, label: workspace.label }];
  const add = (path: string, name: string, nodes: readonly TreeNode[], level: number): void => {
    options.push({ path, label: '\u00a0\u00a0'.repeat(level) + name });
    for (const node of nodes) {
      if (node.type === 'folder')
        add(node.path || `${path}/${node.name}`, node.name, node.children ?? [], level + 1);
    }
  };
  for (const { path, name, tree } of folders) {
    if (path.startsWith(`${workspace.slug}/`)) add(path, name, tree, 0);
  }
  if (asked && !options.some(({ path }) => path === asked)) {
    options.push({ path: asked, label: decoded(leafOf(asked)) });
  }
  return options;
}

/** The top-level folders that the person may make something in, with the folders inside. */
export function availableFolderTree(
  folders: readonly FolderEntry[],
  accessible: readonly AccessibleFolder[],
): CreatableFolder[] {
  const records = new Map(accessible.map((folder) => [folder.path, folder]));
  return folders.flatMap((folder) => {
    const { path, name, tree } = folder;
    const record = records.get(path);
    if (!record || !mayCreateIn(record)) return [];
    const isShared = record.accessSource === 'folder_member' && !record.viewerIsWorkspaceMember;
    const sight = isShared ? undefined : sightOf(folder);
    return [{ name, path, isShared, sight, children: foldersOf(tree, path) }];
  });
}

/** The scope of the folder that something goes into; null for the workspace itself. */
export function parentAccessScope(
  targetFolder: string,
  accessible: readonly AccessibleFolder[],
): AccessScope | null {
  const target = tidyPath(targetFolder);
  if (!target.includes('/')) return null;
  return accessible.find(({ path }) => path === target)?.accessScope ?? null;
}

/** The place as a dialog names it: "Workspace / Trips/Rome". */
export function destinationLabel(folder: string, rootLabel: string): string {
  const below = folder.split('/').filter(Boolean).slice(1).map(decoded).join('/');
  return below ? `${rootLabel} / ${below}` : rootLabel;
}

function mayCreateIn({ permissions, effectiveRole }: AccessibleFolder): boolean {
  return permissions.create === true || effectiveRole === 'OWNER' || effectiveRole === 'EDITOR';
}

function foldersOf(nodes: readonly TreeNode[], parent: string): DestinationNode[] {
  return nodes
    .filter(({ type }) => type === 'folder')
    .map(({ name, path = `${parent}/${name}`, children }) => ({
      name,
      path,
      children: foldersOf(children ?? [], path),
    }));
}
