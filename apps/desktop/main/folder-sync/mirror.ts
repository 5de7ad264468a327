// What a person can have done with a cloud folder and the folder of this computer that is tied to it.
import { mkdir } from 'node:fs/promises';
import type { ConflictChoice, ConflictsAsked, MirrorResult } from '#shared/files/folder-sync.ts';
import type { CloudFolder } from '#shared/files/sync/cloud-folder.ts';
import type { SyncedFiles } from '#shared/files/sync/folder-here.ts';
import { settleConflict } from '#shared/files/sync/settle-conflict.ts';
import { syncFolder } from '#shared/files/sync/sync-folder.ts';
import { diskFolder, type MoveToTrash } from './disk-folder.ts';
import { readHashStore, type TiedPaths, writeHashStore } from './hash-store.ts';

/** Makes the cloud folder like the one of this computer. */
export async function mirrorUp(
  tie: TiedPaths,
  cloud: CloudFolder,
  userData: string,
  asked?: ConflictsAsked,
): Promise<MirrorResult> {
  return syncFolder({
    direction: 'up',
    here: diskFolder(tie.localPath),
    cloud,
    asked,
    ...recordsOf(userData, tie),
  });
}

/** Makes the folder of this computer like the cloud's. What has been removed in the cloud goes to the trash here. */
export async function mirrorDown(
  tie: TiedPaths,
  cloud: CloudFolder,
  userData: string,
  moveToTrash: MoveToTrash,
  asked?: ConflictsAsked,
): Promise<MirrorResult> {
  await mkdir(tie.localPath, { recursive: true });
  const here = diskFolder(tie.localPath, moveToTrash);
  return syncFolder({ direction: 'down', here, cloud, asked, ...recordsOf(userData, tie) });
}

const recordsOf = (userData: string, tie: TiedPaths) => ({
  readKnown: () => readHashStore(userData, tie),
  saveKnown: (synced: SyncedFiles) => writeHashStore(userData, tie, synced),
});

export interface ConflictPlace {
  cloud: CloudFolder;
  userData: string;
  asked?: ConflictsAsked | undefined;
}

/** True when both sides hold the chosen file. Fails when this computer's is to be kept and there is none. */
export async function resolveConflict(
  tie: TiedPaths,
  relPath: string,
  choice: ConflictChoice,
  { cloud, userData, asked }: ConflictPlace,
): Promise<boolean> {
  const here = diskFolder(tie.localPath);
  if (choice === 'keep-local' && (await here.lookAt(relPath))?.digest === null)
    throw new Error('This file is not on this computer');
  const kept = await settleConflict(relPath, choice, { here, cloud, asked });
  if (!kept) return false;
  const synced = await readHashStore(userData, tie);
  synced.set(relPath.normalize('NFC'), kept);
  await writeHashStore(userData, tie, synced);
  return true;
}
