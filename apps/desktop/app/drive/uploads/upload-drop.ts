// What a person has dropped: the files with their paths, also from inside folders.

import { tellOfUnread } from './tell-of-unread.ts';

const WEB_ARCHIVE = /\.webarchive$/i;
const WEB_ARCHIVE_TYPE = 'application/x-webarchive';

export interface DroppedFiles {
  files: File[];
  /** Beside `files`, each file's path below the drop; empty when no folder was dropped. */
  relPaths: string[];
  /** The paths of the folders that hold nothing. */
  emptyFolders: string[];
  hadFolder: boolean;
}

/** Which loose files of a drop are to be uploaded. Dragged text comes with a web archive of itself on some systems. */
export function uploadableDropFiles(files: Iterable<File>, types: readonly string[]): File[] {
  const all = [...files];
  const isText = types.includes('text/plain') || types.includes('text/html');
  const isArchive = ({ name, type }: File): boolean => WEB_ARCHIVE.test(name) || type === WEB_ARCHIVE_TYPE;
  return isText && all.every(isArchive) ? [] : all;
}

/** Call it while the drop is being handled: afterwards the browser gives nothing away. */
export async function readDrop(drop: DataTransfer): Promise<DroppedFiles> {
  const loose = uploadableDropFiles(drop.files, drop.types);
  const items = [...drop.items].filter(({ kind }) => kind === 'file');
  const entries = items.map((item) => item.webkitGetAsEntry?.() ?? null);
  if (!entries.some((entry) => entry?.isDirectory)) {
    return { files: loose, relPaths: [], emptyFolders: [], hadFolder: false };
  }
  const found: DroppedFiles = { files: [], relPaths: [], emptyFolders: [], hadFolder: true };
  const unread: string[] = [];
  for (const entry of entries) if (entry) await collect(entry, '', found, unread);
  tellOfUnread(unread.filter(isTaken));
  return found;
}

/** Hidden files and installed packages stay behind. */
export function withoutHidden({ files, relPaths, emptyFolders, hadFolder }: DroppedFiles): DroppedFiles {
  const taken = files.map((file, place) => isTaken(relPaths[place] || file.name));
  return {
    files: files.filter((_, place) => taken[place]),
    relPaths: relPaths.filter((_, place) => taken[place]),
    emptyFolders: emptyFolders.filter(isTaken),
    hadFolder,
  };
}

export function isTaken(relativePath: string): boolean {
  return relativePath !== '' && !/(?:^|\/)\./.test(relativePath) && !relativePath.includes('node_modules');
}

async function collect(
  entry: FileSystemEntry,
  above: string,
  found: DroppedFiles,
  unread: string[],
): Promise<void> {
  const path = above + entry.name;
  if (entry.isDirectory) {
    const children = await childrenOf(entry as FileSystemDirectoryEntry);
    if (!children) return void unread.push(path);
    if (children.length === 0) found.emptyFolders.push(path);
    for (const child of children) await collect(child, `${path}/`, found, unread);
    return;
  }
  const file = await new Promise<File | null>((resolve) =>
    (entry as FileSystemFileEntry).file(resolve, () => resolve(null)),
  );
  if (!file) return void unread.push(path);
  found.files.push(file);
  found.relPaths.push(path);
}

/** The browser answers a folder in batches; an empty one is the last. Null when it can't be read. */
async function childrenOf(folder: FileSystemDirectoryEntry): Promise<FileSystemEntry[] | null> {
  const reader = folder.createReader();
  const children: FileSystemEntry[] = [];
  for (;;) {
    const batch = await new Promise<FileSystemEntry[] | null>((resolve) =>
      reader.readEntries(resolve, () => resolve(null)),
    );
    if (!batch) return null;
    if (batch.length === 0) return children;
    children.push(...batch);
  }
}
