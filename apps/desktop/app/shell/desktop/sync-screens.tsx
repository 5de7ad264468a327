// The two dialogs of folder sync, as the shell opens them.
import type { ReactNode } from 'react';
import type { OverlayProps } from '../../core/overlays/known-screens.ts';
import { useStore } from '../../core/store.ts';
import { SyncConflictDialog, type SyncConflictDialogProps } from '../../drive/sync/sync-conflict-dialog.tsx';
import { SyncOverlay, type SyncOverlayProps } from '../../drive/sync/sync-overlay.tsx';
import { closeSyncConflicts, showMirrored, syncProgress } from './folder-sync-events.ts';

/**
 * What the opener hands over; the progress and the callbacks are added by the screen.
 */
type Folder = Pick<SyncOverlayProps, 'cloudPath' | 'folderName' | 'localPath'>;

export function FolderSyncScreen({ about, onClose }: OverlayProps<Folder>): ReactNode {
  // One store serves all folders, so a run of 'ada/Fair' has to count as no progress in the dialog
  // of 'ada/Site'.
  const progress = useStore(syncProgress, (last) => (last?.cloudPath === about.cloudPath ? last : null));
  return (
    <SyncOverlay
      {...about}
      progress={progress}
      onSynced={(conflicts) => showMirrored(about.cloudPath, conflicts)}
      onClose={onClose}
    />
  );
}

export function SyncConflictsScreen({
  about,
}: OverlayProps<Omit<SyncConflictDialogProps, 'onClose'>>): ReactNode {
  // Closing goes through closeSyncConflicts(), which also forgets the folder's pending conflicts
  // and tells the window. The key gives another folder a fresh dialog, with no state left from the
  // one before.
  return (
    <SyncConflictDialog key={about.cloudPath} {...about} onClose={() => closeSyncConflicts(about.cloudPath)} />
  );
}
