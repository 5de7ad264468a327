// The names in a folder of the active workspace or of what others share. One that nobody has looked into yet is read first.
import { isInside, leafOf } from '#shared/files/drive-path.ts';
import { activeWorkspace } from '../../../core/workspace/active-workspace.ts';
import { contentsIn } from '../../../drive/model/page-folder.ts';
import { folderTree } from '../tree/folder-tree.ts';
import { loadedSharedTrees } from '../tree/loaded-shares.ts';

/** None when the folder can't be read. */
export async function namesIn(folder: string): Promise<readonly string[]> {
  const { folders, workspaceRootFiles, unread } = folderTree.get();
  if (folder === activeWorkspace.get()?.slug)
    return [...folders.map(({ path }) => leafOf(path)), ...workspaceRootFiles.map((file) => file.name)];
  const isUnread = [...unread].some((top) => isInside(folder, top));
  const known = isUnread ? undefined : contentsIn({ folders, sharedTrees: loadedSharedTrees.get() })(folder);
  const nodes = known ?? (await window.veskarune.importFolder(folder).catch(() => null))?.tree ?? [];
  return nodes.map(({ name }) => name);
}
