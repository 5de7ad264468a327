// Keeps folders of the drive in step with folders on the person's disk, where the browser can: which folders are bound,
// and the runs over them. Nothing here fails: a refusal is an answer.

import { leafOf } from '#shared/files/drive-path.ts';
import {
  type ConflictsAsked,
  GUARD_WORDS,
  guardOf,
  type KnownAndThere,
  type MirrorResult,
  swappedWith,
} from '#shared/files/folder-sync.ts';
import { cloudListFiles } from '#shared/files/sync/cloud-folder.ts';
import type { SyncedFiles } from '#shared/files/sync/folder-here.ts';
import type { SyncDirection } from '#shared/files/sync/mirror-run.ts';
import { syncFolder } from '#shared/files/sync/sync-folder.ts';
import {
  SYNC_CHANGED_EVENT,
  SYNC_CONFLICTS_EVENT,
  SYNC_PROGRESS_EVENT,
  type SyncConflicts,
  type SyncProgress,
  sendWindowEvent,
} from '../../core/window-events.ts';
import { translateStandalone } from '../../core/words/translate.ts';
import type { UploadedFileRecord } from '../uploads/overlay/read-for-upload.ts';
import { cloudFolder } from './cloud-folder.ts';
import { md5Browser } from './file-content.ts';
import {
  boundPathsInDB,
  loadHandleFromDB,
  loadHashesFromDB,
  removeHandleFromDB,
  type SyncHashEntry,
  saveHandleToDB,
  saveHashesToDB,
} from './handle-store.ts';
import { markOf } from './local-files.ts';
import { pickedFolder } from './picked-folder.ts';

export interface BrowserSyncRecord {
  /** The drive folder. */
  cloudPath: string;
  directoryHandle: FileSystemDirectoryHandle;
  /** Null while nothing is known to have been synced. */
  lastSyncedAt: string | null;
}

/** Files above this size that aren't text are handed over without their content. In bytes. */
const CHUNK_SIZE = 1_048_576;

/** The bindings that this window has looked up, by the drive folder. */
export const activeSyncs = new Map<string, BrowserSyncRecord>();

/** What the last run of each drive folder has left for the person to settle. */
export const askedAbout = new Map<string, ConflictsAsked>();

/** Binds a folder, or binds it to another one of the disk. Without a handle, the person is asked for the folder. */
export async function setupBrowserSync(
  cloudPath: string,
  existing?: FileSystemDirectoryHandle | null,
): Promise<{ success: true; directoryName: string } | { success: false }> {
  try {
    const directoryHandle = existing ?? (await window.showDirectoryPicker({ mode: 'readwrite' }));
    return await oneAtATime(cloudPath, async () => {
      activeSyncs.set(cloudPath, { cloudPath, directoryHandle, lastSyncedAt: new Date().toISOString() });
      // What an earlier binding has copied says nothing about this one.
      const folder = await markOf(directoryHandle);
      await saveHashesToDB(cloudPath, Object.assign(new Map(), { folder }));
      await saveHandleToDB(cloudPath, directoryHandle);
      return { success: true, directoryName: directoryHandle.name };
    });
  } catch {
    return { success: false };
  }
}

/** What lies on either side stays there. */
export function endBrowserSync(cloudPath: string): Promise<void> {
  return oneAtATime(cloudPath, async () => {
    await removeHandleFromDB(cloudPath);
    await saveHashesToDB(cloudPath, new Map());
    activeSyncs.delete(cloudPath);
    askedAbout.delete(cloudPath);
  });
}

/** The drive folders that are bound, whichever window has bound them. One of them may be known to this window alone by now. */
export async function boundFolders(): Promise<string[]> {
  return [...new Set([...activeSyncs.keys(), ...(await boundPathsInDB())])];
}

/** The drive folder has another path. What both sides held is still known. */
export function moveBrowserSync(cloudPath: string, newPath: string): Promise<void> {
  return oneAtATime(cloudPath, async () => {
    const handle = await loadHandleFromDB(cloudPath);
    // Another window of the person was quicker.
    if (!handle) return;
    await saveHashesToDB(newPath, await loadHashesFromDB(cloudPath));
    await saveHandleToDB(newPath, handle);
    await removeHandleFromDB(cloudPath);
    await saveHashesToDB(cloudPath, new Map());
  }).finally(() => {
    activeSyncs.delete(cloudPath);
    askedAbout.delete(cloudPath);
  });
}

export async function getBrowserSyncInfoAsync(
  cloudPath: string,
): Promise<{ directoryName: string; lastSyncedAt: string | null } | null> {
  const binding = await bindingOf(cloudPath);
  return binding && { directoryName: binding.directoryHandle.name, lastSyncedAt: binding.lastSyncedAt };
}

/** Whether the files on the disk may be read and written now. The person may be asked. */
export async function ensureBrowserSyncPermission(cloudPath: string): Promise<boolean> {
  try {
    const handle = (await bindingOf(cloudPath))?.directoryHandle;
    if (!handle) return false;
    const mode = { mode: 'readwrite' } as const;
    return (
      (await handle.queryPermission(mode)) === 'granted' || (await handle.requestPermission(mode)) === 'granted'
    );
  } catch {
    return false;
  }
}

/** Notes that both sides hold these files alike. */
export function recordUploadedFiles(cloudPath: string, files: readonly UploadedFileRecord[]): Promise<void> {
  return noteSynced(cloudPath, async (hashes) => {
    for (const { relPath, content, isText, size } of files) {
      const isLarge = !isText && size > CHUNK_SIZE;
      const hash = isLarge ? String(size) : await md5Browser(content);
      hashes.set(relPath.normalize('NFC'), { ...syncedNow(hash), ...(isLarge ? { size } : {}) });
    }
  });
}

/** Changes what is remembered of a folder's files. */
export function noteSynced(cloudPath: string, change: (hashes: SyncedFiles) => Promise<void>): Promise<void> {
  return oneAtATime(cloudPath, async () => {
    // Read anew each time: another window may have synced the folder since.
    const hashes = await loadHashesFromDB(cloudPath);
    await change(hashes);
    await saveHashesToDB(cloudPath, hashes);
  });
}

export function syncedNow(hash: string): SyncHashEntry {
  return { localHash: hash, lastSyncedAt: new Date().toISOString() };
}

/** Makes the cloud's folder like the one on the disk. */
export function performBrowserMirrorUp(cloudPath: string): Promise<MirrorResult> {
  return run(cloudPath, 'up');
}

/** Makes the folder on the disk like the cloud's. */
export function performBrowserMirrorDown(cloudPath: string): Promise<MirrorResult> {
  return run(cloudPath, 'down');
}

/**
 * Brings the changes of each side to the other, and back what one side lacks. Files changed on both sides stay as they
 * are, and the shell hears of them; with `silent` it opens no dialog by itself.
 */
export async function performBrowserSync(cloudPath: string, { silent = false } = {}): Promise<MirrorResult> {
  const result = await run(cloudPath, 'both');
  if (result.conflicts.length > 0) {
    const conflicts = result.conflicts.map((relativePath) => ({ relativePath }));
    const news: SyncConflicts = { cloudPath, folderName: leafOf(cloudPath), conflicts, silent };
    sendWindowEvent(SYNC_CONFLICTS_EVENT, news);
  }
  return result;
}

/** Where a drive folder has swapped names with another one since it was synced, what is bound to them is swapped, too. */
async function followSwap(cloudPath: string): Promise<void> {
  const others = (await boundFolders()).filter((path) => path !== cloudPath);
  const lookAt = async (path: string): Promise<KnownAndThere> => {
    const synced = [...(await loadHashesFromDB(path)).keys()];
    const cloud = synced.length ? await cloudListFiles(cloudFolder(path)) : [];
    return { synced, cloud: cloud ?? [] };
  };
  const other = await swappedWith(cloudPath, others, lookAt);
  if (other === undefined) return;
  await oneAtATime(cloudPath, () => oneAtATime(other, () => swapBindings(cloudPath, other)));
  for (const path of [cloudPath, other]) sendWindowEvent(SYNC_CHANGED_EVENT, { cloudPath: path });
}

async function swapBindings(one: string, other: string): Promise<void> {
  const [ones, others] = await Promise.all([one, other].map(loadHandleFromDB));
  if (!ones || !others) return;
  const [onesFiles, othersFiles] = await Promise.all([one, other].map(loadHashesFromDB));
  await saveHandleToDB(one, others);
  await saveHandleToDB(other, ones);
  await saveHashesToDB(one, othersFiles!);
  await saveHashesToDB(other, onesFiles!);
  for (const path of [one, other]) {
    activeSyncs.delete(path);
    askedAbout.delete(path);
  }
}

/** Two windows, or a run and a person's choice, never work on one folder at the same time. */
export function oneAtATime<T>(cloudPath: string, work: () => Promise<T>): Promise<T> {
  return navigator.locks.request(`lx-folder-sync:${cloudPath}`, work) as Promise<T>;
}

async function run(cloudPath: string, direction: SyncDirection): Promise<MirrorResult> {
  if (!(await bindingOf(cloudPath))) return stopped('desktop.sync.notTied');
  // The browser asks the person only right after their press.
  if (!(await ensureBrowserSyncPermission(cloudPath))) return stopped('sync.notAllowed');
  // One after the other: two runs would swap them twice.
  await navigator.locks.request('lx-folder-sync-swaps', () => followSwap(cloudPath)).catch(() => {});
  // By now it may be another folder.
  if (!(await ensureBrowserSyncPermission(cloudPath))) return stopped('sync.notAllowed');
  try {
    return await oneAtATime(cloudPath, () => runAlone(cloudPath, direction));
  } catch {
    return stopped('desktop.sync.failed');
  }
}

async function runAlone(cloudPath: string, direction: SyncDirection): Promise<MirrorResult> {
  const binding = await currentBinding(cloudPath);
  const asked: ConflictsAsked = new Map();
  const result = await syncFolder({
    direction,
    here: pickedFolder(binding.directoryHandle),
    cloud: cloudFolder(cloudPath),
    readKnown: () => loadHashesFromDB(cloudPath),
    saveKnown: (synced) => saveHashesToDB(cloudPath, synced),
    asked,
    onProgress(done, total) {
      const news: SyncProgress = { cloudPath, done, total };
      sendWindowEvent(SYNC_PROGRESS_EVENT, news);
    },
    saysWhy: true,
  });
  const guard = guardOf(result);
  if (guard) return stopped(GUARD_WORDS[guard]);
  askedAbout.set(cloudPath, asked);
  binding.lastSyncedAt = new Date().toISOString();
  return result;
}

async function bindingOf(cloudPath: string): Promise<BrowserSyncRecord | null> {
  return activeSyncs.get(cloudPath) ?? storedBinding(cloudPath);
}

async function storedBinding(cloudPath: string): Promise<BrowserSyncRecord | null> {
  const directoryHandle = await loadHandleFromDB(cloudPath);
  if (!directoryHandle) return null;
  const times = [...(await loadHashesFromDB(cloudPath)).values()].map((entry) => entry.lastSyncedAt);
  const binding = { cloudPath, directoryHandle, lastSyncedAt: times.sort().at(-1) ?? null };
  activeSyncs.set(cloudPath, binding);
  return binding;
}

/** Another window may have bound the drive folder to another folder of the disk since this one looked. */
async function currentBinding(cloudPath: string): Promise<BrowserSyncRecord> {
  const held = activeSyncs.get(cloudPath)!;
  const stored = await loadHandleFromDB(cloudPath);
  if (!stored || (await stored.isSameEntry(held.directoryHandle))) return held;
  return (await storedBinding(cloudPath)) ?? held;
}

/** A run that changed nothing says why. */
function stopped(reason: string): MirrorResult {
  return { uploaded: [], downloaded: [], conflicts: [], left: [], errors: [translateStandalone(reason)] };
}

declare global {
  // Chromium's own; the standard library doesn't know them yet.
  interface Window {
    showDirectoryPicker(options?: { mode?: 'read' | 'readwrite' }): Promise<FileSystemDirectoryHandle>;
  }
  interface FileSystemHandle {
    queryPermission(wish: { mode: 'read' | 'readwrite' }): Promise<PermissionState>;
    requestPermission(wish: { mode: 'read' | 'readwrite' }): Promise<PermissionState>;
  }
}
