// Settles a file that differs on both sides, as the person has chosen. Their choice is about what both sides held when they
// were asked: where somebody has written since, both files stay, and so does the question. What it replaces is kept in the
// folder's hidden trash.
import { type ConflictChoice, type ConflictsAsked, takesPart } from '../folder-sync.ts';
import {
  type CloudFolder,
  cloudListFiles,
  cloudStillHolds,
  safeCloudRead,
  safeCloudWrite,
} from './cloud-folder.ts';
import { cloudUploadBinary } from './cloud-upload.ts';
import type { FileContent } from './file-content.ts';
import type { FolderHere, SyncedFile } from './folder-here.ts';

export interface ConflictFacts {
  here: FolderHere;
  cloud: CloudFolder;
  /** What the last run has asked about. */
  asked?: ConflictsAsked | undefined;
  /** Which contents can be chosen at all. */
  mayKeep?: (content: FileContent) => boolean;
}

/** Answers what both sides hold by then; null when the choice couldn't be followed. */
export async function settleConflict(
  relPath: string,
  choice: ConflictChoice,
  { here, cloud, asked, mayKeep = () => true }: ConflictFacts,
): Promise<SyncedFile | null> {
  if (!here.canHold(relPath) || !takesPart(relPath)) return null;
  if (choice !== 'keep-local' && choice !== 'keep-cloud') return null;
  const key = relPath.normalize('NFC');
  const listed = (await cloudListFiles(cloud))?.find((one) => one.key.normalize('NFC') === key);
  const file = listed ?? { key, size: 0, etag: '' };
  const own = await here.lookAt(key);
  const read = listed ? await safeCloudRead(cloud, file) : null;
  if (!own || (listed && !read)) return null;
  const there = read && (await cloud.digestOf(read.content));
  const seen = asked?.get(key);
  if (seen && (seen.here !== own.digest || seen.there !== there)) return null;

  const [chosen, replaced] =
    choice === 'keep-local' ? [own.content, read?.content] : [read?.content, own.content];
  if (chosen == null || !mayKeep(chosen)) return null;
  if (replaced != null && own.digest !== there && !(await here.keepCopy(key, replaced))) return null;
  let kept: Pick<SyncedFile, 'file'> | null = own;
  if (choice === 'keep-cloud') kept = await here.write(own.place, chosen);
  else if (typeof chosen === 'string') {
    if (!(await safeCloudWrite(cloud, file, chosen, there, { keepsVersion: true })).ok) return null;
  } else {
    const landing = { replaces: there !== null, mayLand: () => cloudStillHolds(cloud, file, there) };
    if (!(await cloudUploadBinary(cloud, file.key, chosen, landing))) return null;
  }
  if (!kept) return null;
  asked?.delete(key);
  const localHash = (choice === 'keep-local' ? own.digest : there)!;
  return { localHash, cloudETag: '', lastSyncedAt: new Date().toISOString(), file: kept.file };
}
