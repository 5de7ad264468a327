// The loaded workspace as one flat list that can be searched while a person types.

import { isHtmlName, isMainPageName, segmentsOf } from '#shared/files/drive-path.ts';
import { TRASH_FOLDER } from '#shared/files/trash-wrapper.ts';
import type { TreeNode } from '#shared/files/tree-node.ts';
import { searchedLetters } from '#shared/text/searched-name.ts';
import type { Translate } from '../../core/words/translate.ts';
import type { FolderEntry } from '../model/folder-entry.ts';
import { STEP, type Work } from '../model/in-slices.ts';
import { pageNameForPath } from '../model/page-names.ts';
import { isSupportingFile } from '../model/visible-files.ts';

export interface SearchableItem {
  /** Each path is listed once. */
  path: string;
  name: string;
  /** What people read; a query is held against it first. */
  label: string;
  /** The folders around the item, "Trips / Japan"; empty at the top. */
  folderLabel: string;
  type: 'file' | 'folder';
  readOnly: boolean;
  /** Folded text that finds the item: its label, then what is around it. */
  haystack: string;
  /** 1 at the root and directly in a top-level folder. */
  depth: number;
  thumbnailUrl?: string;
}

type SearchedFolder = Pick<FolderEntry, 'name' | 'path' | 'tree'> & { readOnly?: boolean };

/** Everything inside the top-level folders, which are no items themselves, and before it the root's files. The work may pause. */
export function* collectSearchableItems(
  folders: readonly SearchedFolder[],
  rootFiles: readonly TreeNode[],
  showAll: boolean,
  t: Translate,
): Work<SearchableItem[]> {
  const items: SearchableItem[] = [];
  const listed = new Set<string>();

  /** The folders below the workspace, put together once for all that lies in them. */
  const trails = new Map<string, string>();
  const trailOf = (folder: string): string => {
    const known = trails.get(folder);
    if (known !== undefined) return known;
    const trail = segmentsOf(folder).slice(1).join(' / ');
    trails.set(folder, trail);
    return trail;
  };

  const add = (node: TreeNode, path: string, depth: number, readOnly: boolean): void => {
    if (!path || listed.has(path)) return;
    const isFolder = node.type === 'folder';
    if (!isFolder && !showAll && (node.name.startsWith('.') || isSupportingFile(node.name))) return;
    listed.add(path);
    const trail = trailOf(path.slice(0, path.lastIndexOf('/')));
    const { name } = node;
    if (isFolder) {
      const haystack = searchedLetters(`${name}\n${trail}`);
      items.push({ path, name, label: name, folderLabel: trail, type: 'folder', readOnly, haystack, depth });
      return;
    }
    const label = pageNameForPath(path, t) || name;
    items.push({
      path,
      name,
      label,
      // A main page is called after its folder already.
      folderLabel: isMainPageName(name) ? trail.slice(0, Math.max(0, trail.lastIndexOf(' / '))) : trail,
      type: 'file',
      readOnly,
      haystack: searchedLetters(`${label}\n${name}\n${trail}`),
      depth,
      thumbnailUrl: node.thumbnailUrl || undefined,
    });
  };
  let seen = 0;
  function* walk(nodes: readonly TreeNode[], parent: string, depth: number, readOnly: boolean): Work<void> {
    for (const node of nodes) {
      if (node.name === TRASH_FOLDER) continue;
      const path = node.path || (parent && `${parent}/${node.name}`);
      add(node, path, depth, readOnly);
      if (++seen % STEP === 0) yield;
      if (node.children) yield* walk(node.children, path, depth + 1, readOnly);
    }
  }

  yield* walk(rootFiles, '', 1, false);
  for (const folder of folders) {
    if (folder.name !== TRASH_FOLDER) yield* walk(folder.tree, folder.path, 1, folder.readOnly === true);
  }
  return items;
}

export function isPageItem(item: SearchableItem): boolean {
  return item.type === 'file' && isHtmlName(item.name);
}
