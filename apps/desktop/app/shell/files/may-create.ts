// Whether the person may make things in a folder of the active workspace.
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { folderTree } from './tree/folder-tree.ts';

/** The top-level folder decides; at the top, and where that doesn't tell, the person's role in the workspace. */
export function mayCreateIn(folder: string): boolean {
  const workspace = activeWorkspace.get();
  const root = folderTree.get().folders.find(({ path }) => folder === path || folder.startsWith(`${path}/`));
  return root?.permissions?.create ?? workspace?.permissions?.create ?? workspace?.role !== 'VIEWER';
}
