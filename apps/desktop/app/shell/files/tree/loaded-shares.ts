// What lies in the folders that others share with the person, as far as they have looked into them.
import { isInside } from '#shared/files/drive-path.ts';
import { createStore } from '../../../core/store.ts';
import type { SharedTrees } from '../../../drive/files/trash/shared-trees.ts';

/** By the path of each shared root. */
export const loadedSharedTrees = createStore<SharedTrees>(new Map());

/** The loaded ones that hold the item, or lie in it. */
export function sharesAround(path: string): string[] {
  return [...loadedSharedTrees.get().keys()].filter((root) => isInside(path, root) || isInside(root, path));
}

/** Never fails: what was read before stays then. */
export async function readShareAgain(root: string): Promise<void> {
  const answer = await window.veskarune.importFolder(root).catch(() => null);
  const tree = answer?.success && answer.tree;
  if (tree) loadedSharedTrees.update((trees) => (trees.has(root) ? new Map(trees).set(root, tree) : trees));
}
