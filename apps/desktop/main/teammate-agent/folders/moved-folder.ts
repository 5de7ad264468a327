// Knows a folder again that the person has renamed or moved with another program.
import { readdir, stat } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';

const MOST_LOOKED_AT = 20_000;

/**
 * Stays the same wherever the folder goes on its disk. Null for what is no folder. Disks give the number of a deleted folder to the
 * next new one: only the time at which it was made tells the two apart.
 */
export async function identityOf(path: string): Promise<string | null> {
  const facts = await stat(path, { bigint: true }).catch(() => null);
  return facts?.isDirectory() ? `${facts.dev}:${facts.ino}:${facts.birthtimeNs}` : null;
}

/** Some disks find a folder also by its name in other letters, which no longer is the path of its files. */
export async function isCalledSo(path: string): Promise<boolean> {
  const names = await readdir(dirname(path)).catch(() => null);
  return names?.includes(basename(path)) ?? true;
}

/** Looks below these folders, the nearest first. Null when it isn't there. */
export async function findFolder(identity: string, within: readonly string[]): Promise<string | null> {
  const known = new Set<string>();
  const disk = (one: string | null) => one?.split(':', 1)[0];
  for (const start of within) {
    // With each ask, a folder whose drive is away would have all others read.
    if (disk(await identityOf(start)) !== disk(identity)) continue;
    const folders = [start];
    for (const folder of folders) {
      if (known.has(folder)) continue;
      known.add(folder);
      if (known.size > MOST_LOOKED_AT) return null;
      for (const entry of await readdir(folder, { withFileTypes: true }).catch(() => [])) {
        if (!entry.isDirectory()) continue;
        const path = join(folder, entry.name);
        if ((await identityOf(path)) === identity) return path;
        folders.push(path);
      }
    }
  }
  return null;
}
