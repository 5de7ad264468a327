// The rows of the trash. What was deleted lies in a wrapper that keeps the single chain of folders above it; a row
// tells of the deleted item itself, not of its wrapper.

import { originalSegments, segmentsOf, tidyPath } from '#shared/files/drive-path.ts';
import { kindOf } from '#shared/files/file-kind.ts';
import { stripTrashWrapper, TRASH_FOLDER, trashedAt } from '#shared/files/trash-wrapper.ts';
import type { TreeNode } from '#shared/files/tree-node.ts';
import { type DriveItem, itemFromNode } from './drive-item.ts';
import { toEpochMs } from './folder-entry.ts';
import { type DriveTreeInput, findFolderNode } from './listings.ts';
import { visibleChildren } from './visible-files.ts';

export interface TrashEntry {
  type: DriveItem['type'];
  trashedPath: string;
}

const DEEPEST_CHAIN = 32;
const NOTHING: readonly TreeNode[] = [];

/** What was deleted, newest first. */
export function listTrash(input: DriveTreeInput): DriveItem[] {
  const nodes = visibleChildren(trashNodes(input), true).toSorted(
    (a, b) => trashedAt(b.name) - trashedAt(a.name),
  );
  return nodes.map((node) => {
    const parent = `${input.wsSlug}/${TRASH_FOLDER}`;
    return describeTrashRow(itemFromNode(node, parent, { source: 'mine', showAll: input.showAll }), input);
  });
}

/** Turns the item of a wrapper into the row of what it holds. */
export function describeTrashRow(item: DriveItem, input: DriveTreeInput): DriveItem {
  const row = { ...item, name: stripTrashWrapper(item.name) };
  row.updatedAt ??= toEpochMs(wrapperNode(input, item.path)?.updatedAt);
  const entry = describeTrashEntry(input, item.path);
  if (!entry) return row;
  const isFile = entry.type === 'file';
  return {
    ...row,
    ...entry,
    kind: kindOf({ name: segmentsOf(entry.trashedPath).at(-1) ?? '', type: entry.type }),
    childCount: isFile ? 0 : row.childCount,
    isFolderHome: false,
    isWorkspaceHome: false,
  };
}

/** Follows a wrapper's single chain of folders down to what was deleted. */
export function describeTrashEntry(input: DriveTreeInput, wrapperPath: string): TrashEntry | null {
  let node = wrapperNode(input, wrapperPath);
  let path = wrapperPath;
  for (let depth = 0; node && depth < DEEPEST_CHAIN; depth++) {
    const trashedPath = originalSegments(path).join('/');
    if (node.type === 'file') return { type: 'file', trashedPath };
    const children = visibleChildren(node.children, true);
    const only = children.length === 1 ? children[0]! : null;
    const isGone = liveFolderExists(input, trashedPath) === false;
    if (!only || (isGone && only.type === 'folder')) return { type: 'folder', trashedPath };
    path = only.path || `${path}/${only.name}`;
    node = only;
  }
  return null;
}

/** Is the folder still in its place? Undefined while what would tell isn't loaded. */
export function liveFolderExists(input: DriveTreeInput, path: string): boolean | undefined {
  const segments = segmentsOf(path);
  if (segments.length <= 1) return true;
  const tidy = segments.join('/');
  if (segments.length === 2) {
    const folders = input.folders.filter((folder) => folder.name !== TRASH_FOLDER);
    if (folders.some((folder) => tidyPath(folder.path) === tidy)) return true;
    return input.folders.length > 0 ? false : undefined;
  }
  if (findFolderNode(input, tidy)) return true;
  const parent = findFolderNode(input, segments.slice(0, -1).join('/'));
  const siblings = parent?.node ? parent.node.children : parent?.folder.tree;
  return siblings?.length ? false : undefined;
}

/** By their paths, for each list of them: a trash may hold thousands, and each row asks for its own. */
const wrappers = new WeakMap<readonly TreeNode[], ReadonlyMap<string, TreeNode>>();

function wrapperNode(input: DriveTreeInput, path: string): TreeNode | undefined {
  const nodes = trashNodes(input);
  const parent = `${input.wsSlug}/${TRASH_FOLDER}`;
  const known =
    wrappers.get(nodes) ??
    new Map(nodes.map((node) => [tidyPath(node.path || `${parent}/${node.name}`), node]));
  wrappers.set(nodes, known);
  return known.get(tidyPath(path));
}

function trashNodes(input: DriveTreeInput): readonly TreeNode[] {
  return input.folders.find((folder) => folder.name === TRASH_FOLDER)?.tree ?? NOTHING;
}
