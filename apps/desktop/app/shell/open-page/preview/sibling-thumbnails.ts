// The pages beside the open one that have no thumbnail yet. Whoever leaves the page sees their folder next, so they are
// the first to get one; no picture is taken while somebody writes.
import { isHtmlName, parentOf } from '#shared/files/drive-path.ts';
import type { TreeNode } from '#shared/files/tree-node.ts';
import { createStore } from '../../../core/store.ts';
import { folderTree } from '../../files/tree/folder-tree.ts';

export const siblingsWithoutThumbnail = createStore<readonly string[]>([]);

/** For the moment when the page's frame is ready. */
export function noteSiblings(openPath: string): void {
  const { folders, workspaceRootFiles } = folderTree.get();
  const nodes = [...folders.flatMap(({ tree }) => tree), ...workspaceRootFiles];
  siblingsWithoutThumbnail.set(siblingPages(nodes, openPath, parentOf(openPath)));
}

/** In the order of the tree. */
export function siblingPages(nodes: readonly TreeNode[], openPath: string, folder: string): string[] {
  return nodes.flatMap(({ type, children = [], path = '', thumbnailUrl }) => {
    if (type === 'folder') return siblingPages(children, openPath, folder);
    return isHtmlName(path) && path !== openPath && parentOf(path) === folder && !thumbnailUrl ? path : [];
  });
}
