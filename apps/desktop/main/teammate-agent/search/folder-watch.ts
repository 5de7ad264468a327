// Hears which of the searched folders have changed. Where the system knows no other way, each folder has a watcher of its own.
import { type FSWatcher, readFileSync, watch } from 'node:fs';
import { basename, dirname, join, sep } from 'node:path';

export interface FolderWatch {
  /** Notes a folder that was looked at. `root` is the searched folder in which it lies. */
  add(folder: string, root: string): void;
  /** It was looked at, and is still the same one. */
  has(folder: string): boolean;
  /** What lies in none of these is forgotten. */
  keepOnly(roots: readonly string[]): void;
  /** It is gone, with all that was in it. */
  drop(folder: string): void;
}

const WATCHES_BELOW = process.platform === 'darwin' || process.platform === 'win32';
const MOST_WATCHERS = 20_000;

/** `hear` is told the folder, or the searched one where the system doesn't say more. */
export function watchFolders(hear: (folder: string) => void): FolderWatch {
  const known = new Map<string, FSWatcher | null>();
  const most = Math.min(MOST_WATCHERS, systemLimit() / 2);
  let count = 0;

  function end(folder: string): void {
    const watcher = known.get(folder);
    if (watcher) count--;
    watcher?.close();
    known.delete(folder);
  }

  function drop(folder: string): void {
    for (const one of [...known.keys()]) if (one === folder || one.startsWith(folder + sep)) end(one);
  }

  function watcherOf(folder: string, root: string): FSWatcher | null {
    if (count >= most || (WATCHES_BELOW && folder !== root)) return null;
    try {
      const watcher = watch(folder, { recursive: WATCHES_BELOW, persistent: false }, (event, name) => {
        // The folder itself has gone or moved: another one may come to stand in its place.
        if (!WATCHES_BELOW && event === 'rename' && name === basename(folder)) drop(folder);
        hear(WATCHES_BELOW && name ? dirname(join(folder, name)) : folder);
      });
      watcher.on('error', () => end(folder));
      count++;
      return watcher;
    } catch {
      // The next walk finds what changes there.
      return null;
    }
  }

  return {
    add(folder, root) {
      if (!known.get(folder)) known.set(folder, watcherOf(folder, root));
    },
    has: (folder) => known.has(folder),
    keepOnly(roots) {
      const isIn = (folder: string) => roots.some((root) => folder === root || folder.startsWith(root + sep));
      for (const folder of [...known.keys()]) if (!isIn(folder)) end(folder);
    },
    drop,
  };
}

/** The person's other programs watch folders, too. */
function systemLimit(): number {
  try {
    return Number(readFileSync('/proc/sys/fs/inotify/max_user_watches', 'utf8'));
  } catch {
    return Infinity;
  }
}
