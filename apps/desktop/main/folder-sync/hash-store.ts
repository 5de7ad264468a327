// What each file of a tied folder held when both sides were last alike. By this a sync tells who has changed a file,
// and which files it may remove.
import { createHash } from 'node:crypto';
import { join } from 'node:path';
import type { FileHere, SyncedFile, SyncedFiles } from '#shared/files/sync/folder-here.ts';
import { isSameFile, numberOf } from '../workspace/same-file.ts';
import { readRecordToChange, writeRecord } from './kept-record.ts';

/** The file in which the entries of one local folder are kept. */
export interface SyncHashStore {
  /** The cloud folder that it was last in step with. */
  cloudPath: string;
  /** By the file's path below the folder. */
  files: Record<string, SyncedFile>;
  /** The mark of the only folder of which this holds. */
  folder?: string | undefined;
}

export interface TiedPaths {
  cloudPath: string;
  localPath: string;
}

/** Empty for a local folder that was last in step with another cloud folder. */
export async function readHashStore(userData: string, tie: TiedPaths): Promise<SyncedFiles> {
  const store = (await readRecordToChange(pathOf(userData, tie))) as Partial<SyncHashStore> | null;
  if (store?.cloudPath !== tie.cloudPath) return new Map();
  const files = Object.entries(store.files ?? {}).filter(([, entry]) => typeof entry?.localHash === 'string');
  return Object.assign(new Map(files), { folder: store.folder });
}

export function writeHashStore(userData: string, tie: TiedPaths, hashes: SyncedFiles): Promise<void> {
  const { folder } = hashes;
  const store: SyncHashStore = { cloudPath: tie.cloudPath, files: Object.fromEntries(hashes), folder };
  return writeRecord(pathOf(userData, tie), store);
}

/** Under which name the last sync has seen each of these files. */
export function formerNames(hashes: SyncedFiles, files: ReadonlyMap<string, FileHere>): Map<string, string> {
  const isThere = (key: string) => isSameFile(hashes.get(key)?.file, files.get(key)?.file);
  const names = new Map<string, string>();
  // What is still at its place hasn't moved: a second name may lead to it, and on some disks a copy passes for the same file.
  const gone = [...hashes.keys()].filter((key) => !isThere(key));
  const seen = Map.groupBy(gone, (key) => numberOf(hashes.get(key)!.file ?? ''));
  for (const [key, { file }] of files) {
    const before = isThere(key)
      ? key
      : seen.get(numberOf(file ?? ''))?.find((one) => isSameFile(hashes.get(one)!.file, file));
    if (before !== undefined) names.set(key, before);
  }
  return names;
}

function pathOf(userData: string, { localPath }: TiedPaths): string {
  return join(userData, 'folder-sync', `${createHash('sha256').update(localPath).digest('hex')}.json`);
}
