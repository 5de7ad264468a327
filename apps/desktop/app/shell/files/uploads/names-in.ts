// The names in a folder of the active workspace or of what others share, as far as it has been read.
import { leafOf } from '#shared/files/drive-path.ts';
import { activeWorkspace } from '../../../core/workspace/active-workspace.ts';
import { contentsIn } from '../../../drive/model/page-folder.ts';
import { folderTree } from '../tree/folder-tree.ts';
import { loadedSharedTrees } from '../tree/loaded-shares.ts';

export function namesIn(folder: string): string[] {
  const { folders, workspaceRootFiles } = folderTree.get();
  if (folder !== activeWorkspace.get()?.slug)
    return (contentsIn({ folders, sharedTrees: loadedSharedTrees.get() })(folder) ?? []).map(
      ({ name }) => name,
    );
  return [...folders.map(({ path }) => leafOf(path)), ...workspaceRootFiles.map((file) => file.name)];
}
