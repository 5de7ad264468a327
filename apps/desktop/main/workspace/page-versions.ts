// Earlier states of a page, kept in the hidden app folder: one file for each, named by the time it was kept.
import { createHash } from 'node:crypto';
import { mkdir, readdir, unlink } from 'node:fs/promises';
import { join } from 'node:path';
import { atomicWrite } from '../files/atomic-write.ts';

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

  /** Keeps `bytes` as the page's state at `now`, unless a version was kept a short while ago. */
  async keep(rel: string, bytes: Uint8Array, now: number): Promise<void> {
    const name = versionFolderName(rel);
    if (!bytes.length || now - (this.#newest.get(name) ?? -Infinity) < VERSION_EVERY_MS) return;
    const folder = await this.#place(name);
    await mkdir(folder, { recursive: true });
    const kept = await versionTimes(folder);
    const newest = kept.at(-1) ?? -Infinity;
    if (now - newest >= VERSION_EVERY_MS) {
      await atomicWrite(join(folder, `${now}.html`), bytes);
      await atomicWrite(join(folder, 'path.txt'), rel);
      for (const time of [...kept, now].slice(0, -VERSIONS_KEPT)) await unlink(join(folder, `${time}.html`));
    }
    this.#newest.set(name, Math.max(newest, now));
  }
}

/** Letter case doesn't count, as on many disks. */
function versionFolderName(rel: string): string {
  return createHash('sha256').update(rel.toLowerCase(), 'utf8').digest('hex').slice(0, 32);
}

async function versionTimes(folder: string): Promise<number[]> {
  const names = await readdir(folder);
  return names
    .filter((name) => /^\d{1,15}\.html$/.test(name))
    .map((name) => Number.parseInt(name, 10))
    .sort((a, b) => a - b);
}
