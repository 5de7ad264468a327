// What lies in the folders that others share with the person, as far as they have looked into them.
import { isInside } from '#shared/files/drive-path.ts';
import type { TreeNode } from '#shared/files/tree-node.ts';
import { createStore } from '../../../core/store.ts';
import type { SharedTrees } from '../../../drive/files/trash/shared-trees.ts';
import { unreadAt, withListOf } from '../../../drive/model/unread-folders.ts';
import { keptNodes } from './kept-nodes.ts';

/** By the path of each shared root. */
export const loadedSharedTrees = createStore<SharedTrees>(new Map());

/** The loaded ones that hold the item, or lie in it. */
export function sharesAround(path: string): string[] {
  return [...loadedSharedTrees.get().keys()].filter((root) => isInside(path, root) || isInside(root, path));
}

/** Never fails: what was read before stays then. */
export async function readShareAgain(root: string, path: string): Promise<void> {
  const tree = await readShare(root, path).catch(() => null);
  if (tree && loadedSharedTrees.get().has(root)) keepShare(root, tree);
}

/** What a shared folder holds. Where its own list had no room for the folder at `path`, that is read, too. Null when it is closed; fails when it can't be read. */
export async function readShare(root: string, path = root): Promise<readonly TreeNode[] | null> {
  let tree: readonly TreeNode[] | null = null;
  for (let folder: string | null = root; folder; ) {
    const answer = await window.veskarune.importFolder(folder);
    const list = answer?.success && answer.tree;
    if (!list && !tree && !CLOSED.includes(answer?.status)) throw new Error(`not read: ${answer?.status}`);
    if (!list) return tree;
    tree = tree ? withListOf([{ path: root, tree }], folder, () => list)[0]!.tree : list;
    const next = unreadAt({ folders: [{ path: root, tree }] }, path);
    folder = next === folder ? null : next;
  }
  return tree;
}

const CLOSED: readonly unknown[] = [403, 404];

export function keepShare(root: string, tree: readonly TreeNode[]): void {
  loadedSharedTrees.update((trees) => new Map(trees).set(root, keptNodes(trees.get(root) ?? [], tree)));
}

/** Whether nobody knows yet what a folder holds in the shared one. */
export function isUnreadIn(root: string, path: string): boolean {
  return unreadAt({ folders: [{ path: root, tree: loadedSharedTrees.get().get(root) ?? [] }] }, path) !== null;
}
