// Whether something of an item can be seen on the web, as far as the lists know.
import { isInside } from '#shared/files/drive-path.ts';
import type { TreeNode } from '#shared/files/tree-node.ts';
import type { WorkspaceFolders } from './folders-cache.ts';

export function isOnWeb({ folders, workspaceRootFiles }: WorkspaceFolders, path: string): boolean {
  const isSeen = (nodes: readonly TreeNode[], parent: string): boolean =>
    nodes.some(({ name, path: own, publishStatus, children = [] }) => {
      const at = own ?? `${parent}/${name}`;
      if (isInside(at, path)) return publishStatus?.startsWith('PUBLISHED') || isSeen(children, at);
      return isInside(path, at) && isSeen(children, at);
    });
  return (
    isSeen(workspaceRootFiles, path.split('/')[0]!) ||
    folders.some(
      (folder) =>
        (isInside(folder.path, path) || isInside(path, folder.path)) && isSeen(folder.tree, folder.path),
    )
  );
}
