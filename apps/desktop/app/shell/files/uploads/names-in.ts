// The names in a folder of the active workspace or of what others share. One that nobody has looked into yet is read first.
import { isInside, leafOf, segmentsOf } from '#shared/files/drive-path.ts';
import type { TreeNode } from '#shared/files/tree-node.ts';
import { activeWorkspace } from '../../../core/workspace/active-workspace.ts';
import { contentsIn } from '../../../drive/model/page-folder.ts';
import { UNFINISHED, uploadJobs } from '../../../drive/uploads/upload-jobs.ts';
import { folderTree } from '../tree/folder-tree.ts';
import { loadedSharedTrees } from '../tree/loaded-shares.ts';

/** Folders that are on their way there are among them. Those that were known last when the folder can't be read. */
export async function namesIn(folder: string): Promise<readonly string[]> {
  const known = keptIn(folder);
  const isRead = known !== null && !mayLackSome(folder);
  const read = isRead ? null : (await window.veskarune.importFolder(folder).catch(() => null))?.tree;
  const nodes = read ?? known ?? [];
  const coming = uploadJobs().flatMap(({ destPath, status }) =>
    UNFINISHED.includes(status) && isInside(destPath, folder)
      ? segmentsOf(destPath.slice(folder.length)).slice(0, 1)
      : [],
  );
  return [...new Set([...nodes.map(({ name }) => name), ...coming])];
}

function mayLackSome(folder: string): boolean {
  const { unread, driveFoldersLoadedWs } = folderTree.get();
  const { id, slug = '' } = activeWorkspace.get() ?? {};
  // What was kept since the last visit may lack what others have made.
  const isOld = slug !== '' && isInside(folder, slug) && driveFoldersLoadedWs !== id;
  return isOld || [...unread].some((top) => isInside(folder, top));
}

function keptIn(folder: string): readonly Pick<TreeNode, 'name'>[] | null {
  const { folders, unlisted, workspaceRootFiles } = folderTree.get();
  if (folder !== activeWorkspace.get()?.slug)
    return contentsIn({ folders, sharedTrees: loadedSharedTrees.get() })(folder) ?? null;
  return [...folders.map(({ path }) => ({ name: leafOf(path) })), ...unlisted, ...workspaceRootFiles];
}
