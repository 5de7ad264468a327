// What each file of a tied folder held when both sides were last alike. By this a sync tells who has changed a file,
// and which files it may remove.
import { createHash } from 'node:crypto';
import { statSync } from 'node:fs';
import { join } from 'node:path';
import { findInside } from '../files/inside-folder.ts';
import { fileOf, isSameFile, numberOf } from '../workspace/same-file.ts';
import { readRecordToChange, writeRecord } from './kept-record.ts';

export interface SyncHashEntry {
  /** `digestOf` the content. */
  localHash: string;
  /** The service's tag for that content; empty when it isn't known. */
  cloudETag: string;
  lastSyncedAt: string;
  /** `fileOf` what lay here: it is found by that under another name. */
  file?: string | null;
}

/** The file in which the entries of one local folder are kept. */
export interface SyncHashStore {
  /** The cloud folder that it was last in step with. */
  cloudPath: string;
  /** By the file's path below the folder. */
  files: Record<string, SyncHashEntry>;
  /** The only folder of which this holds, where that may not be the one that lies here later. */
  folder?: string;
}

/** The same in memory. */
export type SyncHashes = Map<string, SyncHashEntry> & Pick<SyncHashStore, 'folder'>;

export interface TiedPaths {
  cloudPath: string;
  localPath: string;
}

/** Empty for a local folder that was last in step with another cloud folder, and where another local one was. */
export async function readHashStore(userData: string, tie: TiedPaths): Promise<SyncHashes> {
  const store = (await readRecordToChange(pathOf(userData, tie))) as Partial<SyncHashStore> | null;
  if (store?.cloudPath !== tie.cloudPath) return new Map();
  const files = Object.entries(store.files ?? {}).filter(([, entry]) => typeof entry?.localHash === 'string');
  const folder = store.folder === undefined ? undefined : folderAt(tie.localPath);
  return Object.assign(new Map(folder === store.folder ? files : []), { folder });
}

export function writeHashStore(userData: string, tie: TiedPaths, hashes: SyncHashes): Promise<void> {
  const { folder } = hashes;
  const store: SyncHashStore = { cloudPath: tie.cloudPath, files: Object.fromEntries(hashes), folder };
  return writeRecord(pathOf(userData, tie), store);
}

/**
 * To be called before everything is fetched anew into a folder that has lost it all. Its disk may only be away, and comes back with older
 * files: what is known from now on says nothing about those.
 */
export function holdsOnlyHere(hashes: SyncHashes, { localPath }: TiedPaths): void {
  hashes.folder = folderAt(localPath);
}

/** Under which name the last sync has seen each of these files. */
export function formerNames(
  hashes: SyncHashes,
  files: ReadonlyMap<string, string | null>,
): Map<string, string> {
  const isThere = (key: string) => isSameFile(hashes.get(key)?.file, files.get(key));
  const names = new Map<string, string>();
  // What is still at its place hasn't moved: a second name may lead to it, and on some disks a copy passes for the same file.
  const gone = [...hashes.keys()].filter((key) => !isThere(key));
  const seen = Map.groupBy(gone, (key) => numberOf(hashes.get(key)!.file ?? ''));
  for (const [key, file] of files) {
    const before = isThere(key)
      ? key
      : seen.get(numberOf(file ?? ''))?.find((one) => isSameFile(hashes.get(one)!.file, file));
    if (before !== undefined) names.set(key, before);
  }
  return names;
}

/** Whether a synced folder lies elsewhere by now: most of the very files that the last sync has seen are there, and none is where it was. */
export function hasMoved(hashes: SyncHashes, from: string, to: string): boolean {
  const countIn = (folder: string) =>
    [...hashes].filter(([key, { file }]) => isSameFile(file, fileIn(folder, key))).length;
  return countIn(to) * 2 > hashes.size && countIn(from) === 0;
}

function fileIn(folder: string, key: string): string | null {
  try {
    return fileOf(findInside(folder, key).facts);
  } catch {
    return null;
  }
}

/** Tells one folder from another that lies at the same path later. Some disks number theirs anew each time that they are connected. */
function folderAt(path: string): string {
  const facts = statSync(path, { throwIfNoEntry: false });
  return facts ? String(facts.birthtimeMs || facts.ino) : '';
}

function pathOf(userData: string, { localPath }: TiedPaths): string {
  return join(userData, 'folder-sync', `${createHash('sha256').update(localPath).digest('hex')}.json`);
}
