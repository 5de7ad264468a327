// What each destination of the drive lists, and how a listing falls into sections.

import type { DriveItem } from '../model/drive-item.ts';
import { allFolders, allPages, type DriveTreeInput, findFolderNode, listChildren } from '../model/listings.ts';
import { listedAsPages } from '../model/page-folder.ts';
import { listShared, listSharedChildren } from '../model/shared-listings.ts';
import { listTrash } from '../model/trash-listing.ts';

export interface DestinationQuery {
  /** "shared", "trash", "recent", "starred" or "published"; anything else lists a folder. */
  dest: string;
  folderPath?: string | null;
  input: DriveTreeInput;
  /** For "recent": most recent first. */
  recentPaths: readonly string[];
  /** For "starred": in the person's own order. */
  starredPaths: readonly string[];
}

const MOST_RECENT = 60;

/** The destination's items, in its own order. */
export function destinationItems(query: DestinationQuery): DriveItem[] {
  return once(query.dest === 'trash' ? listOf(query) : listedAsPages(listOf(query), query.input));
}

/** Marks the starred ones. Without any among them, the given list itself. */
export function withStars(items: DriveItem[], starredPaths: readonly string[]): DriveItem[] {
  const starred = new Set(starredPaths);
  if (!items.some(({ path }) => starred.has(path))) return items;
  return items.map((item) => (starred.has(item.path) ? { ...item, starred: true } : item));
}

/** Destinations that keep an order of their own until the person picks a sort. */
export function hasOwnOrder(dest: string): boolean {
  return dest === 'recent' || dest === 'starred' || dest === 'trash';
}

/** A listing is drawn in sections when it holds both folders and other items. */
export function hasSections(items: readonly DriveItem[]): boolean {
  return items.some((item) => item.type === 'folder') && items.some((item) => item.type === 'file');
}

function listOf({ dest, folderPath, input, recentPaths, starredPaths }: DestinationQuery): DriveItem[] {
  switch (dest) {
    case 'shared':
      return folderPath
        ? listSharedChildren(input, folderPath)
        : listShared(input.sharedRoots, input.sharedTrees);
    case 'trash':
      return listTrash(input);
    case 'recent':
      return inOrder(recentPaths, allPages(input)).slice(0, MOST_RECENT);
    case 'starred':
      return inOrder(starredPaths, [...allFolders(input), ...allPages(input)]);
    case 'published':
      return [...allFolders(input), ...allPages(input)].filter((item) => item.isPublished);
    default:
      return childrenOf(input, folderPath);
  }
}

/** Listings of folders, by the list of what they hold: a large folder is worked out once, until something in it changes. */
const listings = new WeakMap<object, { key: unknown[]; items: DriveItem[] }>();

function childrenOf(input: DriveTreeInput, folderPath: string | null | undefined): DriveItem[] {
  const found = folderPath ? findFolderNode(input, folderPath) : null;
  const holds = found && (found.node ? found.node.children : found.folder.tree);
  if (!holds) return listChildren(input, folderPath);
  // Items take over the rights of their folder.
  const key = [input.showAll, found.node ? found.node.permissions : found.folder.permissions];
  const known = listings.get(holds);
  if (known?.key.every((value, place) => value === key[place])) return known.items;
  const items = listChildren(input, folderPath);
  listings.set(holds, { key, items });
  return items;
}

/** A page may be listed for itself and for the folder that is there for it. */
function once(items: DriveItem[]): DriveItem[] {
  const seen = new Set<string>();
  return items.filter(({ path }) => !seen.has(path) && seen.add(path));
}

/** The items at these paths; a path that no longer exists is dropped. */
function inOrder(paths: readonly string[], items: DriveItem[]): DriveItem[] {
  const byPath = new Map(items.map((item) => [item.path, item]));
  return paths.flatMap((path) => byPath.get(path) ?? []);
}
