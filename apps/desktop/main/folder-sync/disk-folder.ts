// A tied folder of this computer, as a sync reaches it.
import { randomUUID } from 'node:crypto';
import { lstat, mkdir, readFile, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { FOLDER_MARK, type FolderHere } from '#shared/files/sync/folder-here.ts';
import { atomicWrite } from '../files/atomic-write.ts';
import { type FoundItem, findInside } from '../files/inside-folder.ts';
import { isUntouched } from '../workspace/file-revision.ts';
import { fileOf } from '../workspace/same-file.ts';
import { digestOf } from './file-content.ts';
import {
  keepCopy,
  moveLocalFile,
  pruneEmptyAncestors,
  readLocalFile,
  safeWriteFile,
  scanLocalDirsRelative,
  scanLocalFilesMetadata,
  setAside,
  staysInside,
} from './folder-files.ts';
import { formerNames } from './hash-store.ts';
import { wholeFolders } from './whole-folders.ts';

/**
 * Ties one folder of this computer to the set of functions through which a sync reads and changes
 * it, with paths relative to that folder. What fails mostly comes back as a value: null,
 * undefined, false or, for removals, a map of reasons, so that one file doesn't end a run. A write
 * or a removal is given the place as it was looked at before, and is refused where the file has
 * changed since. Removal takes the most steps: whole folders first, then single files, then the
 * folder's own hidden trash.
 */
export type MoveToTrash = (path: string) => Promise<void>;

/** Where files are removed, `moveToTrash` takes them. */
export function diskFolder(folder: string, moveToTrash?: MoveToTrash): FolderHere<FoundItem> {
  return {
    // Null says that the folder itself is missing, which a run must tell from a folder without
    // files. A folder inside that can't be listed makes this fail.
    files: async () => ((await isFolder(folder)) ? scanLocalFilesMetadata(folder) : null),
    folders: () => scanLocalDirsRelative(folder),
    canHold: staysInside,
    async sizeOf(path) {
      try {
        return findInside(folder, path).facts?.size;
      } catch {
        return undefined;
      }
    },
    lookAt: (path) => readLocalFile(folder, path),
    async write(place, content) {
      if (!(await safeWriteFile(place, content, digestOf(content)))) return null;
      // Asked after the write, since the content comes as a new file that is renamed into place:
      // the facts in `place` are those of the file it replaced.
      return { file: fileOf(await lstat(place.path).catch(() => null)) };
    },
    move: (from, to) => moveLocalFile(folder, from, to),
    remove: (places) => giveToTrash(folder, places, moveToTrash!),
    keepCopy: (path, content) =>
      keepCopy(folder, path, content).then(
        () => true,
        () => false,
      ),
    async makeFolder(path) {
      try {
        await mkdir(findInside(folder, path).path, { recursive: true });
      } catch {
        // A file or a link is in the way, or the disk can't hold the name.
      }
    },
    formerNames,
    mark: () => markOf(folder),
    async putMark() {
      await atomicWrite(join(folder, FOLDER_MARK), randomUUID()).catch(() => {});
      // Reads the mark back, so a write that failed gives no id that the disk doesn't have.
      return markOf(folder);
    },
  };
}

/** What tells this folder from another one at the same place. */
export async function markOf(folder: string): Promise<string | undefined> {
  try {
    const { path, facts } = findInside(folder, FOLDER_MARK);
    return facts?.isFile() ? await readFile(path, 'utf8') : undefined;
  } catch {
    return undefined;
  }
}

/** All at once: to begin with each takes some systems a while. */
async function giveToTrash(
  folder: string,
  places: ReadonlyMap<string, FoundItem>,
  moveToTrash: MoveToTrash,
): Promise<Map<string, string>> {
  const root = findInside(folder, '').path;
  const problems = new Map<string, string>();
  for (const place of places.values())
    if (!isUntouched(place)) problems.set(place.path, 'it has just been changed');
  const paths = [...places.values()].map(({ path }) => path).filter((path) => !problems.has(path));
  // `item` is a file or a folder, `files` what is to go with it. A folder of three files that the
  // trash refuses is thrown on to the catch below, which tries each file by itself; a single one
  // that is refused goes to the hidden trash instead. Only if that fails too does it get a reason.
  const remove = async (item: string, files: readonly string[]): Promise<void> => {
    try {
      await moveToTrash(item).catch((error) => {
        if (files.length > 1) throw error;
        return setAside(root, item);
      });
      await pruneEmptyAncestors(root, item);
    } catch (error) {
      if (files.length > 1) await Promise.all(files.map((file) => remove(file, [file])));
      else problems.set(item, (error as Error).message);
    }
  };
  await Promise.all([...(await wholeFolders(root, paths))].map(([item, files]) => remove(item, files)));
  const failed = [...places].filter(([, { path }]) => problems.has(path));
  return new Map(failed.map(([key, { path }]) => [key, problems.get(path)!]));
}

function isFolder(path: string): Promise<boolean> {
  return stat(path).then(
    (facts) => facts.isDirectory(),
    () => false,
  );
}
