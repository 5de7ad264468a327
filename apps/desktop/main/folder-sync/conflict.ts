// Settles a file that differs on both sides, as the person has chosen. Their choice is about what both sides held when they
// were asked: where somebody has written since, both files stay, and so does the question. What it replaces is kept in the
// folder's hidden trash.
import {
  type CloudFileMeta,
  type ConflictChoice,
  type ConflictsAsked,
  getContentType,
  takesPart,
} from '#shared/files/folder-sync.ts';
import { findInside } from '../files/inside-folder.ts';
import { fileOf } from '../workspace/same-file.ts';
import { cloudUploadBinary } from './chunked-upload.ts';
import {
  type CloudContent,
  type CloudFolder,
  cloudListFiles,
  cloudStillHolds,
  safeCloudRead,
  safeCloudWrite,
} from './cloud-files.ts';
import { digestOf } from './file-content.ts';
import { keepCopy, type LocalFile, readLocalFile, safeWriteFile, staysInside } from './folder-files.ts';
import { readHashStore, type TiedPaths, writeHashStore } from './hash-store.ts';

export interface ConflictPlace {
  cloud: CloudFolder;
  userData: string;
  asked?: ConflictsAsked;
}

/** True when both sides hold the chosen file. Fails when this computer's is to be kept and there is none. */
export async function resolveConflict(
  tie: TiedPaths,
  relPath: string,
  choice: ConflictChoice,
  { cloud, userData, asked }: ConflictPlace,
): Promise<boolean> {
  if (!staysInside(relPath) || !takesPart(relPath)) return false;
  if (choice !== 'keep-local' && choice !== 'keep-cloud') return false;
  const key = relPath.normalize('NFC');
  const listing = await cloudListFiles(cloud);
  const file = listing?.find((one) => one.key.normalize('NFC') === key);
  const here = await readLocalFile(tie.localPath, key);
  if (!here) return false;
  if (choice === 'keep-local' && here.content === null) throw new Error('This file is not on this computer');
  const read = file ? await safeCloudRead(cloud, file) : null;
  if (file && !read) return false;
  const there = read && digestOf(read.content);
  const seen = asked?.get(key);
  if (seen && (seen.here !== here.digest || seen.there !== there)) return false;
  if (choice === 'keep-cloud' && !read) return false;
  const replaced = choice === 'keep-local' ? read?.content : here.content;
  if (replaced != null && here.digest !== there) await keepCopy(tie.localPath, key, replaced);
  const isKept =
    choice === 'keep-local'
      ? await keepLocal(here, cloud, file ?? { key, size: 0, etag: '' }, there)
      : await keepCloud(here, read);
  if (!isKept) return false;
  const localHash = (choice === 'keep-local' ? here.digest : there)!;
  const synced = await readHashStore(userData, tie);
  const kept = { localHash, cloudETag: '', lastSyncedAt: new Date().toISOString() };
  synced.set(key, { ...kept, file: fileOf(findInside(tie.localPath, key).facts) });
  await writeHashStore(userData, tie, synced);
  asked?.delete(key);
  return true;
}

async function keepLocal(
  { content }: LocalFile,
  cloud: CloudFolder,
  file: CloudFileMeta,
  there: string | null,
): Promise<boolean> {
  if (typeof content === 'string') return safeCloudWrite(cloud, file, content, there, { keepsVersion: true });
  const landing = { replaces: there !== null, mayLand: () => cloudStillHolds(cloud, file, there) };
  return cloudUploadBinary(cloud, file.key, content!, getContentType(file.key), landing);
}

/** The place is the one that was looked at: nobody's later words are replaced there. */
async function keepCloud({ place }: LocalFile, read: CloudContent | null): Promise<boolean> {
  return read !== null && safeWriteFile(place, read.content, digestOf(read.content));
}
