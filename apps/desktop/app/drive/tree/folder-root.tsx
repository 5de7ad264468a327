// A top-level folder's row. It tells when only some people see the folder, and when it is kept in step with one on the computer.
import { RefreshCw, TriangleAlert, Unlink } from 'lucide-react';
import { type MouseEvent, memo, type ReactNode, useEffect, useState } from 'react';
import { isElectron, isLocalContext } from '../../core/host/host.ts';
import {
  OPEN_SYNC_CONFLICTS_EVENT,
  OPEN_SYNC_OVERLAY_EVENT,
  SYNC_CHANGED_EVENT,
  SYNC_CONFLICTS_EVENT,
  SYNC_CONFLICTS_RESOLVED_EVENT,
  type SyncedFolder,
  sendWindowEvent,
} from '../../core/window-events.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { PrivateMark, useWhoSees } from '../browser/rows/private-mark.tsx';
import { toEpochMs } from '../model/folder-entry.ts';
import { isOwnTie } from '../sync/own-ties.ts';
import { clickPoint, TreeItem, type TreeItemProps } from './tree-item.tsx';

export interface FolderSyncInfo {
  /** The folder on disk; in a browser, its name. */
  localPath: string;
  enabled: boolean;
  /** The folder on disk is gone. */
  broken: boolean;
  inSync: boolean;
  hasConflicts: boolean;
}

/**
 * Compared only when the state is read. No timer reads it again, so a badge can go on showing
 * "inSync" after the minute is over, until the next news or a remount.
 */
const IN_SYNC_MS = 60_000;
const SYNC_NEWS = [SYNC_CHANGED_EVENT, SYNC_CONFLICTS_EVENT, SYNC_CONFLICTS_RESOLVED_EVENT];
const LOOKS = { conflicts: TriangleAlert, broken: Unlink, inSync: RefreshCw, synced: RefreshCw };

/**
 * Loaded at the first call, so that the browser's sync code is not part of what the tree loads at
 * its start. Later calls get the same module.
 */
const browserSync = () => import('../sync/browser-sync.ts');

export const FolderRoot = memo(function FolderRoot(props: TreeItemProps): ReactNode {
  const { t } = useTranslation();
  const sync = useFolderSync(props.row.path, props.control.hasSyncConflicts);
  const { accessScope, hasOtherMembers = false } = props.row.entry;
  const sight = { isPrivate: accessScope === 'PRIVATE', isShared: hasOtherMembers };
  const badges = (
    <>
      <PrivateMark item={sight} t={t} />
      {sync && <SyncBadge {...props} sync={sync} />}
    </>
  );
  return <TreeItem {...props} description={useWhoSees(sight, t)} badge={badges} />;
});

/** Null for a folder that is not synced, or whose state can't be read. */
export async function readFolderSync(path: string): Promise<Omit<FolderSyncInfo, 'hasConflicts'> | null> {
  // A time that can't be read counts as 0, the year 1970, and so is not recent.
  const isRecent = (time: unknown): boolean => Date.now() - (toEpochMs(time) ?? 0) < IN_SYNC_MS;
  try {
    if (isElectron()) {
      const answer = await window.veskarune.invoke('sync:get', path);
      // A failed answer, no tie, and a tie that isOwnTie turns down all look the same to the
      // caller: not synced.
      if (!answer.success || !answer.sync || !isOwnTie(answer.sync)) return null;
      const { localPath, enabled, lastSyncedAt } = answer.sync;
      // Anything but a clear yes counts as gone, also an answer without `exists`.
      const broken = (await window.veskarune.invoke('fs:exists', localPath)).exists !== true;
      // A tie without `enabled` counts as enabled. A broken one is not in sync, however recent its
      // last run was.
      return { localPath, enabled: enabled !== false, broken, inSync: !broken && isRecent(lastSyncedAt) };
    }
    const record = await (await browserSync()).getBrowserSyncInfoAsync(path);
    return (
      record && {
        localPath: record.directoryName,
        enabled: true,
        broken: false,
        inSync: isRecent(record.lastSyncedAt),
      }
    );
  } catch {
    // The badge is an extra: a failed read leaves the row without one instead of breaking the
    // tree.
    return null;
  }
}

/** Opens the dialog of a folder that is tied to one on the computer. A browser may ask the person first. */
export async function showSync(folder: SyncedFolder): Promise<void> {
  // In a browser without permission nothing opens and nothing is told.
  if (isElectron() || (await mayReadDisk(folder.cloudPath))) sendWindowEvent(OPEN_SYNC_OVERLAY_EVENT, folder);
}

function useFolderSync(path: string, hasConflicts: (path: string) => boolean): FolderSyncInfo | null {
  const [sync, setSync] = useState<FolderSyncInfo | null>(null);
  // `hasConflicts` is a dependency, so the caller should hand over the same function between
  // renders. A new one each time would read the state again each time.
  useEffect(() => {
    // These folders are on the computer already.
    if (isLocalContext()) return;
    // One abort does two things: it takes the listeners away, and it keeps a read that is still
    // under way from setting the state of an earlier path.
    const stop = new AbortController();
    const read = async (): Promise<void> => {
      const state = await readFolderSync(path);
      if (!stop.signal.aborted) setSync(state && { ...state, hasConflicts: hasConflicts(path) });
    };
    const hear = (event: Event): void => {
      // The news goes to the whole window, so each row picks out its own path. The detail may be
      // null.
      if ((event as CustomEvent<SyncedFolder | null>).detail?.cloudPath === path) void read();
    };
    // Listening starts before the first read, so that a change during that read is heard.
    for (const name of SYNC_NEWS) window.addEventListener(name, hear, { signal: stop.signal });
    void read();
    return () => stop.abort();
  }, [path, hasConflicts]);
  return sync;
}

function SyncBadge({ row, control, sync }: TreeItemProps & { sync: FolderSyncInfo }): ReactNode {
  const { t } = useTranslation();
  // The order is the rank. A folder that is both broken and in conflict shows "conflicts", and the
  // click below follows the same rank.
  const state = sync.hasConflicts ? 'conflicts' : sync.broken ? 'broken' : sync.inSync ? 'inSync' : 'synced';
  const Icon = LOOKS[state];
  const label = t(`tree.sync.${state}`, { folder: sync.localPath });
  const open = async (event: MouseEvent): Promise<void> => {
    // The badge lies inside the row. Without these two calls the click would count for the row as
    // well.
    event.preventDefault();
    event.stopPropagation();
    const folder: SyncedFolder = { cloudPath: row.path, folderName: row.entry.name };
    if (sync.hasConflicts) sendWindowEvent(OPEN_SYNC_CONFLICTS_EVENT, folder);
    else if (sync.broken) control.openMenu(row, clickPoint(event), true);
    else await showSync({ ...folder, localPath: sync.localPath });
  };
  return (
    <button
      type="button"
      className="ft-sync"
      data-state={state}
      aria-label={label}
      title={label}
      onClick={open}
    >
      <Icon size={14} aria-hidden="true" />
    </button>
  );
}

/**
 * A module that fails to load and a failed permission request both count as a no.
 */
function mayReadDisk(path: string): Promise<boolean> {
  return browserSync()
    .then((sync) => sync.ensureBrowserSyncPermission(path))
    .catch(() => false);
}
