// The folders of the workspaces opened last, kept on this device, so that a workspace shows at once what was seen in
// it last. A cache that cannot be read or written gives no head start, and nothing else.
import type { TreeNode } from '#shared/files/tree-node.ts';
import type { FolderEntry } from './folder-entry.ts';

/** A workspace's top-level folders with their trees, and the files that lie beside them. */
export interface WorkspaceFolders {
  folders: readonly FolderEntry[];
  workspaceRootFiles: readonly TreeNode[];
}

export interface FoldersCacheEntry extends WorkspaceFolders {
  /** When it was written. */
  at: number;
}

export const FOLDERS_CACHE_KEY = 'lx_folders';
export const FOLDERS_CACHE_MAX_WORKSPACES = 4;
export const FOLDERS_CACHE_DEBOUNCE_MS = 2000;

/** A larger tree would not fit, and trying costs the person a pause. */
const MOST_NODES = 2000;

const pending = new Map<string, WorkspaceFolders>();
let timer: ReturnType<typeof setTimeout> | undefined;

export function readFoldersCache(workspaceId: string): WorkspaceFolders | null {
  try {
    const entry = readAll()[workspaceId];
    if (!Array.isArray(entry?.folders)) return null;
    return { folders: entry.folders, workspaceRootFiles: entry.workspaceRootFiles ?? [] };
  } catch {
    return null;
  }
}

/** Writes within `FOLDERS_CACHE_DEBOUNCE_MS`; of several trees of a workspace the last one counts. */
export function writeFoldersCache(workspaceId: string, tree: WorkspaceFolders): void {
  pending.set(workspaceId, tree);
  timer ??= setTimeout(flushFoldersCache, FOLDERS_CACHE_DEBOUNCE_MS);
}

export function flushFoldersCache(): void {
  clearTimeout(timer);
  timer = undefined;
  const entries = [...pending];
  pending.clear();
  for (const [workspaceId, tree] of entries) writeFoldersCacheNow(workspaceId, tree);
}

export function writeFoldersCacheNow(workspaceId: string, tree: WorkspaceFolders): void {
  const { folders, workspaceRootFiles } = tree;
  try {
    const others = readAll();
    delete others[workspaceId];
    const fits = holdsAtMost(MOST_NODES, tree);
    const own: [string, FoldersCacheEntry][] = fits
      ? [[workspaceId, { folders, workspaceRootFiles, at: Date.now() }]]
      : [];
    const newest = Object.entries(others).sort(([, a], [, b]) => b.at - a.at);
    const kept = [...own, ...newest].slice(0, FOLDERS_CACHE_MAX_WORKSPACES);
    localStorage.setItem(FOLDERS_CACHE_KEY, JSON.stringify(Object.fromEntries(kept)));
  } catch {
    // No head start next time.
  }
}

export function forgetFoldersCache(): void {
  clearTimeout(timer);
  timer = undefined;
  pending.clear();
  try {
    localStorage.removeItem(FOLDERS_CACHE_KEY);
  } catch {
    // Nothing was kept.
  }
}

function readAll(): Record<string, FoldersCacheEntry> {
  return JSON.parse(localStorage.getItem(FOLDERS_CACHE_KEY) ?? '{}');
}

/** Whether a workspace has no more entries than these. Stops counting once there are more. */
export function holdsAtMost(most: number, { folders, workspaceRootFiles }: WorkspaceFolders): boolean {
  let count = 0;
  for (const open = [workspaceRootFiles, ...folders.map(({ tree }) => tree)]; open.length > 0; ) {
    for (const node of open.pop()!) {
      if (++count > most) return false;
      if (node.children) open.push(node.children);
    }
  }
  return true;
}
