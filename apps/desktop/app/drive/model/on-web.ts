// Whether something of these items can be seen on the web, as far as the lists know.
import { isInside, tidyPath } from '#shared/files/drive-path.ts';
import type { TreeNode } from '#shared/files/tree-node.ts';
import type { WorkspaceFolders } from './folders-cache.ts';

export function isOnWeb(tree: WorkspaceFolders, paths: readonly string[]): boolean {
  return !partsOnWeb(tree, paths).next().done;
}

/** Those of the items of which something can be seen there. None of them lies in another one. */
export function itemsOnWeb(tree: WorkspaceFolders, paths: readonly string[]): Set<string> {
  return new Set(partsOnWeb(tree, paths));
}

/** Each item is looked at once, however many are chosen of a large workspace. */
function* partsOnWeb(
  { folders, workspaceRootFiles }: WorkspaceFolders,
  paths: readonly string[],
): Generator<string> {
  const chosen = new Map(paths.map((path) => [tidyPath(path), path]));
  function* seenIn(nodes: readonly TreeNode[], parent: string, around?: string): Generator<string> {
    for (const { name, path = `${parent}/${name}`, publishStatus, children } of nodes) {
      const item = around ?? chosen.get(tidyPath(path));
      if (item !== undefined && publishStatus?.startsWith('PUBLISHED')) yield item;
      if (children?.length) yield* seenIn(children, path, item);
    }
  }
  yield* seenIn(workspaceRootFiles, paths[0]?.split('/')[0] ?? '');
  for (const { path, tree } of folders) {
    yield* seenIn(
      tree,
      path,
      paths.find((one) => isInside(path, one)),
    );
  }
}
