// The search in the bar above the drive, over the shell's folder tree.
import { type ReactNode, useCallback } from 'react';
import { useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { TopBarSearch } from '../../drive/browser/top-bar/top-bar-search.tsx';
import { workspaceItems } from '../../drive/search/found-items.ts';
import { openFoundPage } from '../open-page/found-page.ts';
import { showDrive } from '../place/landing.ts';
import { place } from '../place/place.ts';
import { offeredPlaces } from '../rail/offered-places.ts';
import { folderTree } from './tree/folder-tree.ts';
import { lookThroughAll } from './tree/look-through.ts';

/**
 * Ties the shell's stores to TopBarSearch: the folder tree supplies what is searched, the place
 * supplies the folder on screen, and what is picked goes back as a page to open or a place to
 * show. Without an active workspace the slug is undefined.
 */
export function DriveSearch({ foldBack }: { foldBack?(isDone: boolean): void }): ReactNode {
  const { t } = useTranslation();
  const { folders, workspaceRootFiles } = useStore(folderTree);
  const shownFolder = useStore(place, ({ driveFolderPath }) => driveFolderPath);
  const slug = useStore(activeWorkspace)?.slug;
  // The items are put together when this is called, not at each render. It stays the same function
  // until the folders, the root files or the words change, so a step into another folder hands
  // down no new one.
  const collect = useCallback(
    () => workspaceItems({ folders, workspaceRootFiles }, t),
    [folders, workspaceRootFiles, t],
  );
  return (
    <TopBarSearch
      collect={collect}
      onEnter={lookThroughAll}
      wsSlug={slug}
      places={offeredPlaces()}
      activePath={shownFolder}
      onOpenFile={(path, words) => void openFoundPage(path, words)}
      onSelectFolder={(path) => void showDrive('files', path)}
      onPlace={(next) => void showDrive(next)}
      foldBack={foldBack}
    />
  );
}
