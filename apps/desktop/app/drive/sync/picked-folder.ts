// A folder that somebody has picked for this browser, as a sync reaches it.
import type { FolderHere } from '#shared/files/sync/folder-here.ts';
import {
  keepCopy,
  lookAtLocalFile,
  markFolder,
  markOf,
  moveLocalFile,
  pathsBelow,
  replaceFile,
  setAside,
  sizeOfLocalFile,
} from './local-files.ts';

/** A path as the disk spells it, and the file that was seen there. */
interface Place {
  path: string;
  seen: File | null;
}

export function pickedFolder(folder: FileSystemDirectoryHandle): FolderHere<Place> {
  /** How the disk spells its paths, by their composed form. */
  let names: ReadonlyMap<string, string> | undefined;
  const listed = async () => {
    const paths = await pathsBelow(folder, 'file');
    names = new Map(paths.map((path) => [path.normalize('NFC'), path]));
    return paths;
  };
  const nameOf = async (key: string) => {
    if (!names) await listed();
    return names!.get(key) ?? key;
  };
  return {
    files: () =>
      listed().then(
        (paths) => paths.map((path) => ({ path })),
        () => null,
      ),
    folders: () => pathsBelow(folder, 'directory').catch(() => []),
    // A name such as ".." would lead out of the folder.
    canHold: (path) =>
      path.split('/').every((name) => name !== '' && name !== '.' && name !== '..' && !name.includes('\0')),
    sizeOf: async (key) => sizeOfLocalFile(folder, await nameOf(key)),
    async lookAt(key) {
      const path = await nameOf(key);
      const found = await lookAtLocalFile(folder, path);
      if (!found) return null;
      const { file: seen, content, digest } = found;
      return { place: { path, seen }, content, digest, changedAt: seen?.lastModified ?? 0 };
    },
    write: async ({ path, seen }, content) => ((await replaceFile(folder, path, content, seen)) ? {} : null),
    move: async (from, to) => moveLocalFile(folder, await nameOf(from), to),
    async remove(places) {
      const problems = new Map<string, string>();
      for (const [key, { path, seen }] of places) {
        if (!(await setAside(folder, path, seen!))) problems.set(key, '');
      }
      return problems;
    },
    keepCopy: async (key, content) => keepCopy(folder, await nameOf(key), content),
    async makeFolder(path) {
      let place = folder;
      try {
        for (const name of path.split('/')) place = await place.getDirectoryHandle(name, { create: true });
      } catch {
        // A name that this disk can't hold.
      }
    },
    mark: () => markOf(folder),
    putMark: () => markFolder(folder),
  };
}
