// The pages of a folder as they were when a person gave that moment a name. Each has copies of its own in the hidden app
// folder, so it stays however many versions follow.
import { readdir, readFile, rm } from 'node:fs/promises';
import { dirname } from 'node:path';
import { afterMove, isHtmlName, isInside } from '#shared/files/drive-path.ts';
import { isInTrash } from '#shared/files/trash-wrapper.ts';
import { atomicWrite, codeOf } from '../files/atomic-write.ts';
import type { Belonging } from './belongings.ts';
import { itemsBelow } from './items-below.ts';
import type { LocalStore } from './local-store.ts';

export interface NamedVersion {
  time: number;
  label: string;
  /** Where the folder is now. Missing in versions from before it was kept. */
  folder?: string;
  /** Where its pages are now. The copy of each is called by its place in this list. */
  pages: string[];
  /** What was noted of where each of them came from: one that is gone for good comes back as whose it was. Missing in earlier ones. */
  origins?: string[][];
}

const SHELF = 'named-versions';
const ABOUT = 'about.json';

/**
 * Null when the folder has left its place meanwhile: what is kept for a new name before all has followed there would count as that of an
 * earlier folder. Null, too, when one of its pages has gone before it was copied.
 */
export function keepNamedVersion(
  store: LocalStore,
  folder: string,
  label: string,
): Promise<NamedVersion | null> {
  const folderNow = store.following(folder);
  const isStill = async () => folderNow() === folder && (await store.exists(folder));
  return store.locked(`.${SHELF}`, async () => {
    const time = Math.max(store.now(), ((await namedVersions(store)).at(-1)?.time ?? 0) + 1);
    const items = await itemsBelow(store, folder);
    const pages = items.filter(({ rel, isFolder }) => !isFolder && isHtmlName(rel)).map(({ rel }) => rel);
    const origins: string[][] = [];
    const version = { time, label, folder, pages, origins };
    let isWhole = true;
    try {
      for (const [rel, pageNow] of pages.map((page) => [page, store.following(page)] as const)) {
        await atomicWrite(await copyPath(store, version, rel), await readWhereItIs(store, pageNow));
        origins.push(await store.versions.origin(pageNow()));
      }
    } catch (error) {
      if (codeOf(error) !== 'ENOENT' && (await isStill())) throw error;
      isWhole = false;
    }
    if (isWhole && (await isStill())) {
      // Written last: without it, the version is none.
      await describe(store, version);
      return version;
    }
    await rm(dirname(await store.appPath(SHELF, String(time), ABOUT)), { recursive: true, force: true });
    return null;
  });
}

async function readWhereItIs(store: LocalStore, pageNow: () => string): Promise<Uint8Array> {
  for (;;) {
    const rel = pageNow();
    try {
      return await store.readBytes(rel);
    } catch (error) {
      if (pageNow() === rel) throw error;
    }
  }
}

/** The oldest first. */
export async function namedVersions(store: LocalStore): Promise<NamedVersion[]> {
  const times = (await readdir(await store.appPath(SHELF)).catch(() => [])).filter((name) =>
    /^\d+$/.test(name),
  );
  const read = async (time: string): Promise<NamedVersion> =>
    JSON.parse(await readFile(await store.appPath(SHELF, time, ABOUT), 'utf8'));
  const found = await Promise.all(times.map((time) => read(time).catch(() => [])));
  return found.flat().sort((a, b) => a.time - b.time);
}

export async function readNamedPage(
  store: LocalStore,
  version: NamedVersion,
  rel: string,
): Promise<Uint8Array<ArrayBuffer>> {
  return readFile(await copyPath(store, version, rel));
}

/** The versions of a workspace's pages, and the named ones of its folders, as what follows them. */
export function versionsOf(store: LocalStore): Belonging {
  const { versions } = store;
  return {
    name: 'versions',
    async moved(from, to, isFile) {
      await versions.moved(from, to, isFile);
      // A folder's version brings back the pages that were deleted since: it goes into the trash with the folder only.
      await changeNamed(store, (version) =>
        isInTrash(to) && !isOf(version, from) ? version : movedVersion(version, from, to),
      );
    },
    async replaced(rel, aside, isFile) {
      await versions.moved(rel, aside, isFile);
      if (isFile) return;
      await changeNamed(store, (version) => (isOf(version, rel) ? movedVersion(version, rel, aside) : version));
    },
    trashed: (rel) => versions.trashed(rel),
    async dropped(rel) {
      await versions.dropped(rel);
      await changeNamed(store, (version) => (isOf(version, rel) ? null : version));
    },
  };
}

/** A page, or a folder of pages, has these versions in another workspace, too. */
export async function copyVersions(
  { store, rel }: { store: LocalStore; rel: string },
  to: { store: LocalStore; rel: string },
): Promise<void> {
  const { versions } = store;
  const now = (page: string): string => to.rel + page.slice(rel.length);
  for (const page of (await versions.pages()).filter((one) => isInside(one, rel))) {
    const since = await versions.since(page);
    for (const time of await versions.times(page)) {
      await to.store.versions.keepAlways(now(page), await versions.read(page, time), time, since);
    }
  }
  for (const version of (await namedVersions(store)).filter((one) => isOf(one, rel))) {
    await to.store.locked(`.${SHELF}`, async () => {
      const taken = new Set((await namedVersions(to.store)).map(({ time }) => time));
      const moved = movedVersion(version, rel, to.rel);
      while (taken.has(moved.time)) moved.time++;
      for (const page of version.pages) {
        await atomicWrite(
          await copyPath(to.store, moved, now(page)),
          await readNamedPage(store, version, page),
        );
      }
      await describe(to.store, moved);
    });
  }
}

function isOf({ folder, pages }: NamedVersion, place: string): boolean {
  return (folder === undefined ? pages : [folder]).every((one) => isInside(one, place));
}

function movedVersion(version: NamedVersion, from: string, to: string): NamedVersion {
  const follow = (rel: string) => afterMove(rel, from, to);
  const { folder, pages } = version;
  if (![folder ?? '', ...pages].some((rel) => isInside(rel, from))) return version;
  return { ...version, ...(folder !== undefined && { folder: follow(folder) }), pages: pages.map(follow) };
}

/** Null removes one. */
function changeNamed(store: LocalStore, change: (version: NamedVersion) => NamedVersion | null): Promise<void> {
  return store.locked(`.${SHELF}`, async () => {
    for (const version of await namedVersions(store)) {
      const changed = change(version);
      if (!changed) await rm(await store.appPath(SHELF, String(version.time)), { recursive: true });
      else if (changed !== version) await describe(store, changed);
    }
  });
}

async function describe(store: LocalStore, version: NamedVersion): Promise<void> {
  await atomicWrite(await store.appPath(SHELF, String(version.time), ABOUT), JSON.stringify(version));
}

function copyPath(store: LocalStore, { time, pages }: NamedVersion, rel: string): Promise<string> {
  return store.appPath(SHELF, String(time), `${pages.indexOf(rel)}.html`);
}
