// The names in a folder of the active workspace or of what others share. One that nobody has looked into yet is read first.
import { isInside, leafOf, segmentsOf } from '#shared/files/drive-path.ts';
import type { TreeNode } from '#shared/files/tree-node.ts';
import { activeWorkspace } from '../../../core/workspace/active-workspace.ts';
import { contentsIn } from '../../../drive/model/page-folder.ts';
import { uploadJobs } from '../../../drive/uploads/upload-jobs.ts';
import { folderTree } from '../tree/folder-tree.ts';
import { loadedSharedTrees } from '../tree/loaded-shares.ts';

/** Folders that are on their way there are among them. None when the folder can't be read. */
export async function namesIn(folder: string): Promise<readonly string[]> {
  const known = knownIn(folder);
  const nodes = known ?? (await window.veskarune.importFolder(folder).catch(() => null))?.tree ?? [];
  const coming = uploadJobs().flatMap(({ destPath, status }) =>
    status !== 'complete' && isInside(destPath, folder)
      ? segmentsOf(destPath.slice(folder.length)).slice(0, 1)
      : [],
  );
  return [...new Set([...nodes.map(({ name }) => name), ...coming])];
}

function knownIn(folder: string): readonly Pick<TreeNode, 'name'>[] | null {
  const { folders, unlisted, workspaceRootFiles, unread, driveFoldersLoadedWs } = folderTree.get();
  const { id, slug = '' } = activeWorkspace.get() ?? {};
  // What was kept since the last visit may lack what others have made.
  const isOld = slug !== '' && isInside(folder, slug) && driveFoldersLoadedWs !== id;
  if (isOld || [...unread].some((top) => isInside(folder, top))) return null;
  if (folder !== slug) return contentsIn({ folders, sharedTrees: loadedSharedTrees.get() })(folder) ?? null;
  return [...folders.map(({ path }) => ({ name: leafOf(path) })), ...unlisted, ...workspaceRootFiles];
}
