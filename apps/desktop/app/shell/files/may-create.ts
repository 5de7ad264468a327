// Whether the person may make things in a folder, of the active workspace or shared with them.
import { isInside } from '#shared/files/drive-path.ts';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { accessibleShares } from '../../drive/model/accessible-folders.ts';
import { folderTree } from './tree/folder-tree.ts';

/** The top-level folder decides, or the shared one; at the top, and where that doesn't tell, the person's role in the workspace. */
export function mayCreateIn(folder: string): boolean {
  const workspace = activeWorkspace.get();
  const holdsIt = ({ path }: { path: string }) => isInside(folder, path);
  const root = folderTree.get().folders.find(holdsIt);
  const share = root ? undefined : accessibleShares().flat.find(holdsIt);
  if (share) return share.permissions.create ?? share.effectiveRole !== 'VIEWER';
  // Until the workspace is known, nothing has a place there.
  if (!workspace) return false;
  return root?.permissions?.create ?? workspace.permissions?.create ?? workspace.role !== 'VIEWER';
}
