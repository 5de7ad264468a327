// Reads the folders of a workspace with all that lies in them.
import type { TreeNode } from '#shared/files/tree-node.ts';
import { apiBase } from '../../../core/service/api-address.ts';
import { ApiError, credentialHeaders } from '../../../core/service/api-client.ts';
import type { WorkspaceSummary } from '../../../core/workspace/active-workspace.ts';
import { type FolderEntry, type FolderRow, folderRowToImported } from '../../../drive/model/folder-entry.ts';
import type { WorkspaceFolders } from '../../../drive/model/folders-cache.ts';
import { type InternedList, rehydrateInterned } from '../../../drive/model/interned-list.ts';
import { unreadIn, withTree } from '../../../drive/model/unread-folders.ts';

export interface LoadedTree extends WorkspaceFolders {
  /** Where the next page of top-level folders begins; null when there are no more. */
  nextCursor: string | null;
  /** What lies in the folders of the pages to come. */
  unlisted: readonly TreeNode[];
  /** The folders of a very large workspace, at any depth, that the answer had no room for. They are read when they are opened. */
  unread: ReadonlySet<string>;
}

export interface FolderPage {
  folders: FolderEntry[];
  nextCursor: string | null;
}

/** Enough for nearly everyone, so that a sorted listing is complete. */
export const FOLDERS_PAGE_SIZE = 1000;
export const TREE_LOAD_TIMEOUT_MS = 30_000;

type Place = Pick<WorkspaceSummary, 'id' | 'slug'>;

/** `onEarlyFolders` gets the top-level folders, still without their trees, when those take longer. */
export async function loadWorkspaceTreeData(
  workspace: Place,
  onEarlyFolders?: (folders: FolderEntry[]) => void,
): Promise<LoadedTree> {
  let hasTree = false;
  // The tree alone shows everything there is; the page adds who sees it and whether it is on the web.
  const listing = readFolderPage(workspace, null).catch(() => ({ folders: [], nextCursor: null }));
  void listing.then(({ folders }) => {
    if (!hasTree && folders.length > 0) onEarlyFolders?.(folders);
  });
  const answer = await window.veskarune.importFolder(workspace.slug);
  if (!answer.success || !answer.tree) throw new ApiError(answer.status ?? 0, answer.error ?? 'no tree');
  hasTree = true;
  return joined(answer.tree, await listing, workspace.slug);
}

/** One page of top-level folders, without their trees. */
export async function readFolderPage({ id, slug }: Place, cursor: string | null): Promise<FolderPage> {
  const next = cursor === null ? '' : `&cursor=${encodeURIComponent(cursor)}`;
  const address = `${apiBase()}/workspaces/${id}/folders?intern=1&limit=${FOLDERS_PAGE_SIZE}${next}`;
  const response = await fetch(address, {
    credentials: 'include',
    headers: credentialHeaders(),
    signal: AbortSignal.timeout(TREE_LOAD_TIMEOUT_MS),
  });
  if (!response.ok) throw new Error(`folders ${response.status}`);
  const { myDrive, dict, nextCursor } = (await response.json()) as InternedList<FolderRow> & {
    myDrive?: unknown;
    nextCursor?: string | null;
  };
  const rows = rehydrateInterned<FolderRow>(myDrive, dict ?? null).filter(({ deletedAt }) => !deletedAt);
  const folders = rows.map((row) => withTree(folderRowToImported(row, slug || id), undefined));
  return { folders, nextCursor: nextCursor ?? null };
}

function joined(nodes: readonly TreeNode[], page: FolderPage, slug: string): LoadedTree {
  const listed = new Map(page.folders.map((folder) => [folder.path, folder]));
  const hasMore = page.nextCursor !== null;
  const folders: FolderEntry[] = [];
  const unlisted: TreeNode[] = [];
  for (const node of nodes) {
    if (node.type !== 'folder') continue;
    const entry = listed.get(node.path || `${slug}/${node.name}`);
    // The system's own folders are on no page.
    if (!entry && hasMore && !node.name.startsWith('.')) unlisted.push(node);
    else folders.push(withTree(entry ?? entryOf(node, slug), node.children));
  }
  const read = new Set(folders.map(({ path }) => path));
  const missing = page.folders.filter(({ path }) => !read.has(path));
  return {
    folders: [...folders, ...missing],
    workspaceRootFiles: nodes.filter(({ type }) => type === 'file'),
    nextCursor: page.nextCursor,
    unlisted,
    unread: new Set([...missing.map(({ path }) => path), ...unreadIn(nodes, slug)]),
  };
}

/** What a node of the tree tells of a top-level folder. */
export function entryOf(node: TreeNode, slug: string): FolderEntry {
  const isOwner = node.effectiveRole === undefined || node.effectiveRole === 'OWNER';
  const { name, permissions, effectiveRole, createdAt, updatedAt, hasOtherMembers } = node;
  const facts = { permissions, effectiveRole, createdAt, updatedAt, hasOtherMembers, isOwner };
  const row = { ...facts, name, slug: name, viewerIsWorkspaceMember: true } as FolderRow;
  return withTree(folderRowToImported(row, slug), node.children);
}
