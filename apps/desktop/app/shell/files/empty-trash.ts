// Empties the trash of a workspace for good. It shows empty at once.
import { segmentsOf, tidyPath } from '#shared/files/drive-path.ts';
import { trashedAt } from '#shared/files/trash-wrapper.ts';
import { showConfirmOverlay, showToast } from '../../core/kit/notices/notices.ts';
import { ApiError, apiFetch, FOLDERS_TAKE_MS } from '../../core/service/api-client.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import type { FolderEntry } from '../../drive/model/folder-entry.ts';
import { readFoldersCache, writeFoldersCacheNow } from '../../drive/model/folders-cache.ts';
import { changeTree, folderTree, refreshWorkspaceTree } from './tree/folder-tree.ts';

/** By workspace slug: when its trash was emptied from this window, and the paths of what lay in it. */
export const recentlyEmptiedTrash = new Map<string, { at: number; paths: ReadonlySet<string> }>();

/** `trashPath` is the workspace's trash folder. */
export async function handleEmptyTrash(trashPath: string): Promise<void> {
  // The first segment names the workspace: 'ws/trash' gives 'ws'. An empty path gives an empty
  // slug, and nothing is asked or sent.
  const slug = trashPath.split('/')[0];
  if (!slug) return;
  const isTrash = ({ path }: FolderEntry): boolean => tidyPath(path) === tidyPath(trashPath);
  // Taken before the question, so the newest deletion on screen sets the limit: items trashed at
  // 100 and 250 give until=250. With an empty or unknown trash the limit is left out, as Math.max
  // of nothing would be -Infinity.
  const shown = folderTree.get().folders.find(isTrash)?.tree ?? [];
  // What others delete from now on isn't what the person agrees to.
  const until = shown.length > 0 ? `?until=${Math.max(...shown.map(({ name }) => trashedAt(name)))}` : '';
  const isSure = await showConfirmOverlay(t('trash.emptyAllBody'), {
    title: t('trash.emptyTitle'),
    confirmLabel: t('trash.emptyConfirm'),
    danger: true,
    testId: 'empty-trash',
  });
  if (!isSure) return;
  try {
    await apiFetch('POST', `/trash/empty/${encodeURIComponent(slug)}${until}`, undefined, {
      credentials: 'include',
      noRetry: true,
      timeoutMs: FOLDERS_TAKE_MS,
    });
  } catch (error) {
    // An ApiError with a status below 400, like any other error, is told as a network failure.
    // Either way the tree and the cache stay as they were.
    const isRefused = error instanceof ApiError && error.status >= 400;
    showToast(t(isRefused ? 'trash.emptyFailed' : 'trash.emptyNetworkError'), {
      kind: 'error',
      code: isRefused ? 'delete_failed' : 'network',
    });
    return;
  }
  // Gives new entries for the trash alone; other folders keep their objects.
  const emptied = (folders: readonly FolderEntry[]): FolderEntry[] =>
    folders.map((folder) => (isTrash(folder) ? { ...folder, tree: [] } : folder));

  // Looked up again, since the tree may have changed during the question and the request.
  const trash = folderTree.get().folders.find(isTrash);
  if (trash) {
    // The paths have to be gathered before changeTree takes these nodes out. A node without a path
    // gets the one of its folder and name.
    const paths = new Set(trash.tree.map((node) => tidyPath(node.path ?? `${trash.path}/${node.name}`)));
    recentlyEmptiedTrash.set(segmentsOf(trashPath)[0]!, { at: Date.now(), paths });
    changeTree(({ folders }) => ({ folders: emptied(folders) }));
  }
  const workspace = activeWorkspace.get();
  const kept = workspace && readFoldersCache(workspace.id);
  // The cached folders are a second copy and are emptied in the same way, or they would still hold
  // the old trash.
  if (kept) writeFoldersCacheNow(workspace.id, { ...kept, folders: emptied(kept.folders) });
  refreshWorkspaceTree();
  showToast(t('trash.emptied'), { kind: 'success' });
}
