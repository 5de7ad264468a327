// Changes of one node in a loaded tree, without loading it again. Nothing given is changed: what a change does not
// touch stays the same objects.
import type { TreeNode } from '#shared/files/tree-node.ts';

/** Puts a node under its parent. A path that is there already, and a parent that isn't loaded, change nothing. */
export function insertNodeInTree(
  nodes: readonly TreeNode[],
  parentPath: string,
  levelPath: string,
  node: TreeNode,
): readonly TreeNode[] {
  const [parent, level] = [bare(parentPath), bare(levelPath)];
  if (parent === level) {
    return nodes.some(({ path }) => path === node.path) ? nodes : [...nodes, node].sort(inTreeOrder);
  }
  return nodes.map((folder) => {
    const path = bare(folder.path || `${level}/${folder.name}`);
    const isOnTheWay = folder.type === 'folder' && folder.children && `${parent}/`.startsWith(`${path}/`);
    if (!isOnTheWay) return folder;
    return { ...folder, children: [...insertNodeInTree(folder.children!, parent, path, node)] };
  });
}

/** Takes a path out of a tree, wherever it stands. */
export function removeNodeFromTree(nodes: readonly TreeNode[], path: string): TreeNode[] {
  const gone = bare(path);
  return nodes
    .filter((node) => bare(node.path ?? '') !== gone)
    .map((node) =>
      node.type === 'folder' && node.children
        ? { ...node, children: removeNodeFromTree(node.children, gone) }
        : node,
    );
}

/** Made for the first two names: the browser takes milliseconds for it, and the first screen needs none. */
let names: Intl.Collator | undefined;

function inTreeOrder(a: TreeNode, b: TreeNode): number {
  const byKind = Number(b.type === 'folder') - Number(a.type === 'folder');
  if (byKind) return byKind;
  names ??= new Intl.Collator();
  return names.compare(a.name, b.name);
}

function bare(path: string): string {
  return path.replace(/\/+$/, '');
}
