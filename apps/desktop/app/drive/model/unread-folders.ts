// Folders of which nobody knows yet what they hold: the list of a very large workspace has no room for it. They are neither empty nor
// without a folder that isn't found in them, until somebody has looked.
import { isInside, segmentsOf } from '#shared/files/drive-path.ts';
import type { TreeNode } from '#shared/files/tree-node.ts';
import type { FolderEntry } from './folder-entry.ts';

/** A top-level folder, or a shared one. */
type Top = Pick<FolderEntry, 'path' | 'isUnread'> & { tree: readonly TreeNode[] };

/** The folder to look into before anybody can tell what is at a path: that itself, or one around it. Null when it is known. */
export function unreadAt({ folders }: { folders: readonly Top[] }, path: string): string | null {
  const top = folders.find((folder) => isInside(path, folder.path));
  if (!top || top.isUnread) return top?.path ?? null;
  let nodes: readonly TreeNode[] = top.tree;
  let place = top.path;
  for (const name of segmentsOf(path.slice(top.path.length))) {
    const folder = nodes.find((node) => node.type === 'folder' && node.name === name);
    if (!folder) return null;
    place += `/${name}`;
    if (!folder.children) return place;
    nodes = folder.children;
  }
  return null;
}

/** All of them below a folder. */
export function unreadIn(nodes: readonly TreeNode[], folder: string): string[] {
  const found: string[] = [];
  const look = (level: readonly TreeNode[], above: string): void => {
    for (const { type, name, path = `${above}/${name}`, children } of level) {
      if (children) look(children, path);
      else if (type === 'folder') found.push(path);
    }
  };
  look(nodes, folder);
  return found;
}

/** A top-level folder with what it holds, or without when nobody knows. */
export function withTree<Folder extends Top>(folder: Folder, tree: readonly TreeNode[] | undefined): Folder {
  const { isUnread: _, ...entry } = folder;
  return (tree ? { ...entry, tree } : { ...entry, tree: [], isUnread: true }) as unknown as Folder;
}

/** The folders with what was found in one of them, wherever that is. */
export function withListOf<Folder extends Top>(
  folders: readonly Folder[],
  path: string,
  change: (before: readonly TreeNode[] | undefined) => readonly TreeNode[],
): readonly Folder[] {
  const inLevel = (level: readonly TreeNode[], above: string): readonly TreeNode[] => {
    const at = level.findIndex(({ type, name }) => type === 'folder' && isInside(path, `${above}/${name}`));
    const folder = level[at];
    if (!folder) return level;
    const place = `${above}/${folder.name}`;
    const children =
      place === path ? change(folder.children) : folder.children && inLevel(folder.children, place);
    return children === folder.children
      ? level
      : level.with(at, { ...folder, children: children as TreeNode[] });
  };
  const at = folders.findIndex((folder) => isInside(path, folder.path));
  const top = folders[at];
  if (!top) return folders;
  const before = top.isUnread ? undefined : top.tree;
  const tree = top.path === path ? change(before) : before && inLevel(before, top.path);
  return tree === before ? folders : folders.with(at, withTree(top, tree));
}
