// A folder on this computer, as a sync sees it: one on a disk, or one that somebody has picked for a browser. Paths are below the
// folder, with "/" between names, in composed form: a disk may spell them in another.
import type { FileContent } from './file-content.ts';

/** What both sides held when they were last alike. */
export interface SyncedFile {
  /** The digest of the content. */
  localHash: string;
  /** The service's tag for that content; empty when it isn't known. */
  cloudETag?: string;
  lastSyncedAt: string;
  /** By which the system knows the file that lay here, also under another name. */
  file?: string | null;
}

/** By the files' paths. */
export type SyncedFiles = Map<string, SyncedFile> & {
  /** The mark of the only folder of which this holds. None where that can't be marked, or wasn't yet. */
  folder?: string | undefined;
};

export interface FileHere {
  /** As the disk spells it. */
  path: string;
  file?: string | null;
}

/** What stands at a path: a file, or nothing. */
export interface SeenHere<Place> {
  /** Handed back with what is done there: what nobody has seen is left alone. */
  place: Place;
  /** Null when nothing is there. */
  content: FileContent | null;
  digest: string | null;
  /** In ms; 0 when nothing is there. */
  changedAt: number;
  file?: string | null;
}

export interface FolderHere<Place = unknown> {
  /** All that take part; null when there is no such folder. Fails when a part can't be listed, since its files would seem to be gone. */
  files(): Promise<FileHere[] | null>;
  /** The folders that take part, each before those inside it. */
  folders(): Promise<string[]>;
  /** Whether a path of the cloud names a place inside the folder. */
  canHold(path: string): boolean;
  /** In bytes. */
  sizeOf(path: string): Promise<number | undefined>;
  /** Null when it can't be read, or when something else is in the way. */
  lookAt(path: string): Promise<SeenHere<Place> | null>;
  /** With the folders above it. Answers how the system knows the new file; null when it wasn't written, and all is as it was. */
  write(place: Place, content: FileContent): Promise<Pick<SeenHere<Place>, 'file'> | null>;
  /** False, and the file stays, where something has the new name already. */
  move(from: string, to: string): Promise<boolean>;
  /** Removes files so that people can have them back. Answers what was in the way of those that stay. */
  remove(places: ReadonlyMap<string, Place>): Promise<ReadonlyMap<string, string>>;
  /** Keeps a content that is about to be replaced, here or in the cloud, in the folder's hidden trash. */
  keepCopy(path: string, content: FileContent): Promise<boolean>;
  /** Does nothing where that can't be. */
  makeFolder(path: string): Promise<void>;
  /** Under which name the last sync has seen each of these files, where the system can tell. */
  formerNames?(synced: SyncedFiles, files: ReadonlyMap<string, FileHere>): Map<string, string>;
  /**
   * Tells the folder from another one that lies at its place later, while its disk is away. It stands in a hidden file, so it goes along with a
   * folder that gets another name. Undefined where there is none.
   */
  mark(): Promise<string | undefined>;
  /** Undefined where nothing can be written. */
  putMark(): Promise<string | undefined>;
}

/** The file that holds a folder's mark. */
export const FOLDER_MARK = '.lumivex-sync';

/**
 * What is known counts for that very folder. One that was never marked is known by its files: half of them lie there. Another one begins anew:
 * whatever differs is asked about, and nothing is removed.
 */
export async function keepKnownOf(
  folder: FolderHere,
  synced: SyncedFiles,
  here: ReadonlyMap<string, FileHere>,
): Promise<void> {
  const mark = await folder.mark();
  const isKnown =
    (mark ?? synced.folder)
      ? mark === synced.folder
      : [...synced.keys()].filter((key) => here.has(key)).length * 2 >= synced.size;
  if (!isKnown) synced.clear();
  synced.folder = mark;
}
