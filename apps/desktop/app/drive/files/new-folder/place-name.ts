// How dialogs name the place that something new goes to, also when that place is yet to be made.
import { leafOf, segmentsOf } from '#shared/files/drive-path.ts';
import { type DestinationNode, destinationName } from '../move/destinations.ts';

/** A folder that has a name and a place and is not made yet. */
export interface PendingFolder {
  path: string;
  name: string;
  /** The folder that it is to go in. */
  parent: string;
}

/** The workspace itself is named by `rootLabel`. */
export function placeName(path: string, tree: readonly DestinationNode[], rootLabel: string): string {
  return segmentsOf(path).length <= 1 ? rootLabel : destinationName(tree, path);
}

/** The tree with the pending folder first among the children of its parent. */
export function withPending(
  tree: readonly DestinationNode[],
  rootPath: string,
  pending: PendingFolder | null | undefined,
): readonly DestinationNode[] {
  if (!pending) return tree;
  const { path, parent } = pending;
  const folder: DestinationNode = { path, name: pending.name || leafOf(path), pending: true };
  const below = (nodes: readonly DestinationNode[]): DestinationNode[] =>
    nodes.map((node) => {
      if (node.path === parent) return { ...node, children: [folder, ...below(node.children ?? [])] };
      return node.children ? { ...node, children: below(node.children) } : node;
    });
  return parent === rootPath ? [folder, ...below(tree)] : below(tree);
}
