// The search in the bar above the drive, over the shell's folder tree.
import { type ReactNode, useCallback } from 'react';
import { isSystemPath } from '#shared/files/drive-path.ts';
import { isLocalContext } from '../../core/host/host.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { TopBarSearch } from '../../drive/browser/top-bar/top-bar-search.tsx';
import { contentsIn, onlyPageIn } from '../../drive/model/page-folder.ts';
import { collectSearchableItems, type SearchableItem } from '../../drive/search/searchable-items.ts';
import { handleOpenFilePath } from '../open-page/open-file-path.ts';
import { showDrive } from '../place/landing.ts';
import { place } from '../place/place.ts';
import { useStore } from '../store.ts';
import { folderTree } from './tree/folder-tree.ts';

const PLACES = ['recent', 'starred', 'shared', 'trash'];
const LOCAL_PLACES = ['recent', 'starred'];

export function DriveSearch({ foldBack }: { foldBack?(isDone: boolean): void }): ReactNode {
  const { t } = useTranslation();
  const { folders, workspaceRootFiles } = useStore(folderTree);
  const shownFolder = useStore(place, ({ driveFolderPath }) => driveFolderPath);
  const collect = useCallback((): SearchableItem[] => {
    const contents = contentsIn({ folders });
    // A folder that is there for one page is found as that page.
    const isFound = ({ path, name, type }: SearchableItem): boolean =>
      !isSystemPath(path, name) && !(type === 'folder' && onlyPageIn(contents(path)));
    return collectSearchableItems(folders, workspaceRootFiles, false, t).filter(isFound);
  }, [folders, workspaceRootFiles, t]);
  return (
    <TopBarSearch
      collect={collect}
      places={isLocalContext() ? LOCAL_PLACES : PLACES}
      activePath={shownFolder}
      onOpenFile={(path) => void handleOpenFilePath(path, { explicit: true })}
      onSelectFolder={(path) => void showDrive('files', path)}
      onPlace={(next) => void showDrive(next)}
      foldBack={foldBack}
    />
  );
}
