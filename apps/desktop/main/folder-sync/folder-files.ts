// The files of a tied folder on this computer. Links are never followed nor written through, and a file is replaced in
// one step.
import { lstat, mkdir, open, readdir, readFile, rmdir, unlink } from 'node:fs/promises';
import { basename, dirname, join, relative } from 'node:path';
import { takesPart } from '#shared/files/folder-sync.ts';
import { BAD_CHARS, RESERVED } from '#shared/files/local-key.ts';
import { contentOf, type FileContent } from '#shared/files/sync/file-content.ts';
import type { FileHere, SeenHere } from '#shared/files/sync/folder-here.ts';
import { TRASH_FOLDER } from '#shared/files/trash-wrapper.ts';
import { codeOf, moveNew, renameRetrying, writeNew } from '../files/atomic-write.ts';
import { type FoundItem, findInside } from '../files/inside-folder.ts';
import { isUntouched } from '../workspace/file-revision.ts';
import { fileOf } from '../workspace/same-file.ts';
import { digestOf } from './file-content.ts';

/** All files that take part. Fails when a folder can't be listed, since its files would seem to be gone. */
export async function scanLocalFilesMetadata(folder: string): Promise<FileHere[]> {
  const files: FileHere[] = [];
  for await (const { path, relPath, isFolder } of entriesBelow(folder)) {
    const facts = isFolder ? null : await lstat(path).catch(() => null);
    if (facts) files.push({ path: relPath, file: fileOf(facts) });
  }
  return files;
}

/** The folders that take part. One that can't be listed is passed over. */
export async function scanLocalDirsRelative(folder: string): Promise<string[]> {
  const folders: string[] = [];
  for await (const { relPath, isFolder } of entriesBelow(folder, { passOver: true })) {
    if (isFolder) folders.push(relPath);
  }
  return folders;
}

/** Whether a path of the cloud names a place inside the folder, on this system. */
export function staysInside(relPath: string): boolean {
  return relPath.split('/').every(
    (name) =>
      name !== '' &&
      name !== '.' &&
      name !== '..' &&
      name.isWellFormed() &&
      !name.includes('\0') &&
      // Windows reads more into a name: a drive, a second stream of a file, a device.
      !(process.platform === 'win32' && (BAD_CHARS.test(name) || RESERVED.test(name))),
  );
}

/** Null when it can't be read, or when something else is in the way. */
export async function readLocalFile(folder: string, relPath: string): Promise<SeenHere<FoundItem> | null> {
  if (!staysInside(relPath)) return null;
  try {
    const place = findInside(folder, relPath);
    const { facts } = place;
    if (!facts) return { place, content: null, digest: null, changedAt: 0 };
    if (!facts.isFile()) return null;
    const content = contentOf(relPath, await readFile(place.path));
    // A copy is as old as its original, but was made later. On a Mac, nothing tells the two apart.
    const changedAt = Math.max(facts.mtimeMs, facts.birthtimeMs);
    return { place, content, digest: digestOf(content), changedAt, file: fileOf(facts) };
  } catch {
    return null;
  }
}

/**
 * Puts the content at a place, with the folders above it. False, and the place is as it was, when the content doesn't
 * reach the disk whole or when someone else has written there since the place was looked at.
 */
export async function safeWriteFile(
  place: FoundItem,
  content: FileContent,
  expectedDigest: string,
): Promise<boolean> {
  const { path, facts } = place;
  const temporary = join(dirname(path), `.${basename(path)}.veskarune-tmp`);
  try {
    await mkdir(dirname(path), { recursive: true });
    await unlink(temporary).catch(() => {});
    const file = await open(temporary, 'wx', facts?.mode);
    try {
      await file.writeFile(content);
      await file.sync();
    } finally {
      await file.close();
    }
    const written = contentOf(path, await readFile(temporary));
    if (digestOf(written) !== expectedDigest || !isUntouched(place)) throw new Error('Not as it should be');
    await renameRetrying(temporary, path);
    // Or a power cut could take the file away again, and it would look as if the person had removed it.
    await syncFolder(dirname(path));
    return true;
  } catch {
    await unlink(temporary).catch(() => {});
    return false;
  }
}

/** False, and it stays, where something has the new name already. */
export async function moveLocalFile(folder: string, from: string, to: string): Promise<boolean> {
  if (!staysInside(to)) return false;
  try {
    const [{ path }, target] = [findInside(folder, from), findInside(folder, to)];
    await mkdir(dirname(target.path), { recursive: true });
    if (target.facts || !(await moveNew(path, target.path))) return false;
    await pruneEmptyAncestors(findInside(folder, '').path, path);
    return true;
  } catch {
    return false;
  }
}

/** For a disk on which the system has no trash. What is hidden takes part in no sync. */
export function setAside(folder: string, path: string): Promise<void> {
  return intoTrash(folder, relative(folder, path), (place) => moveNew(path, place));
}

/** Keeps a content that is about to be replaced, on this computer or in the cloud, where `setAside` puts files. */
export function keepCopy(folder: string, relPath: string, content: FileContent): Promise<void> {
  return intoTrash(folder, relPath, (place) => writeNew(place, content));
}

/** `put` answers false where something is already. */
async function intoTrash(
  folder: string,
  relPath: string,
  put: (place: string) => Promise<boolean>,
): Promise<void> {
  const place = join(await folderInTrash(folder, dirname(relPath)), basename(relPath));
  for (let count = 1; !(await put(count === 1 ? place : `${place}.${count}`)); ) count++;
}

/** Makes the folders down to it. One of them is called "notes.2" where a file lies there that was called "notes". */
async function folderInTrash(folder: string, relPath: string): Promise<string> {
  let place = folder;
  for (const name of [TRASH_FOLDER, ...relPath.split(/[/\\]/).filter((part) => part !== '.')]) {
    const above = place;
    for (let count = 1; ; count++) {
      place = join(above, count === 1 ? name : `${name}.${count}`);
      await mkdir(place).catch((error) => {
        if (codeOf(error) !== 'EEXIST') throw error;
      });
      if ((await lstat(place)).isDirectory()) break;
    }
  }
  return place;
}

/** Removes the folders that a file's removal has left empty, from the inside out, never the folder of the sync. */
export async function pruneEmptyAncestors(syncRoot: string, filePath: string): Promise<void> {
  for (let folder = dirname(filePath); folder.startsWith(join(syncRoot, '/')); folder = dirname(folder)) {
    try {
      await rmdir(folder);
    } catch {
      return;
    }
  }
}

/** Not every system can do this with a folder. */
async function syncFolder(path: string): Promise<void> {
  const folder = await open(path, 'r').catch(() => null);
  await folder?.sync().catch(() => {});
  await folder?.close();
}

interface Entry {
  path: string;
  relPath: string;
  isFolder: boolean;
}

async function* entriesBelow(folder: string, { passOver = false } = {}, above = ''): AsyncGenerator<Entry> {
  const entries = await readdir(folder, { withFileTypes: true }).catch((error) => {
    if (passOver) return [];
    throw error;
  });
  for (const entry of entries) {
    const isFolder = entry.isDirectory();
    if (!takesPart(entry.name) || !(isFolder || entry.isFile())) continue;
    const path = join(folder, entry.name);
    const relPath = above + entry.name.normalize('NFC');
    yield { path, relPath, isFolder };
    if (isFolder) yield* entriesBelow(path, { passOver }, `${relPath}/`);
  }
}
