// Bringing files and folders of this computer into the workspace. Everything is copied; nothing that is there
// already is touched. Hidden entries and links stay behind. A copy lies in the hidden app folder until it is whole: nobody takes a part
// of a folder for all of it.
import { randomUUID } from 'node:crypto';
import { constants, type Stats } from 'node:fs';
import { copyFile, lstat, mkdir, readdir, rm } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { baseName, basenameOf, LocalPathError, nameProblem, parentRel } from '#shared/files/local-key.ts';
import { codeOf } from '../files/atomic-write.ts';
import { withoutTwins } from '../files/inside-folder.ts';
import type { LocalStore } from './local-store.ts';

export interface ImportLimits {
  maxFiles?: number;
  maxBytes?: number;
}

/** Answers the relative paths of the new top-level items; their folder may get another name meanwhile. A source that fails half-way keeps what it brought. */
export async function importItems(
  store: LocalStore,
  sources: string[],
  destination: string,
  { maxFiles = 5000, maxBytes = 2 * 1024 ** 3 }: ImportLimits,
): Promise<string[]> {
  const run = newRun(maxFiles, maxBytes);
  await store.ensureRoot();
  run.own.add(identityOf(await lstat(await store.resolve(''))));
  const folderNow = store.following(destination);
  const tops: (() => string)[] = [];
  for (const source of sources) {
    const name = basenameOf(source).normalize('NFC');
    if (name.startsWith('.') || nameProblem(name, store.rules)) continue;
    const path = await waitingPlace(store, name);
    try {
      await copyItem(run, store, source, path).catch(() => {});
      if (await lstat(path).catch(() => null))
        tops.push(store.following(await store.takeIn(path, folderNow(), name)));
    } catch {
    } finally {
      await rm(dirname(path), { recursive: true, force: true });
    }
  }
  return tops.map((placeNow) => placeNow());
}

export interface Copied {
  /** Where it is. */
  rel: string;
  /** So many files and folders had to stay behind, because of their names or because they are links. */
  leftOut: number;
}

/**
 * Copies one item of this computer to a relative path, without limits; with `ensureUnique` to a free one, should it be taken by then.
 * A copy that fails leaves nothing behind.
 */
export async function copyInto(
  store: LocalStore,
  source: string,
  rel: string,
  { ensureUnique = false } = {},
): Promise<Copied> {
  const folderNow = store.following(parentRel(rel));
  const copy = await copyAside(store, source, baseName(rel));
  try {
    const { leftOut } = copy;
    return { rel: await store.takeIn(copy.path, folderNow(), baseName(rel), { ensureUnique }), leftOut };
  } finally {
    await copy.end();
  }
}

/** A whole copy that nobody sees yet. */
export interface CopyAside {
  /** For `takeIn`. */
  path: string;
  leftOut: number;
  /** Removes it, if it is still there. To be called in any case. */
  end(): Promise<void>;
}

/** With `isWhole`, what is hidden comes along. */
export async function copyAside(
  store: LocalStore,
  source: string,
  name: string,
  { isWhole = false } = {},
): Promise<CopyAside> {
  const run = { ...newRun(Infinity, Infinity), isWhole };
  const path = await waitingPlace(store, name);
  const end = () => rm(dirname(path), { recursive: true, force: true });
  try {
    await copyItem(run, store, source, path);
    if (!(await lstat(path).catch(() => null))) throw new LocalPathError('not a file or a folder');
  } catch (error) {
    await end();
    throw error;
  }
  return { path, leftOut: run.leftOut, end };
}

/** In the hidden app folder. */
export const WAITING_COPIES = 'copies';
/** Another program may be at work on the same workspace. */
const ABANDONED_AFTER_MS = 24 * 60 * 60_000;

/** Removes what copies that never ended have left. */
export async function dropOldCopies(folder: string): Promise<void> {
  for (const name of await readdir(folder).catch(() => [])) {
    const path = join(folder, name);
    const facts = await lstat(path).catch(() => null);
    if (facts && Date.now() - facts.mtimeMs > ABANDONED_AFTER_MS)
      await rm(path, { recursive: true, force: true });
  }
}

/** Each copy has a folder to itself, and its own name in that. */
function waitingPlace(store: LocalStore, name: string): Promise<string> {
  return store.appPath(WAITING_COPIES, randomUUID(), name);
}

interface ImportRun {
  filesLeft: number;
  bytesLeft: number;
  /** Names with a dot at their beginning come along. */
  isWhole: boolean;
  leftOut: number;
  /** The workspace and the folders made here: copying a folder that holds them must not copy them into themselves. */
  own: Set<string>;
}

function newRun(filesLeft: number, bytesLeft: number): ImportRun {
  return { filesLeft, bytesLeft, isWhole: false, leftOut: 0, own: new Set() };
}

async function copyItem(run: ImportRun, store: LocalStore, source: string, path: string): Promise<void> {
  if (run.filesLeft <= 0 || run.bytesLeft <= 0) return;
  const facts = await lstat(source);
  if (facts.isDirectory()) return copyFolder(run, store, source, facts, path);
  if (!facts.isFile()) run.leftOut++;
  if (!facts.isFile() || facts.size > run.bytesLeft) return;
  run.filesLeft--;
  run.bytesLeft -= facts.size;
  try {
    await copyFile(source, path, constants.COPYFILE_EXCL | constants.COPYFILE_FICLONE);
  } catch (error) {
    if (codeOf(error) !== 'EEXIST') throw error;
    // The disk takes its name for that of another one beside it.
    run.leftOut++;
  }
}

async function copyFolder(
  run: ImportRun,
  store: LocalStore,
  source: string,
  facts: Stats,
  path: string,
): Promise<void> {
  if (run.own.has(identityOf(facts))) return;
  await mkdir(path, { recursive: true });
  run.own.add(identityOf(await lstat(path)));
  const entries = await readdir(source);
  const reached = withoutTwins(entries);
  run.leftOut += entries.length - reached.length;
  for (const entry of reached) {
    const name = entry.normalize('NFC');
    const isHidden = name.startsWith('.');
    if (isHidden ? !run.isWhole : nameProblem(name, store.rules)) {
      if (!isHidden) run.leftOut++;
      continue;
    }
    await copyItem(run, store, join(source, entry), join(path, name)).catch(async (error) => {
      // A save beside it has ended, or somebody has deleted it. When the folder itself has gone, the copy lacks more than that.
      if (codeOf(error) !== 'ENOENT' || !(await lstat(source).catch(() => null))) throw error;
    });
  }
}

function identityOf(facts: Stats): string {
  return `${facts.dev}:${facts.ino}`;
}
