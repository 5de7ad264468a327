// Opens the version history of a folder, or of a page in it, and shows it while it is open.
import type { ReactNode } from 'react';
import { leafOf, parentOf } from '#shared/files/drive-path.ts';
import { isLocalContext } from '../../core/host/host.ts';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import { closeOverlay, openOverlay, openOverlays } from '../../core/overlays/open-overlays.ts';
import { useStore } from '../../core/store.ts';
import type { VersionHistoryProps } from '../../drive/history/version-history.tsx';
import { onRestoreComplete } from '../open-page/changes/reload-page.ts';
import { openFile } from '../open-page/open-file.ts';
import { flushPendingSave } from '../open-page/saving/flush-save.ts';
import { place } from '../place/place.ts';
import { snapshotDoor } from './take-snapshot.ts';

const VersionHistory = lazyNamed(() => import('../../drive/history/version-history.tsx'), 'VersionHistory');

type HistoryTarget = Omit<VersionHistoryProps, 'onRestoreComplete' | 'onClose'>;

export function showFolderHistory(folderPath: string): void {
  openOverlay('versionHistory', targetOf(folderPath));
}

/** The history of what is on screen: the open page, else the selected folder. Without either, nothing happens. */
export async function onHistory(): Promise<void> {
  const [page, folder] = [openFile.get()?.filePath, place.get().selectedFolderPath];
  if (page) await showPageHistory(page);
  else if (folder) showFolderHistory(folder);
}

/** What was typed last is saved first, so that it is among the versions. */
export async function showPageHistory(filePath: string): Promise<void> {
  await flushPendingSave({ of: filePath });
  openOverlay('versionHistory', { ...targetOf(parentOf(filePath)), filePath, fileName: leafOf(filePath) });
}

export function HistoryHost(): ReactNode {
  const target = useStore(openOverlays, (open) => open.get('versionHistory')) as HistoryTarget | undefined;
  if (!target) return null;
  return (
    <VersionHistory
      {...target}
      onRestoreComplete={() => void onRestoreComplete(target.folderPath)}
      onKeepVersion={snapshotDoor(target.folderPath)}
      onClose={() => closeOverlay('versionHistory')}
    />
  );
}

function targetOf(folderPath: string): HistoryTarget {
  return {
    folderId: encodeURIComponent(folderPath),
    folderName: leafOf(folderPath),
    folderPath,
    // On this computer, pages at the top have their versions like all others.
    atWorkspaceRoot: !isLocalContext() && !folderPath.includes('/'),
  };
}
