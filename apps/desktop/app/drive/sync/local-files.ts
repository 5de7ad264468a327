// The files of a folder on the person's disk, through the handle that they gave this window. A write appears whole or not
// at all. Nothing exported here fails, save where it says so: what can't be done is answered as null, false or nothing.

import { takesPart } from '#shared/files/folder-sync.ts';
import { contentOf, type FileContent } from '#shared/files/sync/file-content.ts';
import { FOLDER_MARK } from '#shared/files/sync/folder-here.ts';
import { TRASH_FOLDER } from '#shared/files/trash-wrapper.ts';
import { digestOf } from './file-content.ts';

type Folder = FileSystemDirectoryHandle;

/** Removes a file, and the folders that this leaves empty, never the given one. */
export async function deleteLocalFile(folder: Folder, path: string): Promise<boolean> {
  const names = path.split('/');
  const name = names.pop()!;
  const way = [folder];
  try {
    for (const step of names) way.push(await way.at(-1)!.getDirectoryHandle(step));
    await way.at(-1)!.removeEntry(name);
  } catch {
    return false;
  }
  while (way.length > 1) {
    const inner = way.pop()!;
    if (!(await isEmpty(inner).catch(() => false))) break;
    const isGone = await way
      .at(-1)!
      .removeEntry(inner.name)
      .then(
        () => true,
        () => false,
      );
    if (!isGone) break;
  }
  return true;
}

/**
 * Removes a file that was looked at, and keeps it in a hidden folder of its own beside the others: a browser reaches no other trash.
 * What is hidden takes part in no sync. False, and the file stays, when it was changed since or can't be kept.
 */
export async function setAside(folder: Folder, path: string, seen: File): Promise<boolean> {
  try {
    const kept = await freePlaceInTrash(folder, path);
    await seen.stream().pipeTo(await kept.createWritable());
    return (await isUntouched(folder, path, seen)) && (await deleteLocalFile(folder, path));
  } catch {
    return false;
  }
}

/** False, and it stays, where something has the new name already, or somebody has just written in it. */
export async function moveLocalFile(folder: Folder, from: string, to: string): Promise<boolean> {
  const seen = await lookAtLocalFile(folder, from);
  if (seen?.content == null || !(await replaceFile(folder, to, seen.content, null))) return false;
  if ((await isUntouched(folder, from, seen.file)) && (await deleteLocalFile(folder, from))) return true;
  await deleteLocalFile(folder, to);
  return false;
}

/** Keeps a content that is about to be replaced, here or in the cloud, where `setAside` puts files. False when it can't be kept. */
export async function keepCopy(folder: Folder, path: string, content: FileContent): Promise<boolean> {
  try {
    const writing = await (await freePlaceInTrash(folder, path)).createWritable();
    await writing.write(content);
    await writing.close();
    return true;
  } catch {
    return false;
  }
}

/** An empty file at ".trash/notes/a.txt"; at ".trash/2/notes/a.txt" where something is there already. */
async function freePlaceInTrash(folder: Folder, path: string): Promise<FileSystemFileHandle> {
  const trash = await folder.getDirectoryHandle(TRASH_FOLDER, { create: true });
  const names = path.split('/');
  const name = names.pop()!;
  for (let count = 1; ; count++) {
    try {
      let parent = trash;
      for (const step of count === 1 ? names : [String(count), ...names])
        parent = await parent.getDirectoryHandle(step, { create: true });
      const isFree = await parent.getFileHandle(name).then(() => false, isNotFound);
      if (isFree) return await parent.getFileHandle(name, { create: true });
    } catch (error) {
      // A file has the name of one of the folders.
      if ((error as Error)?.name !== 'TypeMismatchError') throw error;
    }
  }
}

/**
 * Of all that takes part in a sync, each folder before what is inside it. Fails when a folder can't be listed, since its files
 * would seem to be gone.
 */
export async function pathsBelow(folder: Folder, kind: FileSystemHandleKind, prefix = ''): Promise<string[]> {
  const paths: string[] = [];
  for await (const { path, handle } of entriesBelow(folder, prefix)) if (handle.kind === kind) paths.push(path);
  return paths;
}

/** What stands at a path: a file, or nothing. */
export interface LocalFile {
  /** Null when nothing is there. */
  file: File | null;
  content: FileContent | null;
  digest: string | null;
}

/** Null when it can't be read, or when something else is in the way. */
export async function lookAtLocalFile(folder: Folder, path: string): Promise<LocalFile | null> {
  try {
    const file = await fileAt(folder, path);
    const content = contentOf(path, new Uint8Array(await file.arrayBuffer()));
    return { file, content, digest: await digestOf(content) };
  } catch (error) {
    return isNotFound(error) ? { file: null, content: null, digest: null } : null;
  }
}

/** In bytes; undefined where no file can be found. */
export async function sizeOfLocalFile(folder: Folder, path: string): Promise<number | undefined> {
  return fileAt(folder, path).then(
    ({ size }) => size,
    () => undefined,
  );
}

/** Whether what was seen at a path is still there as it was. */
export async function isUntouched(folder: Folder, path: string, seen: File | null): Promise<boolean> {
  try {
    const now = await fileAt(folder, path);
    return now.lastModified === seen?.lastModified && now.size === seen.size;
  } catch (error) {
    return seen === null && isNotFound(error);
  }
}

/** What tells this folder from another one at the same place. */
export async function markOf(folder: Folder): Promise<string | undefined> {
  return fileAt(folder, FOLDER_MARK).then(
    (file) => file.text(),
    () => undefined,
  );
}

export async function markFolder(folder: Folder): Promise<string | undefined> {
  await replaceFile(folder, FOLDER_MARK, crypto.randomUUID());
  return markOf(folder);
}

/**
 * Puts the content at a path, with the folders above it. With `seen`, false, and the place is as it was, when someone
 * else has written there since.
 */
export async function replaceFile(
  folder: Folder,
  path: string,
  content: FileContent,
  seen?: File | null,
): Promise<boolean> {
  let placeholder: FileSystemDirectoryHandle | null = null;
  const names = path.split('/');
  const name = names.pop()!;
  try {
    let parent = folder;
    for (const step of names) parent = await parent.getDirectoryHandle(step, { create: true });
    if (seen !== undefined && !(await isUntouched(folder, path, seen))) return false;
    const isNew = await parent.getFileHandle(name).then(() => false, isNotFound);
    const place = await parent.getFileHandle(name, { create: true });
    if (isNew) placeholder = parent;
    const writing = await place.createWritable();
    try {
      await writing.write(content);
      const now = await place.getFile();
      const isOurs = isNew ? now.size === 0 : !seen || (await isUntouched(folder, path, seen));
      if (!isOurs) {
        placeholder = null;
        throw new Error('Somebody has just written here');
      }
    } catch (error) {
      await writing.abort().catch(() => {});
      throw error;
    }
    await writing.close();
    return true;
  } catch {
    // An empty file left behind would look like the person's own.
    await placeholder?.removeEntry(name).catch(() => {});
    return false;
  }
}

async function fileAt(folder: Folder, path: string): Promise<File> {
  const names = path.split('/');
  const name = names.pop()!;
  let parent = folder;
  for (const step of names) parent = await parent.getDirectoryHandle(step);
  return (await parent.getFileHandle(name)).getFile();
}

async function* entriesBelow(
  folder: Folder,
  prefix: string,
): AsyncGenerator<{ path: string; handle: FileSystemHandle }> {
  for await (const handle of folder.values()) {
    if (!takesPart(handle.name)) continue;
    const path = prefix ? `${prefix}/${handle.name}` : handle.name;
    yield { path, handle };
    if (handle.kind === 'directory') yield* entriesBelow(handle as Folder, path);
  }
}

async function isEmpty(folder: Folder): Promise<boolean> {
  for await (const _ of folder.keys()) return false;
  return true;
}

function isNotFound(error: unknown): boolean {
  return (error as Error)?.name === 'NotFoundError';
}
