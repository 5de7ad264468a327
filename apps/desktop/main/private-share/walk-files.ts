// Every file below a folder of the workspace.
import type { TreeNode } from '#shared/files/tree-node.ts';
import type { LocalStore } from '../workspace/local-store.ts';

const DEPTH = 32;
const MAX_WALK = 20_000;

export async function walkFiles(store: LocalStore, folder: string): Promise<string[]> {
  const below = (nodes: readonly TreeNode[]): string[] =>
    nodes.flatMap((node) => (node.type === 'folder' ? below(node.children ?? []) : store.relOf(node.path)));
  return below(await store.list(folder, DEPTH, MAX_WALK));
}
