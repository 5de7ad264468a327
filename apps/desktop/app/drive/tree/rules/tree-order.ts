// The order of a folder's children in the tree. Folders and files stand among each other.
import { parentOf } from '#shared/files/drive-path.ts';
import { TRASH_FOLDER } from '#shared/files/trash-wrapper.ts';
import type { TreeNode } from '#shared/files/tree-node.ts';
import { toEpochMs } from '../../model/folder-entry.ts';
import { compareNames } from '../../model/listings.ts';
import type { LastOpened } from '../../places/last-opened.ts';

export const TREE_SORT_MODES = ['name-asc', 'name-desc', 'recent', 'oldest'] as const;

export type TreeSortMode = (typeof TREE_SORT_MODES)[number];

type Entry = Partial<Pick<TreeNode, 'name' | 'path' | 'updatedAt'>>;

/** Names that begin with a dot come last and ascending in every mode, the trash last of all. */
export function makeTreeComparator(mode: string, opened: LastOpened = {}): (a: Entry, b: Entry) => number {
  const used = withFolders(opened);
  /** When the entry was changed, or it or something in it opened, whichever came last. */
  const recencyKey = ({ path = '', updatedAt }: Entry) =>
    Math.max(toEpochMs(updatedAt) ?? 0, used.get(path) ?? 0);
  return (a, b) => {
    const [first, second] = [a.name ?? '', b.name ?? ''];
    if (rankOf(first) > 0 || rankOf(second) > 0)
      return rankOf(first) - rankOf(second) || compareNames(first, second);
    if (mode === 'name-asc') return compareNames(first, second);
    if (mode === 'name-desc') return compareNames(second, first);
    return (recencyKey(a) - recencyKey(b)) * (mode === 'oldest' ? 1 : -1) || compareNames(first, second);
  };
}

function rankOf(name: string): number {
  if (name === TRASH_FOLDER) return 2;
  return name.startsWith('.') ? 1 : 0;
}

function withFolders(opened: LastOpened): ReadonlyMap<string, number> {
  const used = new Map<string, number>();
  for (const [path, time] of Object.entries(opened)) {
    for (let at = path; at; at = parentOf(at)) used.set(at, Math.max(time, used.get(at) ?? 0));
  }
  return used;
}
