// Brings a cloud folder and the folder of this computer that is tied to it into step. A side that looks empty is more
// likely out of reach than cleared out: then nothing happens. Folders without files come along the first time alone: later,
// one that only one side has may have been removed or renamed on the other, and would come back for everybody. A sync both ways,
// which removes nothing, shares them each time.
import {
  filesInListing,
  foldersInListing,
  isAnotherFolder,
  type MirrorGuard,
  type MirrorResult,
  takesPart,
} from '../folder-sync.ts';
import { cloudListing, cloudWriteFolderMarker } from './cloud-folder.ts';
import { keepKnownOf, type SyncedFiles } from './folder-here.ts';
import { MirrorRun, type RunFacts } from './mirror-run.ts';

interface SyncFacts<Place> extends Omit<RunFacts<Place>, 'files' | 'listing' | 'synced' | 'save'> {
  /** What is remembered of the last sync. */
  readKnown(): Promise<SyncedFiles>;
  saveKnown(synced: SyncedFiles): Promise<void>;
}

export async function syncFolder<Place>(facts: SyncFacts<Place>): Promise<MirrorResult> {
  const { direction, here, cloud, readKnown, saveKnown } = facts;
  const files = await here.files();
  if (!files) return stopped('LOCAL_FOLDER_MISSING');
  const answer = await cloudListing(cloud);
  const listing = filesInListing(answer);
  const synced = await readKnown();
  const save = () => saveKnown(synced);
  const run = new MirrorRun({ ...facts, files, listing: listing ?? [], synced, save });
  if (direction === 'down' && run.cloudFiles.size === 0 && files.length > 0)
    return stopped('CLOUD_EMPTY_REFUSING_TO_WIPE_LOCAL');
  if (!listing) return stopped('CLOUD_FOLDER_UNREACHABLE');
  await keepKnownOf(here, synced, run.files);
  if (direction === 'up' && files.length === 0 && run.cloudFiles.size + synced.size > 0)
    return stopped('LOCAL_FOLDER_EMPTY_REFUSING_TO_WIPE_CLOUD');
  if (direction === 'down' && (await isAnotherFolder(synced.keys(), run.cloudFiles, (key) => here.sizeOf(key))))
    synced.clear();
  const isFirst = synced.size === 0;
  if (synced.folder === undefined) {
    synced.folder = await here.putMark();
    await save();
  }
  const result = await run.play();
  if (isFirst || direction === 'both') await shareBareFolders(facts, foldersInListing(answer));
  return result;
}

/** Folders with files in them come with their files. */
async function shareBareFolders<Place>(
  { direction, here, cloud }: SyncFacts<Place>,
  there: readonly string[],
): Promise<void> {
  const folders = await here.folders();
  if (direction !== 'down') {
    const holding = new Set(((await here.files()) ?? []).flatMap(({ path }) => foldersAbove(path)));
    for (const path of folders)
      if (!holding.has(path) && !there.includes(path)) await cloudWriteFolderMarker(cloud, path);
  }
  if (direction !== 'up')
    for (const path of there)
      if (!folders.includes(path) && here.canHold(path) && takesPart(path)) await here.makeFolder(path);
}

/** "a/b/c.txt" lies in "a" and "a/b". */
function foldersAbove(path: string): string[] {
  return [...path.matchAll(/\//g)].map(({ index }) => path.slice(0, index).normalize('NFC'));
}

function stopped(guard: MirrorGuard): MirrorResult {
  return { uploaded: [], downloaded: [], conflicts: [], left: [], errors: [guard] };
}
