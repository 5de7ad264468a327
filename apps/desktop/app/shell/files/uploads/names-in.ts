// The names in a folder of the active workspace, as far as its tree has been read.
import { leafOf } from '#shared/files/drive-path.ts';
import { activeWorkspace } from '../../../core/workspace/active-workspace.ts';
import { contentsIn } from '../../../drive/model/page-folder.ts';
import { folderTree } from '../tree/folder-tree.ts';

export function namesIn(folder: string): string[] {
  const { folders, workspaceRootFiles } = folderTree.get();
  if (folder !== activeWorkspace.get()?.slug)
    return (contentsIn({ folders })(folder) ?? []).map((node) => node.name);
  return [...folders.map(({ path }) => leafOf(path)), ...workspaceRootFiles.map((file) => file.name)];
}
