// The rows that a tree shows, in one flat list: every row is as high as the next, so that a list of any length is drawn
// in part and walked by the keyboard.
import { isSystemPath } from '#shared/files/drive-path.ts';
import { TRASH_FOLDER } from '#shared/files/trash-wrapper.ts';
import type { ItemPermissions, TreeNode } from '#shared/files/tree-node.ts';
import type { FolderEntry } from '../../model/folder-entry.ts';
import { inParts, STEP, sorted, type Work } from '../../model/in-slices.ts';
import { onlyPageIn } from '../../model/page-folder.ts';
import { visibleChildren } from '../../model/visible-files.ts';

/** What a row shows. Folder roots and shared items know more of themselves than the nodes below them. */
export interface TreeEntry extends TreeNode {
  /** In place of the name. */
  label?: string;
  visibility?: string;
  accessScope?: FolderEntry['accessScope'];
  memberCount?: number;
  /** The repository that the folder is tied to. */
  github?: unknown;
}

export interface TreeRow {
  entry: TreeEntry;
  path: string;
  /** 0 at the top. */
  depth: number;
  /** Counted from 1, among so many. */
  place: number;
  siblings: number;
  /** Its own, else its folder's. */
  permissions: Partial<ItemPermissions>;
  /** What a click opens: the file, or the page that a folder is there for. Null for a folder that opens in the tree. */
  file: { path: string; node: TreeNode } | null;
  isExpanded: boolean;
}

/** How a tree is looked at. It remembers each level that it has put in order. */
export interface TreeView {
  /** Readable names, no supporting files, and a page in place of the folder that is there for it. */
  simplified: boolean;
  inOrder(entries: readonly TreeEntry[]): Work<readonly TreeEntry[]>;
}

export function treeView(compare: (a: TreeEntry, b: TreeEntry) => number, simplified: boolean): TreeView {
  const levels = new WeakMap<readonly TreeEntry[], readonly TreeEntry[]>();
  return {
    simplified,
    *inOrder(entries) {
      const known = levels.get(entries);
      if (known) return known;
      const level = yield* sorted(
        yield* inParts(entries, (part) => visibleChildren(part, !simplified)),
        compare,
      );
      levels.set(entries, level);
      return level;
    },
  };
}

/** `top` lies in the folder `parent`, unless its entries have paths of their own. */
export function* treeRows(
  top: readonly TreeEntry[],
  parent: string,
  expanded: ReadonlySet<string>,
  view: TreeView,
): Work<TreeRow[]> {
  const rows: TreeRow[] = [];
  function* add(
    entries: readonly TreeEntry[],
    above: Pick<TreeRow, 'path' | 'depth' | 'permissions'>,
  ): Work<void> {
    const level = yield* view.inOrder(entries);
    for (const [at, entry] of level.entries()) {
      const path = entry.path || `${above.path}/${entry.name}`;
      const file = fileOf(entry, path, view.simplified);
      const row: TreeRow = {
        entry,
        path,
        depth: above.depth + 1,
        place: at + 1,
        siblings: level.length,
        permissions: entry.permissions ?? above.permissions,
        file,
        isExpanded: !file && expanded.has(path),
      };
      if (rows.push(row) % STEP === 0) yield;
      if (row.isExpanded) yield* add(entry.children ?? [], row);
    }
  }
  yield* add(top, { path: parent, depth: -1, permissions: {} });
  return rows;
}

/** The top level of a workspace, without the system's own folders. */
export function topEntries(folders: readonly FolderEntry[], rootFiles: readonly TreeNode[]): TreeEntry[] {
  const own = folders.filter(({ name, path }) => name !== TRASH_FOLDER && !isSystemPath(path, name));
  return [...own.map(rootEntry), ...rootFiles];
}

const roots = new WeakMap<FolderEntry, TreeEntry>();

/** The same entry as long as the folder is the same, so that its row is not drawn again. */
function rootEntry(folder: FolderEntry): TreeEntry {
  const { tree, isUnread, effectiveRole, ...facts } = folder;
  const entry = roots.get(folder) ?? {
    ...facts,
    type: 'folder',
    children: isUnread ? undefined : tree,
    effectiveRole: effectiveRole ?? undefined,
  };
  roots.set(folder, entry);
  return entry;
}

function fileOf(entry: TreeEntry, path: string, simplified: boolean): TreeRow['file'] {
  if (entry.type === 'file') return { path, node: entry };
  const page = simplified ? onlyPageIn(entry.children) : null;
  return page && { path: page.path || `${path}/${page.name}`, node: page };
}
