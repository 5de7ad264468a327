// What the shell does when a synced folder has news: files that differ on both sides, a folder that has gone from the
// disk, the wish to sync it or to tie it to another one.
import { leafOf } from '#shared/files/drive-path.ts';
import type { SyncConflict } from '#shared/files/folder-sync.ts';
import { isElectron } from '../../core/host/host.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { createLogger } from '../../core/log/logger.ts';
import { closeOverlay, openOverlay } from '../../core/overlays/open-overlays.ts';
import { errText } from '../../core/service/network-error.ts';
import { onAuthChange } from '../../core/session/auth-token.ts';
import { createStore } from '../../core/store.ts';
import {
  OPEN_SYNC_CONFLICTS_EVENT,
  OPEN_SYNC_OVERLAY_EVENT,
  SYNC_CHANGED_EVENT,
  SYNC_CONFLICTS_EVENT,
  SYNC_CONFLICTS_RESOLVED_EVENT,
  SYNC_PROGRESS_EVENT,
  type SyncConflicts,
  type SyncedFolder,
  type SyncProgress,
  sendWindowEvent,
  TRIGGER_RELINK_EVENT,
  TRIGGER_SYNC_EVENT,
} from '../../core/window-events.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { tieOnDesktop } from '../../drive/sync/own-ties.ts';
import { refreshTreeForPath } from '../files/tree/folder-tree.ts';

/** The conflicts that were last reported and are not settled yet, by the drive folder. */
export const pendingSyncConflicts = new Map<string, readonly SyncConflict[]>();

export const syncProgress = createStore<SyncProgress | null>(null);

export function installFolderSyncEvents(signal: AbortSignal): void {
  const on = <Detail extends { cloudPath: string }>(name: string, hear: (detail: Detail) => unknown) =>
    window.addEventListener(
      name,
      (event) => {
        const { detail } = event as CustomEvent<Detail | null>;
        if (detail?.cloudPath) hear(detail);
      },
      { signal },
    );
  on(SYNC_CONFLICTS_EVENT, takeConflicts);
  on(OPEN_SYNC_CONFLICTS_EVENT, showConflicts);
  on<SyncProgress>(SYNC_PROGRESS_EVENT, syncProgress.set);
  on(TRIGGER_SYNC_EVENT, syncNow);
  on(TRIGGER_RELINK_EVENT, relink);
  on(OPEN_SYNC_OVERLAY_EVENT, showSyncOverlay);
  signal.addEventListener('abort', window.veskarune.onMenuEvent('sync:local-folder-missing', warnOfMissing));
  signal.addEventListener('abort', onAuthChange(forgetWhenSignedOut));
}

export function closeSyncConflicts(cloudPath: string): void {
  pendingSyncConflicts.delete(cloudPath);
  closeOverlay('syncConflicts');
  sendWindowEvent(SYNC_CONFLICTS_RESOLVED_EVENT, { cloudPath });
  showSynced(cloudPath);
}

/** A mirror has ended. The folder's mark tells of what it left unsettled, and leads there. */
export function showMirrored(cloudPath: string, conflicts: readonly SyncConflict[]): void {
  if (conflicts.length > 0) pendingSyncConflicts.set(cloudPath, conflicts);
  else pendingSyncConflicts.delete(cloudPath);
  showSynced(cloudPath);
}

const log = createLogger('folder-sync');

/** A run has changed the folder's files, and the time of its last sync. */
function showSynced(cloudPath: string): void {
  syncProgress.set(null);
  sendWindowEvent(SYNC_CHANGED_EVENT, { cloudPath });
  void refreshTreeForPath(cloudPath);
}

/** The next person may know the same drive folder, and has no business in this one's folder on the disk. */
function forgetWhenSignedOut(token: string | null): void {
  if (token) return;
  pendingSyncConflicts.clear();
  void import('../../drive/sync/browser-sync.ts').then(({ activeSyncs }) => activeSyncs.clear());
}

function takeConflicts({ cloudPath, folderName, conflicts, silent }: SyncConflicts): void {
  if (!conflicts?.length) return;
  pendingSyncConflicts.set(cloudPath, conflicts);
  if (!silent) {
    showConflicts({ cloudPath });
    return;
  }
  showToast(`${folderName || cloudPath}: ${t('toast.syncConflictMessage')}`, {
    kind: 'warning',
    durationMs: 8000,
    action: { label: t('toast.resolve'), onClick: () => showConflicts({ cloudPath }) },
  });
}

function showConflicts({ cloudPath }: SyncedFolder): void {
  const conflicts = pendingSyncConflicts.get(cloudPath);
  if (conflicts) openOverlay('syncConflicts', { cloudPath, conflicts });
}

function showSyncOverlay({ cloudPath, folderName, localPath = '' }: SyncedFolder): void {
  openOverlay('folderSync', { cloudPath, folderName: folderName || leafOf(cloudPath), localPath });
}

function warnOfMissing(tie: { cloudPath: string }): void {
  if (!tie?.cloudPath) return;
  const folder = { cloudPath: tie.cloudPath, folderName: leafOf(tie.cloudPath) || tie.cloudPath };
  showToast(`${folder.folderName}: ${t('toast.localFolderMissing')}`, {
    kind: 'warning',
    durationMs: 12_000,
    action: { label: t('toast.relink'), onClick: () => sendWindowEvent(TRIGGER_RELINK_EVENT, folder) },
  });
}

async function relink({ cloudPath, folderName }: SyncedFolder): Promise<void> {
  // What it says is about the old folder.
  closeOverlay('folderSync');
  try {
    const tie = await tieAnew(cloudPath);
    if (!tie) return;
    sendWindowEvent(SYNC_CHANGED_EVENT, { cloudPath });
    sendWindowEvent(TRIGGER_SYNC_EVENT, { cloudPath, folderName: folderName || cloudPath, ...tie });
  } catch (failure) {
    log.debug('relink failed', errText(failure, '').slice(0, 120));
  }
}

/** Null when no folder was chosen. A browser doesn't say where one lies. */
async function tieAnew(cloudPath: string): Promise<{ localPath?: string } | null> {
  if (!isElectron()) {
    const { setupBrowserSync } = await import('../../drive/sync/browser-sync.ts');
    return (await setupBrowserSync(cloudPath)).success ? {} : null;
  }
  const picked = await window.veskarune.invoke('sync:pickLocalFolder');
  if (!picked.success) return null;
  const tied = await tieOnDesktop(cloudPath, picked.localPath);
  if (!tied.success) showToast(tied.error || t('sync.errFailed'), { kind: 'error', code: 'sync_failed' });
  return tied.success ? { localPath: picked.localPath } : null;
}

async function syncNow(folder: SyncedFolder): Promise<void> {
  // The desktop program syncs one way at a time: the person says which.
  if (isElectron()) return showSyncOverlay(folder);
  const { cloudPath } = folder;
  const name = folder.folderName || leafOf(cloudPath);
  const running = showToast(t('sync.running', { name }), { kind: 'loading' });
  try {
    const { performBrowserSync } = await import('../../drive/sync/browser-sync.ts');
    const { conflicts, errors } = await performBrowserSync(cloudPath);
    // Each conflict stands among the errors, too, and has its dialog.
    if (errors.length > conflicts.length) throw new Error(errors[0]);
    if (conflicts.length === 0) showToast(t('sync.inStep', { name }), { kind: 'success' });
  } catch (failure) {
    log.warn('run failed', errText(failure, '').split(':')[0]);
    showToast(t('sync.errFailed'), { kind: 'error', code: 'sync_failed' });
  }
  running.dismiss();
  showSynced(cloudPath);
}
