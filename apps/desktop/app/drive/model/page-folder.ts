// A page with a folder to itself. Whatever is made at the top of a workspace gets one, with room for the page's
// pictures. To people it is one page, so that is what is listed: under the folder's name, opened by one click.
import {
  isFolderHome,
  isMainPageName,
  isSystemPath,
  leafOf,
  parentOf,
  segmentsOf,
} from '#shared/files/drive-path.ts';
import { TRASH_FOLDER } from '#shared/files/trash-wrapper.ts';
import type { TreeNode } from '#shared/files/tree-node.ts';
import { type DriveItem, itemFromNode } from './drive-item.ts';
import type { FolderEntry } from './folder-entry.ts';
import type { DriveTreeInput } from './listings.ts';
import { visibleChildren } from './visible-files.ts';

/** Beside a page, the pictures and recordings in it. */
export const MEDIA_FOLDER = 'media';

/** The page, when the folder holds nothing else that people would look for. */
export function onlyPageIn(nodes: readonly TreeNode[] | undefined): TreeNode | null {
  let page: TreeNode | null = null;
  for (const node of nodes ?? []) {
    if (node.name === MEDIA_FOLDER || visibleChildren([node], false).length === 0) continue;
    // Most folders are told by their first entry.
    if (page || node.type !== 'file' || !isMainPageName(node.name)) return null;
    page = node;
  }
  return page;
}

/** Shows the page in place of each folder that is there for it only. */
export function listedAsPages(
  items: DriveItem[],
  input: DriveTreeInput,
  contents = contentsIn(input),
): DriveItem[] {
  if (input.showAll) return items;
  return items.map((folder) => {
    const node = folder.type === 'folder' ? onlyPageIn(contents(folder.path)) : null;
    if (!node) return folder;
    const page = itemFromNode(node, folder.path, { source: 'mine', showAll: false });
    const { path, type, kind, thumbnailUrl, updatedAt } = page;
    // The rest is the folder's: it is what is moved, shared and published. Within another folder only the page says that it is.
    const isPublished = folder.isPublished || page.isPublished;
    const shown = { path, type, kind, thumbnailUrl, updatedAt, isPublished, dirty: folder.dirty || page.dirty };
    return { ...folder, ...shown, childCount: 0, name: `${folder.name}.html` };
  });
}

/** A listed folder, or the one that a listed page has to itself. Nothing else can go to another workspace. */
export function folderListedAs({ type, path, name }: Listed): Pick<DriveItem, 'path' | 'name'> | null {
  if (type === 'folder') return { path, name };
  // Such a page is listed under its folder's name.
  if (!isFolderHome(path) || isMainPageName(name)) return null;
  const folder = parentOf(path);
  return { path: folder, name: leafOf(folder) };
}

type Listed = Pick<DriveItem, 'type' | 'path' | 'name'>;

/** What is moved, copied or deleted with the item at a path: its folder, when that is there for it only. */
export function wholeItemPath(path: string, input: Parameters<typeof contentsIn>[0]): string {
  const folder = parentOf(path);
  const isAlone = isMainPageName(segmentsOf(path).at(-1) ?? '') && onlyPageIn(contentsIn(input)(folder));
  return isAlone ? folder : path;
}

/**
 * The name of the folder that goes along when the main page at a path gets another place or name, where that folder holds more than the
 * page; else null. Whoever sees one row is told.
 */
export function folderAround(path: string, input: Parameters<typeof contentsIn>[0]): string | null {
  return isFolderHome(path) && wholeItemPath(path, input) === path ? (segmentsOf(path).at(-2) ?? null) : null;
}

/** The folders in which people put things: without those that are there for one page. */
export function withoutPageFolders<Folder extends { tree: readonly TreeNode[] }>(
  folders: readonly Folder[],
): Folder[] {
  const prune = (nodes: readonly TreeNode[]): TreeNode[] =>
    nodes
      .filter((node) => node.type !== 'folder' || !onlyPageIn(node.children))
      .map((node) => (node.children ? { ...node, children: prune(node.children) } : node));
  return folders
    .filter(({ tree }) => !onlyPageIn(tree))
    .map((folder) => ({ ...folder, tree: prune(folder.tree) }));
}

/** Every folder in which people put things, each before those inside it. */
export function folderPlaces({ wsSlug, folders }: Pick<DriveTreeInput, 'wsSlug' | 'folders'>): FolderPlace[] {
  const places: FolderPlace[] = [];
  const add = ({ path, parentPath, name, sight }: FolderPlace, nodes: readonly TreeNode[]): void => {
    if (name === TRASH_FOLDER || name === MEDIA_FOLDER || isSystemPath('', name) || onlyPageIn(nodes)) return;
    places.push({ path, parentPath, name, ...(sight && { sight }) });
    for (const node of nodes) {
      if (node.type === 'folder')
        add(
          { path: node.path || `${path}/${node.name}`, parentPath: path, name: node.name },
          node.children ?? [],
        );
    }
  };
  for (const folder of folders) {
    const { path, name, tree } = folder;
    add({ path, parentPath: wsSlug, name, sight: sightOf(folder) }, tree);
  }
  return places;
}

export function sightOf({
  accessScope,
  hasOtherMembers,
}: Pick<FolderEntry, 'accessScope' | 'hasOtherMembers'>): FolderPlace['sight'] {
  return accessScope === 'PRIVATE' ? { isPrivate: true, isShared: hasOtherMembers } : undefined;
}

export interface FolderPlace {
  path: string;
  parentPath: string;
  name: string;
  /** Of a folder that only some people see. */
  sight?: Pick<DriveItem, 'isPrivate' | 'isShared'>;
}

/** Finds what a folder holds. Each level is looked through once, however many folders are asked for. */
export function contentsIn({
  folders,
  sharedTrees,
}: Pick<DriveTreeInput, 'folders'> & Partial<Pick<DriveTreeInput, 'sharedTrees'>>): (
  path: string,
) => readonly TreeNode[] | undefined {
  const known = new Map(sharedTrees);
  for (const { path, tree, isUnread } of folders) known.set(path, isUnread ? [] : tree);
  return function contents(path) {
    if (known.has(path) || segmentsOf(path).length < 3) return known.get(path);
    const parent = parentOf(path);
    for (const node of contents(parent) ?? []) {
      if (node.type === 'folder') known.set(node.path || `${parent}/${node.name}`, node.children ?? []);
    }
    return known.get(path);
  };
}
