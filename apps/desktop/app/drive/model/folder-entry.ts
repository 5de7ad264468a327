// One top-level folder of a workspace, with its tree once that is loaded.

import type { ItemPermissions, TreeNode } from '#shared/files/tree-node.ts';

export interface FolderEntry {
  id?: string;
  name: string;
  slug: string;
  path: string;
  tree: TreeNode[];
  /** Nobody has read yet what it holds. */
  isUnread?: boolean;
  hasOtherMembers: boolean;
  /** Changed since it was published. */
  dirty: boolean;
  isPublished: boolean;
  isOwner: boolean;
  isDirectShare: boolean;
  viewerIsWorkspaceMember: boolean;
  accessScope?: 'PRIVATE' | 'OPEN';
  permissions?: Partial<ItemPermissions>;
  visibility?: string;
  memberCount?: number;
  github: unknown;
  owner: Person | null;
  effectiveRole: string | null;
  accessSource: string | null;
  workspace: unknown;
  createdAt?: number;
  updatedAt?: number;
}

export interface Person {
  id?: string;
  name?: string | null;
  email?: string | null;
  avatarUrl?: string | null;
}

/** One top-level folder as the service's folder pages send it. */
export interface FolderRow extends Partial<Omit<FolderEntry, 'createdAt' | 'updatedAt' | 'path' | 'tree'>> {
  name: string;
  slug: string;
  lastPublishedAt?: unknown;
  createdAt?: unknown;
  updatedAt?: unknown;
  deletedAt?: unknown;
}

/** `prefix` is the workspace's slug, else its id. */
export function folderRowToImported(row: FolderRow, prefix: string): FolderEntry {
  return {
    id: row.id,
    name: row.name,
    slug: row.slug,
    path: `${prefix}/${row.slug}`,
    tree: [],
    hasOtherMembers: Boolean(row.hasOtherMembers),
    dirty: Boolean(row.dirty),
    isPublished: Boolean(row.lastPublishedAt),
    isOwner: Boolean(row.isOwner),
    isDirectShare: Boolean(row.isDirectShare),
    viewerIsWorkspaceMember: Boolean(row.viewerIsWorkspaceMember),
    accessScope: row.accessScope,
    permissions: row.permissions,
    visibility: row.visibility,
    memberCount: row.memberCount,
    github: row.github ?? null,
    owner: row.owner ?? null,
    effectiveRole: row.effectiveRole ?? null,
    accessSource: row.accessSource ?? null,
    workspace: row.workspace ?? null,
    createdAt: toEpochMs(row.createdAt),
    updatedAt: toEpochMs(row.updatedAt),
  };
}

/** Milliseconds from a number or a date text; undefined for anything that is no time. */
export function toEpochMs(value: unknown): number | undefined {
  if (typeof value === 'number') return Number.isFinite(value) ? value : undefined;
  if (typeof value !== 'string' || value === '') return undefined;
  const time = Date.parse(value);
  return Number.isNaN(time) ? undefined : time;
}
