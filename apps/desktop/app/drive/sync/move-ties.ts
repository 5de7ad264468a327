// A synced folder stays tied to its folder on this computer when it gets another name or place in the drive. When it is
// deleted the tie ends: the next folder of its name is another one, and would empty the folder on this computer. Both hold for the
// ties of everybody who signs in on this computer, and each stays theirs.
import { isInside } from '#shared/files/drive-path.ts';
import type { SyncEntry } from '#shared/shell/channels.ts';
import { isElectron, isLocalContext } from '../../core/host/host.ts';
import { createLogger } from '../../core/log/logger.ts';
import { errText } from '../../core/service/network-error.ts';
import { SYNC_CHANGED_EVENT, sendWindowEvent } from '../../core/window-events.ts';
import { isOwnTie } from './own-ties.ts';

const log = createLogger('folder-sync');

/** Never fails. */
export async function moveTies(oldPath: string, newPath: string): Promise<void> {
  if (oldPath === newPath) return;
  await forTiesIn(oldPath, async (tie) => {
    const { cloudPath, localPath } = tie;
    const moved = newPath + cloudPath.slice(oldPath.length);
    if (localPath === undefined) await (await browserSync()).moveBrowserSync(cloudPath, moved);
    else if (!(await window.veskarune.invoke('sync:add', moved, localPath, tie)).success) return;
    else await window.veskarune.invoke('sync:remove', cloudPath);
    sendWindowEvent(SYNC_CHANGED_EVENT, { cloudPath: moved });
  });
}

/** The drive folders that the person has tied, by their paths when somebody here knew them last. Never fails. */
export async function tiedFolders(): Promise<string[]> {
  const ties = await allTies().catch(() => []);
  return ties.filter(isOwnTie).map(({ cloudPath }) => cloudPath);
}

/** For an item that has been deleted, here or by somebody else. What lies on this computer stays. Never fails. */
export function endTies(path: string): Promise<void> {
  return forTiesIn(path, async (tie) => {
    const { cloudPath, localPath } = tie;
    if (localPath === undefined) {
      const { endBrowserSync, loadHandleFromDB, setupBrowserSync } = await browserSync();
      const folder = await loadHandleFromDB(cloudPath);
      await endBrowserSync(cloudPath);
      if (folder) ended.push({ cloudPath, tieTo: (place) => setupBrowserSync(place, folder) });
    } else {
      await window.veskarune.invoke('sync:remove', cloudPath);
      ended.push({ cloudPath, tieTo: (place) => window.veskarune.invoke('sync:add', place, localPath, tie) });
    }
    sendWindowEvent(SYNC_CHANGED_EVENT, { cloudPath });
  });
}

/** For an item that has come back out of the trash. Never fails. */
export async function tieAgain(path: string, newPath: string): Promise<void> {
  for (const { cloudPath, tieTo } of ended.splice(0)) {
    if (!isInside(cloudPath, path)) {
      ended.push({ cloudPath, tieTo });
      continue;
    }
    const place = newPath + cloudPath.slice(path.length);
    await tieTo(place).catch(tellOfFailure);
    sendWindowEvent(SYNC_CHANGED_EVENT, { cloudPath: place });
  }
}

/** The ties of deleted folders, as long as this window is open. */
const ended: { cloudPath: string; tieTo(place: string): Promise<unknown> }[] = [];

/** The browser doesn't tell where its folders lie. */
type Tie = SyncEntry | { cloudPath: string; localPath?: undefined; accountId?: undefined };

const browserSync = async () => ({
  ...(await import('./browser-sync.ts')),
  ...(await import('./handle-store.ts')),
});

async function forTiesIn(path: string, change: (tie: Tie) => Promise<void>): Promise<void> {
  try {
    for (const tie of await allTies()) if (isInside(tie.cloudPath, path)) await change(tie);
  } catch (failure) {
    tellOfFailure(failure);
  }
}

function tellOfFailure(failure: unknown): void {
  log.warn('a tie did not follow its folder', errText(failure, '').slice(0, 120));
}

async function allTies(): Promise<readonly Tie[]> {
  // These folders are on the computer already.
  if (isLocalContext()) return [];
  if (isElectron()) {
    const listed = await window.veskarune.invoke('sync:list');
    return listed.success ? listed.folders : [];
  }
  if (!('showDirectoryPicker' in window)) return [];
  return (await (await browserSync()).boundFolders()).map((cloudPath) => ({ cloudPath }));
}
