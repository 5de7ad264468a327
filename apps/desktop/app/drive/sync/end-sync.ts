// Lets a folder go that was kept in sync with one on this computer. What lies on either side stays there.
import { isElectron } from '../../core/host/host.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { errText } from '../../core/service/network-error.ts';
import { SYNC_CHANGED_EVENT, type SyncedFolder, sendWindowEvent } from '../../core/window-events.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';

/** Tells the person what came of it. False when the folder is still synced. */
export async function endSync({ cloudPath, folderName }: SyncedFolder): Promise<boolean> {
  try {
    if (isElectron()) {
      const answer = await window.veskarune.invoke('sync:remove', cloudPath);
      if (!answer.success) throw new Error(answer.error);
    } else await (await import('./browser-sync.ts')).endBrowserSync(cloudPath);
  } catch (failure) {
    showToast(errText(failure, t('sync.errFailed')), { kind: 'error', code: 'sync_failed' });
    return false;
  }
  sendWindowEvent(SYNC_CHANGED_EVENT, { cloudPath });
  showToast(t('sync.stopped', { name: folderName ?? cloudPath }), { kind: 'success' });
  return true;
}
