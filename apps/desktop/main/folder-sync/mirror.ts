// Makes a cloud folder like the tied folder of this computer, or the other way round. A side that looks empty is more
// likely out of reach than cleared out: then nothing happens. Folders without files come along the first time alone: later,
// one that only one side has may have been removed or renamed on the other, and would come back for everybody.
import { mkdir, stat } from 'node:fs/promises';
import {
  type ConflictsAsked,
  isAnotherFolder,
  type MirrorGuard,
  type MirrorResult,
  takesPart,
} from '#shared/files/folder-sync.ts';
import { findInside } from '../files/inside-folder.ts';
import {
  type CloudFolder,
  cloudListDirsRelative,
  cloudListFiles,
  cloudWriteFolderMarker,
} from './cloud-files.ts';
import {
  type LocalFileMeta,
  scanLocalDirsRelative,
  scanLocalFilesMetadata,
  staysInside,
} from './folder-files.ts';
import { holdsOnlyHere, readHashStore, type TiedPaths } from './hash-store.ts';
import { MirrorRun, type MoveToTrash } from './mirror-run.ts';

export async function mirrorUp(
  tie: TiedPaths,
  cloud: CloudFolder,
  userData: string,
  asked?: ConflictsAsked,
): Promise<MirrorResult> {
  if (!(await isFolder(tie.localPath))) return stopped('LOCAL_FOLDER_MISSING');
  const files = await scanLocalFilesMetadata(tie.localPath);
  const listing = await cloudListFiles(cloud);
  if (!listing) return stopped('CLOUD_FOLDER_UNREACHABLE');
  const synced = await readHashStore(userData, tie);
  const run = new MirrorRun({ direction: 'up', tie, cloud, userData, files, listing, synced, asked });
  if (files.length === 0 && run.cloudFiles.size + synced.size > 0)
    return stopped('LOCAL_FOLDER_EMPTY_REFUSING_TO_WIPE_CLOUD');
  const isFirst = synced.size === 0;
  const result = await run.play();
  if (isFirst) await sendBareFolders(tie.localPath, files, cloud);
  return result;
}

/** What has been removed in the cloud goes to the trash here. */
export async function mirrorDown(
  tie: TiedPaths,
  cloud: CloudFolder,
  userData: string,
  moveToTrash: MoveToTrash,
  asked?: ConflictsAsked,
): Promise<MirrorResult> {
  await mkdir(tie.localPath, { recursive: true });
  const listing = await cloudListFiles(cloud);
  const files = await scanLocalFilesMetadata(tie.localPath);
  const synced = await readHashStore(userData, tie);
  if (files.length === 0 && synced.size > 0) holdsOnlyHere(synced, tie);
  const facts = { tie, cloud, userData, files, listing: listing ?? [], synced, asked, moveToTrash };
  const run = new MirrorRun({ ...facts, direction: 'down' });
  if (run.cloudFiles.size === 0 && files.length > 0) return stopped('CLOUD_EMPTY_REFUSING_TO_WIPE_LOCAL');
  if (!listing) return stopped('CLOUD_FOLDER_UNREACHABLE');
  const sizes = new Map(files.map(({ relPath, size }) => [relPath, size]));
  if (await isAnotherFolder(synced.keys(), run.cloudFiles, (key) => sizes.get(key))) synced.clear();
  const isFirst = synced.size === 0;
  const result = await run.play();
  if (isFirst)
    for (const relPath of await cloudListDirsRelative(cloud)) await makeFolder(tie.localPath, relPath);
  return result;
}

/** Folders with files in them come with their files. */
async function sendBareFolders(
  folder: string,
  files: readonly LocalFileMeta[],
  cloud: CloudFolder,
): Promise<void> {
  const holding = new Set(files.flatMap(foldersAbove));
  const bare = (await scanLocalDirsRelative(folder)).filter((relPath) => !holding.has(relPath));
  if (!bare.length) return;
  const there = new Set(await cloudListDirsRelative(cloud));
  for (const relPath of bare) if (!there.has(relPath)) await cloudWriteFolderMarker(cloud, relPath);
}

/** "a/b/c.txt" lies in "a" and "a/b". */
function foldersAbove({ relPath }: LocalFileMeta): string[] {
  return [...relPath.matchAll(/\//g)].map(({ index }) => relPath.slice(0, index));
}

async function makeFolder(folder: string, relPath: string): Promise<void> {
  if (!staysInside(relPath) || !relPath.split('/').every(takesPart)) return;
  try {
    await mkdir(findInside(folder, relPath).path, { recursive: true });
  } catch {
    // A file or a link is in the way, or the disk can't hold the name.
  }
}

function isFolder(path: string): Promise<boolean> {
  return stat(path).then(
    (facts) => facts.isDirectory(),
    () => false,
  );
}

function stopped(guard: MirrorGuard): MirrorResult {
  return { uploaded: [], downloaded: [], conflicts: [], left: [], errors: [guard] };
}
