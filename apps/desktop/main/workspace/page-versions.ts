// Earlier states of a page, kept in the hidden app folder: one file for each, named by the time it was kept.
import { createHash } from 'node:crypto';
import { mkdir, readdir, readFile, rename, rm, unlink } from 'node:fs/promises';
import { join } from 'node:path';
import { atomicWrite, codeOf } from '../files/atomic-write.ts';

export const VERSION_EVERY_MS = 5 * 60_000;
export const VERSIONS_KEPT = 50;

export class PageVersions {
  /** Gives the place of a page's folder; what is above it is there. */
  readonly #place: (name: string) => Promise<string>;
  /** When the newest version was kept, by folder name: a run of quick saves needs no look at the disk. */
  readonly #newest = new Map<string, number>();

  constructor(place: (name: string) => Promise<string>) {
    this.#place = place;
  }

  /** False when a version surely was kept a short while ago. */
  isDue(rel: string, now: number): boolean {
    return now - (this.#newest.get(versionDir(rel)) ?? -Infinity) >= VERSION_EVERY_MS;
  }

  /** Keeps `bytes` as the page's state at `now`, unless a version was kept a short while ago. */
  async keepVersion(rel: string, bytes: Uint8Array, now: number): Promise<void> {
    if (!bytes.length || !this.isDue(rel, now)) return;
    const name = versionDir(rel);
    const kept = await this.times(rel);
    const newest = kept.at(-1) ?? -Infinity;
    if (now - newest < VERSION_EVERY_MS) this.#newest.set(name, newest);
    else await this.#keep(rel, bytes, now, kept);
  }

  /** Keeps `bytes` however new the last version is: for what is about to be replaced as a whole. */
  async keepAlways(rel: string, bytes: Uint8Array, now: number): Promise<void> {
    if (!bytes.length) return;
    const kept = await this.times(rel);
    await this.#keep(rel, bytes, Math.max(now, (kept.at(-1) ?? 0) + 1), kept);
  }

  /** When the page's versions were kept, oldest first. */
  async times(rel: string): Promise<number[]> {
    return versionTimes(await this.#place(versionDir(rel)));
  }

  async read(rel: string, time: number): Promise<Uint8Array<ArrayBuffer>> {
    return readFile(join(await this.#place(versionDir(rel)), `${time}.html`));
  }

  /** A page, or a folder with pages, has another path now. */
  async moved(from: string, to: string, pages: readonly string[]): Promise<void> {
    for (const rel of pages.filter((page) => `${page}/`.startsWith(`${from}/`))) {
      const now = to + rel.slice(from.length);
      const [source, target] = [await this.#place(versionDir(rel)), await this.#place(versionDir(now))];
      await mkdir(target, { recursive: true });
      // A page that had this path before keeps its versions there, too.
      for (const time of source === target ? [] : await versionTimes(source)) {
        await rename(join(source, `${time}.html`), join(target, `${time}.html`));
      }
      await atomicWrite(join(target, 'path.txt'), now);
      if (source !== target) await rm(source, { recursive: true, force: true });
    }
  }

  async #keep(rel: string, bytes: Uint8Array, now: number, kept: number[]): Promise<void> {
    const name = versionDir(rel);
    const folder = await this.#place(name);
    await mkdir(folder, { recursive: true });
    await atomicWrite(join(folder, `${now}.html`), bytes);
    await atomicWrite(join(folder, 'path.txt'), rel);
    for (const time of [...kept, now].slice(0, -VERSIONS_KEPT)) await unlink(join(folder, `${time}.html`));
    this.#newest.set(name, now);
  }
}

/** The relative paths of all pages with versions in `folder`, as each was written when its last version was kept. */
export async function pagesWithVersions(folder: string): Promise<string[]> {
  const names = await readdir(folder).catch(() => []);
  const paths = await Promise.all(
    names.map((name) => readFile(join(folder, name, 'path.txt'), 'utf8').catch(() => '')),
  );
  return paths.filter(Boolean);
}

/** The name of a page's folder. Letter case doesn't count, as on many disks. */
function versionDir(rel: string): string {
  return createHash('sha256').update(rel.toLowerCase(), 'utf8').digest('hex').slice(0, 32);
}

async function versionTimes(folder: string): Promise<number[]> {
  const names = await readdir(folder).catch((error) => {
    if (codeOf(error) === 'ENOENT') return [];
    throw error;
  });
  return names
    .filter((name) => /^\d{1,15}\.html$/.test(name))
    .map((name) => Number.parseInt(name, 10))
    .sort((a, b) => a - b);
}
