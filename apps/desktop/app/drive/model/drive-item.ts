// One row of any drive listing, and how it is made from each source: the loaded tree, a top-level folder, and the
// service's paged listing.

import { isFolderHome, isMainPageName, isWorkspaceHome } from '#shared/files/drive-path.ts';
import { kindOf } from '#shared/files/file-kind.ts';
import { fileSrcUrl } from '#shared/files/media-address.ts';
import { TRASH_FOLDER } from '#shared/files/trash-wrapper.ts';
import type { ItemPermissions, TreeNode } from '#shared/files/tree-node.ts';
import { type FolderEntry, type Person, toEpochMs as toTs } from './folder-entry.ts';
import { newsBelow, newsOf, type PageNews, subtreeBytes, visibleChildren } from './visible-files.ts';

export interface DriveItem {
  path: string;
  /** The level that it is listed in. */
  parentPath: string;
  name: string;
  type: 'folder' | 'file';
  kind: string;
  folderId?: string;
  createdAt?: number;
  updatedAt?: number;
  /** In bytes; for a folder those of everything below it. */
  size?: number;
  owner: Person | null;
  thumbnailUrl: string | null;
  /** An action is allowed unless its flag is false. */
  permissions: Partial<ItemPermissions>;
  effectiveRole: string | null;
  isPublished: boolean;
  /** Changed since the published copy went live. */
  dirty: boolean;
  responseCount?: number;
  responsesThisWeek?: number;
  isPrivate: boolean;
  isShared: boolean;
  memberCount?: number;
  /** Undefined as long as nobody knows what the folder holds. */
  childCount: number | undefined;
  source: 'mine' | 'shared';
  sharedByName: string | null;
  sharedByAvatarUrl: string | null;
  externalWorkspace: string | null;
  isWorkspaceHome: boolean;
  isFolderHome: boolean;
  isTrash: boolean;
  /** A shared item's path in the workspace that holds it. */
  storagePath?: string;
  /** The path that a trashed item had in place. */
  trashedPath?: string;
  starred?: boolean;
}

export interface DriveListingRow {
  path: string;
  name: string;
  type: 'folder' | 'file';
  folderId?: string;
  createdAt?: number;
  updatedAt?: number;
  size?: number;
  owner?: Person | null;
  thumbnailUrl?: string | null;
  permissions?: Partial<ItemPermissions>;
  effectiveRole?: string | null;
  isPublished?: boolean;
  changedSinceLive?: boolean;
  responseCount?: number;
  responsesThisWeek?: number;
  childCount?: number;
}

export interface NodeContext {
  source: DriveItem['source'];
  showAll: boolean;
  sharedByName?: string | null;
  sharedByAvatarUrl?: string | null;
  externalWorkspace?: string | null;
}

export function itemFromNode(node: TreeNode, parentPath: string, context: NodeContext): DriveItem {
  const path = node.path || `${parentPath}/${node.name}`;
  const isFolder = node.type === 'folder';
  const kind = kindOf(node);
  const news = isFolder ? newsBelow(node.children) : newsOf(node);
  return {
    path,
    parentPath,
    name: node.name,
    type: isFolder ? 'folder' : 'file',
    kind,
    createdAt: toTs(node.createdAt),
    updatedAt: toTs(node.updatedAt),
    size: isFolder ? subtreeBytes(node.children) : node.size,
    owner: (node.owner as Person | undefined) ?? null,
    thumbnailUrl: node.thumbnailUrl ?? (kind === 'image' && node.path ? fileSrcUrl(node.path) : null),
    permissions: node.permissions ?? {},
    effectiveRole: node.effectiveRole ?? null,
    isPublished: !isFolder && (node.publishStatus?.startsWith('PUBLISHED') ?? false),
    dirty: !isFolder && news.dirty,
    ...answersIn(news),
    isPrivate: false,
    isShared: node.hasOtherMembers === true,
    childCount: isFolder ? node.children && visibleChildren(node.children, context.showAll).length : 0,
    source: context.source,
    sharedByName: context.sharedByName ?? null,
    sharedByAvatarUrl: context.sharedByAvatarUrl ?? null,
    externalWorkspace: context.externalWorkspace ?? null,
    ...homes(node.name, path),
    isTrash: node.name === TRASH_FOLDER,
  };
}

export function itemFromFolder(folder: FolderEntry, wsSlug: string, showAll: boolean): DriveItem {
  const news = newsBelow(folder.tree);
  return {
    path: folder.path,
    parentPath: wsSlug,
    name: folder.name,
    type: 'folder',
    kind: 'folder',
    folderId: folder.id,
    createdAt: toTs(folder.createdAt),
    updatedAt: toTs(folder.updatedAt),
    size: subtreeBytes(folder.tree),
    owner: folder.owner,
    thumbnailUrl: null,
    permissions: folder.permissions ?? {},
    effectiveRole: folder.effectiveRole,
    isPublished: folder.isPublished,
    // Its pages are read more often than the folder itself.
    dirty: folder.dirty || (folder.isPublished && news.dirty),
    ...answersIn(news),
    isPrivate: folder.accessScope === 'PRIVATE',
    isShared: folder.hasOtherMembers || (folder.memberCount ?? 0) > 1,
    memberCount: folder.memberCount,
    childCount: folder.isUnread ? undefined : visibleChildren(folder.tree, showAll).length,
    ...mine,
    isWorkspaceHome: false,
    isFolderHome: false,
    isTrash: folder.name === TRASH_FOLDER,
  };
}

/** A row of the service's own listing, as the tree has its files. */
export function nodeFromListing({
  isPublished,
  thumbnailUrl,
  effectiveRole,
  ...row
}: DriveListingRow): TreeNode {
  return {
    ...row,
    ...(isPublished && { publishStatus: 'PUBLISHED' }),
    ...(thumbnailUrl && { thumbnailUrl }),
    ...(effectiveRole && { effectiveRole }),
  };
}

const mine = { source: 'mine', sharedByName: null, sharedByAvatarUrl: null, externalWorkspace: null } as const;

/** Present only when there are some. */
function answersIn({ responseCount, responsesThisWeek }: Partial<PageNews>): Partial<DriveItem> {
  return {
    ...(responseCount && { responseCount }),
    ...(responsesThisWeek && { responsesThisWeek }),
  };
}

function homes(name: string, path: string): Pick<DriveItem, 'isWorkspaceHome' | 'isFolderHome'> {
  const isMain = isMainPageName(name);
  return { isWorkspaceHome: isMain && isWorkspaceHome(path), isFolderHome: isMain && isFolderHome(path) };
}
