// What each destination of the drive lists, and how a listing falls into sections.

import { isSystemPath, parentOf, segmentsOf } from '#shared/files/drive-path.ts';
import { TRASH_FOLDER } from '#shared/files/trash-wrapper.ts';
import type { DriveItem } from '../model/drive-item.ts';
import { atOnce, inParts, type Work } from '../model/in-slices.ts';
import {
  allFolders,
  allPages,
  type DriveTreeInput,
  findFolderNode,
  listingChildren,
} from '../model/listings.ts';
import { contentsIn, listedAsPages } from '../model/page-folder.ts';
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
  return atOnce(listingDestination(query));
}

/** The same, as work that may pause. */
export function* listingDestination(query: DestinationQuery): Work<DriveItem[]> {
  const { dest, input } = query;
  const contents = contentsIn(input);
  // A page may be listed for itself and for the folder that is there for it.
  const seen = new Set<string>();
  const isFirst = ({ path }: DriveItem): boolean => !seen.has(path) && Boolean(seen.add(path));
  return yield* inParts(yield* listOf(query), (part) =>
    (dest === 'trash' || (dest === 'shared' && !query.folderPath)
      ? part
      : listedAsPages(part, input, contents)
    ).filter(isFirst),
  );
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

function* listOf({ dest, folderPath, input, recentPaths, starredPaths }: DestinationQuery): Work<DriveItem[]> {
  switch (dest) {
    case 'shared':
      return folderPath
        ? listSharedChildren(input, folderPath)
        : listShared(input.sharedRoots, input.sharedTrees);
    case 'trash':
      return listTrash(input);
    case 'recent':
      return (yield* itemsAt(recentPaths, input)).filter(({ type }) => type === 'file').slice(0, MOST_RECENT);
    case 'starred':
      return yield* itemsAt(starredPaths, input);
    case 'published':
      return [...allFolders(input), ...allPages(input)].filter((item) => item.isPublished);
    default:
      return yield* childrenOf(input, folderPath);
  }
}

/** Listings of folders, by the list of what they hold: a large folder is worked out once, until something in it changes. */
const listings = new WeakMap<object, { key: unknown[]; items: DriveItem[] }>();

function* childrenOf(input: DriveTreeInput, folderPath: string | null | undefined): Work<DriveItem[]> {
  const found = folderPath ? findFolderNode(input, folderPath) : null;
  const holds = found && (found.node ? found.node.children : found.folder.tree);
  if (!holds) return yield* listingChildren(input, folderPath);
  // Items take over the rights of their folder.
  const key = [input.showAll, found.node ? found.node.permissions : found.folder.permissions];
  const known = listings.get(holds);
  if (known?.key.every((value, place) => value === key[place])) return known.items;
  const items = yield* listingChildren(input, folderPath);
  listings.set(holds, { key, items });
  return items;
}

/** The items at these paths; a path that no longer exists is dropped. Only the folders that hold them are looked into. */
function* itemsAt(paths: readonly string[], input: DriveTreeInput): Work<DriveItem[]> {
  const wanted = new Set(paths);
  const found = new Map<string, DriveItem>();
  for (const folder of new Set(paths.map(parentOf))) {
    if (!folder || segmentsOf(folder)[1] === TRASH_FOLDER || isSystemPath(folder)) continue;
    for (const item of yield* childrenOf(input, folder)) if (wanted.has(item.path)) found.set(item.path, item);
    yield;
  }
  return paths.flatMap((path) => found.get(path) ?? []);
}
