// What others share with the person: the roots, what lies below them, and the way back up.

import { segmentsOf, tidyPath } from '#shared/files/drive-path.ts';
import type { ItemPermissions, TreeNode } from '#shared/files/tree-node.ts';
import { type DriveItem, itemFromNode } from './drive-item.ts';
import { type Person, toEpochMs } from './folder-entry.ts';
import type { DriveTreeInput } from './listings.ts';
import { subtreeBytes, visibleChildren } from './visible-files.ts';

/** A folder or file shared with the person, as the service sends it. */
export interface SharedFolderRecord {
  id?: string;
  name?: string;
  slug?: string;
  s3Path?: string;
  path?: string;
  defaultLocalPath?: string;
  workspace?: { slug?: string; name?: string } | null;
  wsSlug?: string;
  /** "file" for a shared file; anything else is a folder. */
  resourceKind?: string;
  sharedBy?: { name?: string | null; avatarUrl?: string | null } | null;
  creator?: { displayName?: string | null; avatarUrl?: string | null } | null;
  owner?: Person | null;
  permissions?: Partial<ItemPermissions>;
  effectiveRole?: string | null;
  createdAt?: unknown;
  updatedAt?: unknown;
  _count?: { members?: number; pages?: number };
}

export interface Crumb {
  name: string;
  path: string;
}

/** One item for each share. */
export function listShared(
  shares: readonly SharedFolderRecord[] | null | undefined,
  trees: ReadonlyMap<string, readonly TreeNode[]>,
): DriveItem[] {
  return (shares ?? []).map((share) => {
    const isFile = share.resourceKind === 'file';
    // Only keyOf finds the tree of a share. Slug and name merely give the item a path when the
    // record has no key.
    const path = keyOf(share) || share.slug || share.name || '';
    return {
      path,
      parentPath: '',
      name: share.name ?? '',
      type: isFile ? 'file' : 'folder',
      kind: isFile ? 'page' : 'folder',
      folderId: share.id,
      createdAt: toEpochMs(share.createdAt),
      updatedAt: toEpochMs(share.updatedAt),
      size: isFile ? undefined : subtreeBytes(trees.get(keyOf(share))),
      owner: share.owner ?? null,
      thumbnailUrl: null,
      permissions: share.permissions ?? {},
      effectiveRole: share.effectiveRole ?? null,
      isPublished: false,
      dirty: false,
      isPrivate: false,
      isShared: true,
      memberCount: share._count?.members,
      childCount: share._count?.pages ?? 0,
      source: 'shared',
      ...sharer(share),
      isWorkspaceHome: false,
      isFolderHome: false,
      isTrash: false,
      storagePath: storagePathOf(share) || path.replace(/\/+$/, '') || undefined,
    };
  });
}

/** What a folder inside a shared root holds. */
export function listSharedChildren(input: DriveTreeInput, path: string): DriveItem[] {
  // The path may be the root itself or lie anywhere below it. The first match in the list is
  // taken, whereas sharedRootFor takes the shortest.
  const root = input.sharedRoots.find((share) => isBelow(path, keyOf(share)));
  if (!root) return [];
  const key = keyOf(root);
  let level = input.sharedTrees.get(key);
  // Goes down one visible folder for each segment after the key: with key "team/A" and path
  // "team/A/B/C", first B, then C. A segment that isn't found leaves level undefined, so nothing
  // below it is found either.
  for (const segment of segmentsOf(path.slice(key.length))) {
    level = visibleChildren(level, input.showAll).find(
      (node) => node.type === 'folder' && node.name === segment,
    )?.children;
  }
  const storage = storagePathOf(root);
  return visibleChildren(level, input.showAll).map((node) => {
    const item = itemFromNode(node, path, { source: 'shared', showAll: input.showAll, ...sharer(root) });
    // Puts the place in the owner's workspace where the key was: with key "team/A" and storage
    // "own/A", "team/A/B/x.html" becomes "own/A/B/x.html".
    if (storage && item.path.startsWith(key)) {
      const rest = tidyPath(item.path.slice(key.length));
      item.storagePath = rest ? `${storage}/${rest}` : storage;
    }
    // A node without permissions of its own takes the root's. It is the same object for each such
    // item, so it must not be changed in place.
    if (Object.keys(item.permissions).length === 0 && root.permissions) item.permissions = root.permissions;
    item.effectiveRole ??= root.effectiveRole ?? null;
    return item;
  });
}

/** The outermost shared root that a path lies in. */
export function sharedRootFor(
  input: Pick<DriveTreeInput, 'sharedRoots'>,
  path: string | null | undefined,
): string | null {
  if (!path) return null;
  const keys = input.sharedRoots.map(keyOf).filter((key) => isBelow(path, key));
  // All keys left here are the path or lie above it, so the shortest is the outermost. The sort
  // works on the filtered copy and leaves the input as it is.
  return keys.sort((a, b) => a.length - b.length)[0] ?? null;
}

/** The way down to a path, from there. */
export function sharedBreadcrumbFor(
  input: Pick<DriveTreeInput, 'sharedRoots'>,
  path: string | null | undefined,
): Crumb[] {
  const root = sharedRootFor(input, path);
  if (!root || !path) return [];
  const segments = segmentsOf(path);
  const first = segmentsOf(root).length;
  // Starts at the last segment of the root, so nothing above the share is shown. For root "team/A"
  // and path "team/A/B" the crumbs are "A" at "team/A" and "B" at "team/A/B".
  return segments
    .slice(first - 1)
    .map((name, place) => ({ name, path: segments.slice(0, first + place).join('/') }));
}

/**
 * The key by which shared trees are stored and roots are compared. It is empty when the record has
 * neither path.
 */
function keyOf(share: SharedFolderRecord): string {
  return share.s3Path || share.path || '';
}

/**
 * The slash keeps "team/Plans" from lying in "team/Plan". An empty key holds nothing; unchecked,
 * it would match paths that begin with a slash.
 */
function isBelow(path: string, key: string): boolean {
  return key !== '' && (path === key || path.startsWith(`${key}/`));
}

/**
 * Name and picture fall back separately, so the name can come from sharedBy and the picture from
 * the creator.
 */
function sharer(
  share: SharedFolderRecord,
): Pick<DriveItem, 'sharedByName' | 'sharedByAvatarUrl' | 'externalWorkspace'> {
  return {
    sharedByName: share.sharedBy?.name ?? share.creator?.displayName ?? null,
    sharedByAvatarUrl: share.sharedBy?.avatarUrl ?? share.creator?.avatarUrl ?? null,
    externalWorkspace: share.workspace?.name ?? null,
  };
}

/** Where a share lies in the workspace that holds it; empty when the record doesn't say. */
function storagePathOf(share: SharedFolderRecord): string {
  const slug = share.workspace?.slug || share.wsSlug;
  // Unlike keyOf, this prefers defaultLocalPath. Slashes at the end are cut off below because
  // callers add their own before the rest of a path.
  const place = share.defaultLocalPath || share.s3Path || (slug && share.slug ? `${slug}/${share.slug}` : '');
  return place.replace(/\/+$/, '');
}
