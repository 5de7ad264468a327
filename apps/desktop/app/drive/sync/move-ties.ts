// A synced folder stays tied to its folder on this computer when it gets another name or place in the drive.
import { isInside } from '#shared/files/drive-path.ts';
import { isElectron } from '../../core/host/host.ts';
import { createLogger } from '../../core/log/logger.ts';
import { errText } from '../../core/service/network-error.ts';
import { SYNC_CHANGED_EVENT, sendWindowEvent } from '../../core/window-events.ts';

const log = createLogger('folder-sync');

/** For the ties of the desktop program. Never fails. The next run asks about every file that differs. */
export async function moveTies(oldPath: string, newPath: string): Promise<void> {
  if (!isElectron() || oldPath === newPath) return;
  try {
    const listed = await window.veskarune.invoke('sync:list');
    for (const { cloudPath, localPath } of listed.success ? listed.folders : []) {
      if (!isInside(cloudPath, oldPath)) continue;
      const moved = newPath + cloudPath.slice(oldPath.length);
      if (!(await window.veskarune.invoke('sync:add', moved, localPath)).success) continue;
      await window.veskarune.invoke('sync:remove', cloudPath);
      sendWindowEvent(SYNC_CHANGED_EVENT, { cloudPath: moved });
    }
  } catch (failure) {
    log.warn('a tie did not follow its folder', errText(failure, '').slice(0, 120));
  }
}
