// Every folder that the person reaches, in one list: the top-level folders of the active workspace, the folders that
// were looked up one by one, and what others share.

import { activeWorkspace, type WorkspaceSummary } from '../../../core/workspace/active-workspace.ts';
import {
  type AccessibleFolder,
  type AccessibleShares,
  accessibleShares,
} from '../../../drive/model/accessible-folders.ts';
import type { FolderEntry } from '../../../drive/model/folder-entry.ts';
import { folderTree } from './folder-tree.ts';

let resolvedFolders: readonly AccessibleFolder[] = [];
let merged: { from: readonly unknown[]; model: AccessibleShares } | null = null;

/** The same object as long as nothing in it has changed. */
export function accessibleFolders(): AccessibleShares {
  const shares = accessibleShares();
  const { folders } = folderTree.get();
  const workspace = activeWorkspace.get();
  const from = [shares, folders, workspace, resolvedFolders];
  if (merged?.from.every((value, place) => value === from[place])) return merged.model;
  // A later source knows more of a folder than an earlier one; the folder keeps its first place.
  const byPath = new Map<string, AccessibleFolder>();
  for (const folder of folders) byPath.set(folder.path, recordOf(folder, workspace));
  for (const folder of [...resolvedFolders, ...shares.flat]) byPath.set(folder.path, folder);
  merged = { from, model: { ...shares, flat: [...byPath.values()] } };
  return merged.model;
}

/** Keeps folders that were looked up by their path or id. */
export function rememberResolved(folders: readonly AccessibleFolder[]): void {
  const paths = new Set(folders.map(({ path }) => path));
  resolvedFolders = [...resolvedFolders.filter(({ path }) => !paths.has(path)), ...folders];
}

function recordOf(folder: FolderEntry, workspace: WorkspaceSummary | null): AccessibleFolder {
  const own = workspace && {
    id: workspace.id,
    slug: workspace.slug,
    publicId: workspace.publicId,
    name: workspace.name,
  };
  return {
    id: folder.id || folder.path,
    name: folder.name,
    slug: folder.slug || folder.name,
    defaultLocalPath: folder.path,
    path: folder.path,
    visibility: folder.visibility ?? 'PRIVATE',
    accessScope: folder.accessScope,
    permissions: folder.permissions ?? {},
    effectiveRole: folder.effectiveRole ?? null,
    isOwner: folder.isOwner,
    isDirectShare: folder.isDirectShare,
    hasOtherMembers: folder.hasOtherMembers,
    accessSource: folder.accessSource ?? 'workspace_member',
    viewerIsWorkspaceMember: folder.viewerIsWorkspaceMember ?? true,
    memberCount: folder.memberCount,
    workspace: (folder.workspace as AccessibleFolder['workspace'] | null) ?? own ?? undefined,
    sharedBy: null,
    sharedAt: null,
    owner: folder.owner ?? null,
    createdAt: isoTime(folder.createdAt),
    updatedAt: isoTime(folder.updatedAt),
    resourceKind: 'folder',
    github: folder.github ?? null,
  };
}

function isoTime(time: number | undefined): string | undefined {
  return time === undefined ? undefined : new Date(time).toISOString();
}
