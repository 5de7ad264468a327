// The listings of a workspace, made from its loaded folder tree. Nothing here fetches, and nothing given is changed.

import { isMainPageName, isSystemPath, segmentsOf, tidyPath } from '#shared/files/drive-path.ts';
import { TRASH_FOLDER } from '#shared/files/trash-wrapper.ts';
import type { TreeNode } from '#shared/files/tree-node.ts';
import { type DriveItem, itemFromFolder, itemFromNode } from './drive-item.ts';
import type { FolderEntry } from './folder-entry.ts';
import { atOnce, inParts, type Work } from './in-slices.ts';
import type { SharedFolderRecord } from './shared-listings.ts';
import { visibleChildren } from './visible-files.ts';

export interface DriveTreeInput {
  wsSlug: string;
  folders: readonly FolderEntry[];
  rootFiles: readonly TreeNode[];
  /** Also lists dot-files and files that only serve pages. */
  showAll: boolean;
  sharedRoots: readonly SharedFolderRecord[];
  sharedTrees: ReadonlyMap<string, readonly TreeNode[]>;
}

export interface FoundFolder {
  folder: FolderEntry;
  /** Absent when the path is the top-level folder itself. */
  node?: TreeNode;
}

export type SortKey = 'name' | 'updated' | 'created';

/** Finds a folder of the workspace by its path. */
export function findFolderNode(input: DriveTreeInput, path: string): FoundFolder | null {
  if (!path) return null;
  const folder =
    input.folders.find((entry) => entry.path === path) ??
    input.folders.find((entry) => path.startsWith(`${entry.path}/`));
  if (!folder) return null;
  let node: TreeNode | undefined;
  for (const segment of segmentsOf(path.slice(folder.path.length))) {
    const level: readonly TreeNode[] = node ? (node.children ?? []) : folder.tree;
    node = level.find((child) => child.type === 'folder' && child.name === segment);
    if (!node) return null;
  }
  return { folder, node };
}

/** What a folder holds; no path, or the workspace's slug, is the root. */
export function listChildren(input: DriveTreeInput, path?: string | null): DriveItem[] {
  return atOnce(listingChildren(input, path));
}

/** The same, as work that may pause. */
export function* listingChildren(input: DriveTreeInput, path?: string | null): Work<DriveItem[]> {
  const { wsSlug, showAll } = input;
  if (!path || tidyPath(path) === wsSlug) {
    const folders = yield* inParts(input.folders, (part) =>
      openFolders({ ...input, folders: part }).map((folder) => itemFromFolder(folder, wsSlug, showAll)),
    );
    return folders.concat(yield* inParts(input.rootFiles, (rootFiles) => rootPages({ ...input, rootFiles })));
  }
  const found = findFolderNode(input, path);
  if (!found) return [];
  const inherited = found.node?.permissions ?? found.folder.permissions;
  const itemOf = (child: TreeNode): DriveItem => {
    const item = itemFromNode(child, path, { source: 'mine', showAll });
    return inherited && Object.keys(item.permissions).length === 0 ? { ...item, permissions: inherited } : item;
  };
  const children = found.node ? (found.node.children ?? []) : found.folder.tree;
  return yield* inParts(children, (part) => visibleChildren(part, showAll).map(itemOf));
}

/** Every file of the workspace, in tree order. */
export function allPages(input: DriveTreeInput): DriveItem[] {
  const pages = rootPages(input);
  for (const folder of input.folders) {
    if (folder.name === TRASH_FOLDER) continue;
    walk(input, folder.tree, folder.path, (node, parent) => {
      if (node.type === 'file')
        pages.push(itemFromNode(node, parent, { source: 'mine', showAll: input.showAll }));
    });
  }
  return pages;
}

/** Every folder of the workspace, each before the folders inside it. */
export function allFolders(input: DriveTreeInput): DriveItem[] {
  const folders: DriveItem[] = [];
  for (const folder of openFolders(input)) {
    folders.push(itemFromFolder(folder, input.wsSlug, input.showAll));
    walk(input, folder.tree, folder.path, (node, parent) => {
      if (node.type === 'folder')
        folders.push(itemFromNode(node, parent, { source: 'mine', showAll: input.showAll }));
    });
  }
  return folders;
}

/** What the search over the loaded workspace looks through. */
export function driveSearchPool(input: DriveTreeInput): DriveItem[] {
  return [...allFolders(input), ...allPages(input)];
}

/** Made for the first two names, as most lists are in the order of their times. */
let names: Intl.Collator | undefined;

/** Case and accents don't count, and 2 comes before 10. */
export function compareNames(a: string, b: string): number {
  names ??= new Intl.Collator(undefined, { numeric: true, sensitivity: 'base' });
  return names.compare(a, b);
}

/** Items without a time count as the oldest. */
const COMPARE: Record<SortKey, (a: DriveItem, b: DriveItem) => number> = {
  name: (a, b) => compareNames(a.name, b.name),
  updated: (a, b) => (a.updatedAt ?? 0) - (b.updatedAt ?? 0),
  created: (a, b) => (a.createdAt ?? 0) - (b.createdAt ?? 0),
};

/** A sorted copy; `direction` is 1 or -1. A folder's home always stands first among its files. */
export function sortItems(
  items: readonly DriveItem[],
  key: string,
  direction: 1 | -1,
  foldersFirst = true,
): DriveItem[] {
  return items.toSorted(itemOrder(key, direction, foldersFirst));
}

export function itemOrder(
  key: string,
  direction: 1 | -1,
  foldersFirst = true,
): (a: DriveItem, b: DriveItem) => number {
  const compare = COMPARE[key as SortKey] ?? COMPARE.updated;
  const folderLast = (item: DriveItem): number => (item.type === 'folder' ? 0 : 1);
  const homeLast = (item: DriveItem): number => (item.isFolderHome ? 0 : 1);
  return (a, b) =>
    (foldersFirst ? folderLast(a) - folderLast(b) : 0) ||
    homeLast(a) - homeLast(b) ||
    compare(a, b) * direction ||
    COMPARE.name(a, b);
}

/** The pictures that a folder's tile shows, by folder path: its main page's first. */
export function folderPreviews(input: DriveTreeInput, most = 3): Map<string, string[]> {
  const previews = new Map<string, string[]>();
  const note = (path: string, children: readonly TreeNode[] | undefined): void => {
    const pictured = visibleChildren(children, input.showAll).filter(
      (node) => node.type === 'file' && node.thumbnailUrl,
    );
    const isMain = (node: TreeNode): boolean => isMainPageName(node.name);
    const inOrder = [...pictured.filter(isMain), ...pictured.filter((node) => !isMain(node))];
    if (inOrder.length > 0)
      previews.set(
        path,
        inOrder.slice(0, most).map((node) => node.thumbnailUrl!),
      );
  };
  for (const folder of input.folders) {
    note(folder.path, folder.tree);
    walk(input, folder.tree, folder.path, (node, parent) => {
      if (node.type === 'folder') note(node.path || `${parent}/${node.name}`, node.children);
    });
  }
  for (const [path, tree] of input.sharedTrees) if (!previews.has(path)) note(path, tree);
  return previews;
}

/** Visits every visible node below a level, parents before children. */
function walk(
  input: DriveTreeInput,
  nodes: readonly TreeNode[] | undefined,
  parentPath: string,
  visit: (node: TreeNode, parentPath: string) => void,
): void {
  for (const node of visibleChildren(nodes, input.showAll)) {
    visit(node, parentPath);
    if (node.type === 'folder') walk(input, node.children, node.path || `${parentPath}/${node.name}`, visit);
  }
}

function openFolders(input: DriveTreeInput): FolderEntry[] {
  return input.folders.filter(
    (folder) => folder.name !== TRASH_FOLDER && !isSystemPath(folder.path, folder.name),
  );
}

function rootPages(input: DriveTreeInput): DriveItem[] {
  return visibleChildren(input.rootFiles, input.showAll)
    .filter((node) => node.type === 'file')
    .map((node) => itemFromNode(node, input.wsSlug, { source: 'mine', showAll: input.showAll }));
}
