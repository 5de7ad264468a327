// The open page keeps its place on screen when its path changes: its next save and its address name the new one.
import { isInside, leafOf } from '#shared/files/drive-path.ts';
import { replaceAddress } from '../../../core/address/address-bar.ts';
import { itemAddress } from '../../../core/address/workspace-address.ts';
import { activeWorkspace } from '../../../core/workspace/active-workspace.ts';
import { pagesIn } from '../live-page.ts';
import { openFile } from '../open-file.ts';

/** The open page, one that was left unsaved, or a folder around it, has another path now. */
export function followRename(oldPath: string, newPath: string): void {
  for (const page of pagesIn(oldPath)) {
    page.filePath = newPath + page.filePath.slice(oldPath.length);
    // It may lie in another workspace. The open page is looked up again.
    page.lastingId = undefined;
  }
  const open = openFile.get();
  if (!open || !isInside(open.filePath, oldPath)) return;
  const filePath = newPath + open.filePath.slice(oldPath.length);
  openFile.set({ ...open, filePath, fileName: leafOf(filePath) });
  const workspace = activeWorkspace.get();
  if (workspace) replaceAddress(itemAddress(workspace, filePath, location.search));
}
