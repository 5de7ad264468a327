// Makes a cloud folder like the tied folder of this computer, or the other way round. A side that looks empty is more
// likely out of reach than cleared out: then nothing happens.
import { mkdir, stat } from 'node:fs/promises';
import type { ConflictsAsked, MirrorGuard, MirrorResult } from '#shared/files/folder-sync.ts';
import { type CloudFolder, cloudListFiles } from './cloud-files.ts';
import { scanLocalFilesMetadata } from './folder-files.ts';
import { readHashStore, type TiedPaths } from './hash-store.ts';
import { MirrorRun } from './mirror-run.ts';

export async function mirrorUp(
  tie: TiedPaths,
  cloud: CloudFolder,
  userData: string,
  asked?: ConflictsAsked,
): Promise<MirrorResult> {
  if (!(await isFolder(tie.localPath))) return stopped('LOCAL_FOLDER_MISSING');
  const local = await pathsIn(tie.localPath);
  const listing = await cloudListFiles(cloud);
  if (!listing) return stopped('CLOUD_FOLDER_UNREACHABLE');
  const synced = await readHashStore(userData, tie);
  const run = new MirrorRun({ direction: 'up', tie, cloud, userData, local, listing, synced, asked });
  if (local.size === 0 && run.cloudFiles.size + synced.size > 0)
    return stopped('LOCAL_FOLDER_EMPTY_REFUSING_TO_WIPE_CLOUD');
  return run.play();
}

export async function mirrorDown(
  tie: TiedPaths,
  cloud: CloudFolder,
  userData: string,
  asked?: ConflictsAsked,
): Promise<MirrorResult> {
  await mkdir(tie.localPath, { recursive: true });
  const listing = await cloudListFiles(cloud);
  const local = await pathsIn(tie.localPath);
  const synced = await readHashStore(userData, tie);
  const facts = { tie, cloud, userData, local, listing: listing ?? [], synced, asked };
  const run = new MirrorRun({ ...facts, direction: 'down' });
  if (run.cloudFiles.size === 0 && local.size > 0) return stopped('CLOUD_EMPTY_REFUSING_TO_WIPE_LOCAL');
  return listing ? run.play() : stopped('CLOUD_FOLDER_UNREACHABLE');
}

async function pathsIn(folder: string): Promise<Set<string>> {
  return new Set((await scanLocalFilesMetadata(folder)).map(({ relPath }) => relPath));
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
