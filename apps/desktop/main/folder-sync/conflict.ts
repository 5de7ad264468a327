// Settles a file that differs on both sides, as the person has chosen.
import {
  type CloudFileMeta,
  type ConflictChoice,
  getContentType,
  takesPart,
} from '#shared/files/folder-sync.ts';
import { cloudUploadBinary } from './chunked-upload.ts';
import { type CloudFolder, cloudListFiles, cloudWriteFile, safeCloudRead } from './cloud-files.ts';
import { digestOf } from './file-content.ts';
import { type LocalFile, readLocalFile, safeWriteFile, staysInside } from './folder-files.ts';
import { readHashStore, type TiedPaths, writeHashStore } from './hash-store.ts';

/** True when both sides hold the chosen file. Fails when this computer's is to be kept and there is none. */
export async function resolveConflict(
  tie: TiedPaths,
  relPath: string,
  choice: ConflictChoice,
  cloud: CloudFolder,
  userData: string,
): Promise<boolean> {
  if (!staysInside(relPath) || !takesPart(relPath)) return false;
  if (choice !== 'keep-local' && choice !== 'keep-cloud') return false;
  const key = relPath.normalize('NFC');
  const listing = await cloudListFiles(cloud);
  const file = listing?.find((one) => one.key.normalize('NFC') === key);
  const here = await readLocalFile(tie.localPath, key);
  if (!here) return false;
  const localHash = await (choice === 'keep-local'
    ? keepLocal(here, cloud, key, file)
    : keepCloud(here, cloud, file));
  if (!localHash) return false;
  const synced = await readHashStore(userData, tie);
  synced.set(key, { localHash, cloudETag: '', lastSyncedAt: new Date().toISOString() });
  await writeHashStore(userData, tie, synced);
  return true;
}

/** Both answer the digest of what is kept, or null when it didn't reach the other side. */
async function keepLocal(
  { content, digest }: LocalFile,
  cloud: CloudFolder,
  key: string,
  there?: CloudFileMeta,
): Promise<string | null> {
  if (content === null) throw new Error('This file is not on this computer');
  const name = there?.key ?? key;
  const isKept =
    typeof content === 'string'
      ? await cloudWriteFile(cloud, name, content)
      : await cloudUploadBinary(cloud, name, content, getContentType(name), { replaces: Boolean(there) });
  return isKept ? digest : null;
}

async function keepCloud(
  { place }: LocalFile,
  cloud: CloudFolder,
  there?: CloudFileMeta,
): Promise<string | null> {
  const chosen = there && (await safeCloudRead(cloud, there));
  if (!chosen) return null;
  const digest = digestOf(chosen.content);
  return (await safeWriteFile(place, chosen.content, digest)) ? digest : null;
}
