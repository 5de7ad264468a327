// Takes a deleted item out of the loaded trees of shared folders. What doesn't change stays the same object, so that
// screens which compare by identity have nothing to draw.
import { isInside, tidyPath } from '#shared/files/drive-path.ts';
import type { TreeNode } from '#shared/files/tree-node.ts';

/** By the path of each shared root. */
export type SharedTrees = ReadonlyMap<string, readonly TreeNode[]>;

export function pruneSharedTrees(trees: SharedTrees, path: string): SharedTrees {
  const gone = tidyPath(path);
  if (!gone) return trees;
  let left: Map<string, readonly TreeNode[]> | null = null;
  for (const [root, tree] of trees) {
    const place = tidyPath(root);
    if (!isInside(gone, place)) continue;
    if (place === gone) {
      left ??= new Map(trees);
      left.delete(root);
      continue;
    }
    const { nodes, changed } = prune(tree ?? [], place, gone);
    if (changed) (left ??= new Map(trees)).set(root, nodes);
  }
  return left ?? trees;
}

export function prune(
  nodes: readonly TreeNode[],
  parentPath: string,
  gone: string,
): { nodes: readonly TreeNode[]; changed: boolean } {
  let changed = false;
  const left = nodes.flatMap((node): TreeNode[] => {
    const path = tidyPath(node.path || (node.name ? `${parentPath}/${node.name}` : ''));
    if (path && path === gone) {
      changed = true;
      return [];
    }
    if (!node.children) return [node];
    const below = prune(node.children, path || parentPath, gone);
    if (!below.changed) return [node];
    changed = true;
    return [{ ...node, children: [...below.nodes] }];
  });
  return changed ? { nodes: left, changed } : { nodes, changed };
}
