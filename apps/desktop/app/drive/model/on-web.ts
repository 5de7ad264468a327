// Whether something of these items can be seen on the web, as far as the lists know.
import { isInside, tidyPath } from '#shared/files/drive-path.ts';
import type { TreeNode } from '#shared/files/tree-node.ts';
import type { WorkspaceFolders } from './folders-cache.ts';

export function isOnWeb({ folders, workspaceRootFiles }: WorkspaceFolders, paths: readonly string[]): boolean {
  const chosen = new Set(paths.map(tidyPath));
  // Each item is looked at once, however many are chosen of a large workspace.
  const isSeen = (nodes: readonly TreeNode[], parent: string, isWithin: boolean): boolean =>
    nodes.some(({ name, path = `${parent}/${name}`, publishStatus, children = [] }) => {
      const isMeant = isWithin || chosen.has(tidyPath(path));
      return (isMeant && publishStatus?.startsWith('PUBLISHED')) || isSeen(children, path, isMeant);
    });
  return (
    isSeen(workspaceRootFiles, paths[0]?.split('/')[0] ?? '', false) ||
    folders.some(({ path, tree }) =>
      isSeen(
        tree,
        path,
        paths.some((one) => isInside(path, one)),
      ),
    )
  );
}
