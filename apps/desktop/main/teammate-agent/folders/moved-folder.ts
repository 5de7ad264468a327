// Knows a folder again that the person has renamed or moved with another program.
import { readdir, stat } from 'node:fs/promises';
import { basename, dirname, join, sep } from 'node:path';

/** Which folders lay somewhere, by their paths. */
export type Identities = Record<string, string>;

export interface MovedFolder {
  to: string;
  /** Another folder lies where it was. */
  isReplaced: boolean;
}

const MOST_LOOKED_AT = 20_000;

/**
 * Where the shared folders are that lie in another shared one: outside of these, nobody looks for them. `before` is what was known of them,
 * and `identities` is known now. The list may change meanwhile.
 */
export async function movedFolders(
  shared: () => readonly { path: string }[],
  before: Identities,
): Promise<{ identities: Identities; moved: ReadonlyMap<string, MovedFolder> }> {
  const isShared = (path: string) => shared().some((one) => one.path === path);
  const identities = Object.fromEntries(Object.entries(before).filter(([path]) => !isShared(path)));
  const moved = new Map<string, MovedFolder>();
  for (const { path } of shared()) {
    const others = shared().filter((one) => one.path !== path);
    const outer = others.find((one) => path.startsWith(one.path + sep));
    const known = before[path];
    const here = await identityOf(path);
    if (here) identities[path] = here;
    if (!outer) {
      if (known && !here) identities[path] = known;
      continue;
    }
    if (!known || (known === here && (await isCalledSo(path)))) continue;
    // Its drive may be away.
    if (!(await identityOf(outer.path))) identities[path] = known;
    const to = await findFolder(known, [dirname(path), ...others.map((one) => one.path)]);
    if (!to) continue;
    identities[to] = known;
    // Another one may have taken its place while this one was looked for.
    const there = await identityOf(path);
    if (there) identities[path] = there;
    if (!isShared(to)) moved.set(path, { to, isReplaced: there !== null && there !== known });
  }
  return { identities, moved };
}

/**
 * Stays the same wherever the folder goes on its disk. Null for what is no folder. Disks give the number of a deleted folder to the
 * next new one: only the time at which it was made tells the two apart.
 */
export async function identityOf(path: string): Promise<string | null> {
  const facts = await stat(path, { bigint: true }).catch(() => null);
  return facts?.isDirectory() ? `${facts.dev}:${facts.ino}:${facts.birthtimeNs}` : null;
}

/** Some disks find a folder also by its name in other letters, which no longer is the path of its files. */
async function isCalledSo(path: string): Promise<boolean> {
  const names = await readdir(dirname(path)).catch(() => null);
  return names?.includes(basename(path)) ?? true;
}

/** Looks below these folders, the nearest first. Null when it isn't there. */
async function findFolder(identity: string, within: readonly string[]): Promise<string | null> {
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
