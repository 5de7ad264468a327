// What the file picker shows: one folder of this computer at a time, and the places that people begin from.
import { existsSync } from 'node:fs';
import { mkdir, readdir, stat } from 'node:fs/promises';
import { homedir } from 'node:os';
import { basename, dirname, join, resolve } from 'node:path';

export interface FolderView {
  path: string;
  /** From the top of the disk down to this folder. */
  way: { name: string; path: string }[];
  entries: FolderEntry[];
  /** Why the folder can't be shown, in words for the person. */
  problem?: string;
}

export interface FolderEntry {
  name: string;
  path: string;
  /**
   * For a symbolic link this tells what the link leads to, not what the link itself is.
   */
  isFolder: boolean;
}

/** Never fails: a folder that can't be read is shown empty, with the reason. */
export async function viewFolder(folder: string): Promise<FolderView> {
  // Makes a relative path absolute, so that `way` and the entries' paths are absolute too.
  const path = resolve(folder);
  const view = { path, way: wayTo(path), entries: [] };
  try {
    const found = await readdir(path, { withFileTypes: true });
    const entries = await Promise.all(
      found
        .filter((entry) => !entry.name.startsWith('.'))
        .map(async (entry) => {
          const at = join(path, entry.name);
          // An entry read from a folder describes the link itself, so `isDirectory()` is false for
          // a link to a folder; only following it tells.
          const isFolder = entry.isSymbolicLink() ? await isFolderAt(at) : entry.isDirectory();
          return { name: entry.name, path: at, isFolder };
        }),
    );
    // Folders come first, then names with their numbers read as numbers: "page2" stands before
    // "page10".
    const compare = new Intl.Collator(undefined, { numeric: true }).compare;
    return {
      ...view,
      entries: entries.sort((a, b) => Number(b.isFolder) - Number(a.isFolder) || compare(a.name, b.name)),
    };
  } catch (error) {
    const { code } = error as NodeJS.ErrnoException;
    // Path and way stay in the answer, so the person can still go up from a folder that failed.
    return { ...view, problem: code === 'ENOENT' ? 'This folder is gone.' : "This folder can't be opened." };
  }
}

export async function makeFolder(parent: string, name: string): Promise<string> {
  // Separators are refused so that the joined path stays directly inside `parent`.
  if (!name.trim() || /[/\\\0]/.test(name) || name.startsWith('.')) throw new Error("This name can't be used.");
  const path = join(parent, name.trim());
  try {
    // Without `recursive`, a folder that exists already fails with EEXIST instead of passing for a
    // new one.
    await mkdir(path);
  } catch (error) {
    const isThere = (error as NodeJS.ErrnoException).code === 'EEXIST';
    throw new Error(isThere ? 'There is one with this name already.' : "A folder can't be made here.");
  }
  return path;
}

export function places(): { name: string; path: string }[] {
  const home = homedir();
  const usual = ['Desktop', 'Documents', 'Downloads', 'Pictures'].map((name) => ({
    name,
    path: join(home, name),
  }));
  // Usual folders that aren't there are left out, but Home is offered unchecked.
  return [{ name: 'Home', path: home }, ...usual.filter(({ path }) => existsSync(path)), ...disks()];
}

function disks(): { name: string; path: string }[] {
  if (process.platform !== 'win32') return [{ name: 'Computer', path: '/' }];
  const letters = [...'CDEFGHIJKLMNOPQRSTUVWXYZ'].map((letter) => `${letter}:\\`);
  return letters.filter((path) => existsSync(path)).map((path) => ({ name: path.slice(0, 2), path }));
}

function wayTo(path: string): { name: string; path: string }[] {
  const parent = dirname(path);
  // The top of a disk is its own parent, which ends the recursion: "/home/ada" gives Computer,
  // home, ada.
  if (parent === path) return [{ name: process.platform === 'win32' ? path : 'Computer', path }];
  return [...wayTo(parent), { name: basename(path), path }];
}

/**
 * A link that leads nowhere counts as a file; a rejection here would fail the listing of the whole
 * folder.
 */
async function isFolderAt(path: string): Promise<boolean> {
  return stat(path).then(
    (facts) => facts.isDirectory(),
    () => false,
  );
}
