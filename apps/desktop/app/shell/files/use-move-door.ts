// The sheet that asks where one item of the active workspace goes, and moves it there.
import type { ReactNode } from 'react';
import { useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { useMoveSheet } from '../../drive/files/move/move-sheet.tsx';
import { folderAround, folderPlaces } from '../../drive/model/page-folder.ts';
import { handleCreateFolder } from './create-folder.ts';
import { displayNameOf } from './item-name.ts';
import { handleMoveItem } from './move-item.ts';
import { folderTree, loadFolderTree } from './tree/folder-tree.ts';

/** `node` is the sheet, while it is open. */
export function useMoveDoor(): { open(path: string): Promise<void>; node: ReactNode } {
  const { t } = useTranslation();
  const { id, slug = '', name = '' } = useStore(activeWorkspace) ?? {};
  const sheet = useMoveSheet();
  sheet.deps.current = {
    wsSlug: slug,
    wsName: name,
    t,
    folders: () => folderPlaces({ wsSlug: slug, folders: folderTree.get().folders }),
    move: handleMoveItem,
    makeFolder: (parent, folder) => handleCreateFolder(parent, folder, { quiet: true, stays: true }),
    nameOf: (path) => displayNameOf(path),
    folderAround: (page) => folderAround(page, folderTree.get()),
  };
  return {
    node: sheet.node,
    async open(path) {
      // A page that was opened by its address may come before any list of folders.
      if (folderTree.get().driveFoldersLoadedWs !== id) await loadFolderTree();
      sheet.open(path);
    },
  };
}
