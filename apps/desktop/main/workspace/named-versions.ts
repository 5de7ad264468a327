// The pages of a folder as they were when a person gave that moment a name. Each has copies of its own in the hidden app
// folder, so it stays however many versions follow.
import { readdir, readFile } from 'node:fs/promises';
import { isHtmlName } from '#shared/files/drive-path.ts';
import { atomicWrite } from '../files/atomic-write.ts';
import { itemsBelow } from './items-below.ts';
import type { LocalStore } from './local-store.ts';

export interface NamedVersion {
  time: number;
  label: string;
  /** Where its pages are now. The copy of each is called by its place in this list. */
  pages: string[];
}

const SHELF = 'named-versions';
const ABOUT = 'about.json';

export function keepNamedVersion(store: LocalStore, folder: string, label: string): Promise<NamedVersion> {
  return store.locked(`.${SHELF}`, async () => {
    const time = Math.max(store.now(), ((await namedVersions(store)).at(-1)?.time ?? 0) + 1);
    const items = await itemsBelow(store, folder);
    const pages = items.filter(({ rel, isFolder }) => !isFolder && isHtmlName(rel)).map(({ rel }) => rel);
    const version = { time, label, pages };
    for (const rel of pages) await atomicWrite(await copyPath(store, version, rel), await store.readBytes(rel));
    // Written last: without it, the version is none.
    await describe(store, version);
    return version;
  });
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

/** A page, or a folder with pages, has another path now. */
export async function moveNamedVersions(store: LocalStore, from: string, to: string): Promise<void> {
  const hasMoved = (rel: string): boolean => `${rel}/`.startsWith(`${from}/`);
  await store.locked(`.${SHELF}`, async () => {
    for (const version of await namedVersions(store)) {
      if (!version.pages.some(hasMoved)) continue;
      const pages = version.pages.map((rel) => (hasMoved(rel) ? to + rel.slice(from.length) : rel));
      await describe(store, { ...version, pages });
    }
  });
}

async function describe(store: LocalStore, version: NamedVersion): Promise<void> {
  await atomicWrite(await store.appPath(SHELF, String(version.time), ABOUT), JSON.stringify(version));
}

function copyPath(store: LocalStore, { time, pages }: NamedVersion, rel: string): Promise<string> {
  return store.appPath(SHELF, String(time), `${pages.indexOf(rel)}.html`);
}
