// What each file of a tied folder held when both sides were last alike. By this a sync tells who has changed a file,
// and which files it may remove.
import { createHash } from 'node:crypto';
import { join } from 'node:path';
import { readRecordToChange, writeRecord } from './kept-record.ts';

export interface SyncHashEntry {
  /** `digestOf` the content. */
  localHash: string;
  /** The service's tag for that content; empty when it isn't known. */
  cloudETag: string;
  lastSyncedAt: string;
}

/** The file in which the entries of one local folder are kept. */
export interface SyncHashStore {
  /** The cloud folder that it was last in step with. */
  cloudPath: string;
  /** By the file's path below the folder. */
  files: Record<string, SyncHashEntry>;
}

/** The same in memory. */
export type SyncHashes = Map<string, SyncHashEntry>;

export interface TiedPaths {
  cloudPath: string;
  localPath: string;
}

/** Empty for a local folder that was last in step with another cloud folder. */
export async function readHashStore(userData: string, tie: TiedPaths): Promise<SyncHashes> {
  const store = await readRecordToChange(pathOf(userData, tie));
  if (store?.cloudPath !== tie.cloudPath) return new Map();
  return new Map(
    Object.entries((store.files ?? {}) as Record<string, SyncHashEntry>).filter(
      ([, entry]) => typeof entry?.localHash === 'string',
    ),
  );
}

export function writeHashStore(userData: string, tie: TiedPaths, hashes: SyncHashes): Promise<void> {
  const store: SyncHashStore = { cloudPath: tie.cloudPath, files: Object.fromEntries(hashes) };
  return writeRecord(pathOf(userData, tie), store);
}

function pathOf(userData: string, { localPath }: TiedPaths): string {
  return join(userData, 'folder-sync', `${createHash('sha256').update(localPath).digest('hex')}.json`);
}
