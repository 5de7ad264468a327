// What can be opened over every screen: a file by its name, and the list of keyboard shortcuts.
import { type ReactNode, Suspense, useEffect } from 'react';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import { closeOverlay, openOverlay, openOverlays } from '../../core/overlays/open-overlays.ts';
import { useStore } from '../../core/store.ts';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { useShortcutsSheet } from '../../editor/aids/shortcuts-sheet.tsx';
import { folderTree, installFolderTree, treeLoadErrors } from '../files/tree/folder-tree.ts';
import { useLookingThrough } from '../files/tree/look-through.ts';
import { handleOpenFilePath } from '../open-page/open-file-path.ts';
import { announcement } from './announcement.ts';

/**
 * Imported on demand: while the module loads, the Suspense boundary in ScreenAids shows nothing
 * and the rest of the screen stays.
 */
const QuickOpen = lazyNamed(() => import('../../editor/find/quick-open.tsx'), 'QuickOpen');

const QUICK_OPEN = 'quickOpen';

export function openQuickOpen(): void {
  openOverlay(QUICK_OPEN);
}

/**
 * The live region stays mounted even with nothing to say, because screen readers report changes
 * within a region they already know. The picker is mounted only while its overlay is open.
 */
export function ScreenAids(): ReactNode {
  const isOpening = useStore(openOverlays, (open) => open.has(QUICK_OPEN));
  return (
    <>
      {useShortcutsSheet()}
      <span className="ds-hidden-text" aria-live="polite">
        {useStore(announcement)}
      </span>
      <Suspense fallback={null}>{isOpening && <FilePicker />}</Suspense>
    </>
  );
}

function FilePicker(): ReactNode {
  const { folders, workspaceRootFiles, driveFoldersLoadedWs } = useStore(folderTree);
  const workspace = useStore(activeWorkspace);
  const hasFailed = useStore(treeLoadErrors, (failed) => failed.has(workspace?.id ?? ''));
  const isLookingThrough = useLookingThrough(true);
  // The tree must have been loaded for the active workspace: after a switch from w1 to w2, a tree
  // still marked w1 counts as unread. A failed load takes precedence over this in the message
  // below.
  const isRead = driveFoldersLoadedWs === workspace?.id && !isLookingThrough;
  // A window that has opened on a page may not have read them yet.
  useEffect(installFolderTree, []);
  // Files at the workspace's root lie in no folder, so they are passed as one more folder that
  // bears the workspace's name.
  const top = { name: workspace?.name ?? '', tree: workspaceRootFiles };
  return (
    <QuickOpen
      folders={[...folders, top]}
      unread={hasFailed ? 'common.filesUnread' : isRead ? undefined : 'common.loading'}
      onOpen={(path) => void handleOpenFilePath(path, { explicit: true })}
      onClose={() => closeOverlay(QUICK_OPEN)}
    />
  );
}
