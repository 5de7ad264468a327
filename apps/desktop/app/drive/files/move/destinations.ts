// The folders that something can be moved, copied or saved to, as trees below the workspace.

import { isSystemPath, leafOf } from '#shared/files/drive-path.ts';
import { TRASH_FOLDER } from '#shared/files/trash-wrapper.ts';
import type { TreeNode } from '#shared/files/tree-node.ts';
import { decoded } from '#shared/text/decoded.ts';
import type { FolderEntry } from '../../model/folder-entry.ts';
import { type FolderPlace, MEDIA_FOLDER, sightOf } from '../../model/page-folder.ts';

export interface DestinationNode {
  path: string;
  name: string;
  children?: DestinationNode[];
  /** The folder has a name and is yet to be made. */
  pending?: boolean;
  sight?: FolderPlace['sight'];
}

/** The workspace's own root is null; a folder is its path. */
export type DestinationPlace = string | null;

/** Folders below `root`, without what moves: nothing can go into itself. */
export function moveDestinations(
  folders: readonly FolderPlace[],
  root: string,
  moving: readonly string[],
): DestinationNode[] {
  const barred = new Set(moving);
  const byParent = Map.groupBy(
    folders.filter(({ path }) => !barred.has(path)),
    ({ parentPath }) => parentPath,
  );
  // A barred folder takes all below it along, since nothing leads there.
  const below = (parent: string): DestinationNode[] =>
    (byParent.get(parent) ?? []).map(({ path, name, sight }) => ({ path, name, sight, children: below(path) }));
  return below(root);
}

export function copyDestinationTree(folders: readonly FolderEntry[]): DestinationNode[] {
  return folders.flatMap((folder) => {
    const { path, name, tree } = folder;
    const place = bare(path);
    if (isInternalFolderName(name) || isInternalFolderName(leafOf(place) || name)) return [];
    return [{ ...node(place, name, tree), sight: sightOf(folder) }];
  });
}

/** The name to show for a destination. */
export function destinationName(tree: readonly DestinationNode[], path: string): string {
  const place = bare(path);
  return findDestination(tree, place)?.name ?? (decoded(leafOf(place)) || place);
}

export function findDestination(tree: readonly DestinationNode[], path: string): DestinationNode | undefined {
  return trailTo(tree, path)?.at(-1);
}

/** The nodes from the top down to a path; undefined when it isn't there. */
export function trailTo(tree: readonly DestinationNode[], path: string): DestinationNode[] | undefined {
  const wanted = bare(path);
  for (const folder of tree) {
    const place = bare(folder.path);
    if (place === wanted) return [folder];
    const below = wanted.startsWith(`${place}/`) && trailTo(folder.children ?? [], wanted);
    if (below) return [folder, ...below];
  }
  return undefined;
}

/** The system's own folders, and the pictures and recordings of a folder's pages. */
function isInternalFolderName(name: string): boolean {
  return name === TRASH_FOLDER || name === MEDIA_FOLDER || isSystemPath('', name);
}

function node(path: string, name: string, tree: readonly TreeNode[] | undefined): DestinationNode {
  const children = (tree ?? [])
    .filter((child) => child.type === 'folder' && child.path && !isInternalFolderName(child.name))
    .map((child) => node(bare(child.path!), child.name, child.children));
  return { path, name: decoded(name), ...(children.length > 0 ? { children } : {}) };
}

function bare(path: string): string {
  return path.replace(/\/+$/, '');
}
