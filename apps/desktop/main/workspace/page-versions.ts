// Earlier states of a page, kept in the hidden app folder: one file for each, named by the time it was kept. Beside them
// stands which page it is, and when that began.
import { createHash, hash } from 'node:crypto';
import { existsSync } from 'node:fs';
import { mkdir, readdir, readFile, rename, rm, stat, unlink } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { isInside } from '#shared/files/drive-path.ts';
import { atomicWrite, codeOf } from '../files/atomic-write.ts';

export const VERSION_EVERY_MS = 5 * 60_000;
/** Two days of writing without a pause: whoever has written all day can still go back to yesterday. */
export const VERSIONS_KEPT = 200;
/** However large they are. */
const ALWAYS_KEPT = 50;
/** All others of one page: with large pictures in it, they would fill the disk. */
const MOST_BYTES = 2 ** 30;
const LARGE_BYTES = MOST_BYTES / VERSIONS_KEPT;

export class PageVersions {
  /** Gives the place of a page's folder; what is above it is there. */
  readonly #place: (name: string) => Promise<string>;
  /** When a version was kept last, by page: a run of quick saves needs no look at the disk. */
  readonly #newest = new Map<string, number>();
  /** The pages of which something is kept; null until somebody asks for all of them. */
  #pages: Set<string> | null = null;
  /** By the place of a version, which never changes. */
  readonly #digests = new Map<string, string>();
  /** Who has written what the page holds now, where that is known. */
  readonly #writers = new Map<string, string | null>();
  /** Where the versions of a page lie, for whoever goes through hundreds of them. */
  readonly #folders = new Map<string, string>();
  /** Whether the disk tells "Plan.html" from "plan.html"; null as long as nobody has asked it. */
  #countsCase: boolean | null = null;
  /** Changes of the folders happen one after the other: none is moved while something is put into it. */
  #last: Promise<unknown> = Promise.resolve();

  constructor(place: (name: string) => Promise<string>) {
    this.#place = place;
  }

  /** False when a version surely was kept a short while ago. */
  isDue(rel: string, now: number): boolean {
    return isLongAgo(this.#newest.get(rel) ?? -Infinity, now);
  }

  /** Keeps `bytes` as the page's state at `now`, unless a version was kept a short while ago. `since` is as for `keepAlways`. */
  async keepVersion(rel: string, bytes: Uint8Array, now: number, since: number | null = null): Promise<void> {
    if (!bytes.length || !this.isDue(rel, now)) return;
    await this.#serial(async () => {
      const kept = await this.times(rel);
      const newest = kept.at(-1) ?? -Infinity;
      if (isLongAgo(newest, now)) await this.#keep(rel, bytes, now, kept, since);
      else this.#newest.set(rel, newest);
    });
  }

  /**
   * Keeps `bytes` however new the last version is: for what is about to be replaced as a whole. `since` says when there was first
   * anything of the page, and counts with its first version; a page that has just come begins with that.
   */
  async keepAlways(rel: string, bytes: Uint8Array, now: number, since: number | null = now): Promise<void> {
    if (!bytes.length) return;
    await this.#serial(async () => {
      await this.#keep(rel, bytes, now, await this.times(rel), since);
    });
  }

  /** When the page's versions were kept, oldest first. */
  async times(rel: string): Promise<number[]> {
    return versionTimes(await this.#folderOf(rel));
  }

  async read(rel: string, time: number): Promise<Uint8Array<ArrayBuffer>> {
    return readFile(join(await this.#folderOf(rel), `${time}.html`));
  }

  /** To be called after each write, with the id of whoever has written. Where there is only one person, nobody is named. */
  async written(rel: string, by: string | null): Promise<void> {
    if ((this.#writers.get(rel) ?? null) === by) return;
    this.#writers.set(rel, by);
    await this.#serial(async () => {
      const folder = await this.#folderOf(rel);
      // A page without versions has no folder yet: its first one brings the name along.
      if (existsSync(folder)) await keepAuthors(folder, { ...(await authorsIn(folder)), now: by });
    });
  }

  /** The ids of those who have written the page's versions, by the times of these, and `now` that of its last writer. */
  async authors(rel: string): Promise<Authors> {
    const kept = await authorsIn(await this.#folderOf(rel));
    return this.#writers.has(rel) ? { ...kept, now: this.#writers.get(rel)! } : kept;
  }

  /** The version's SHA-256. */
  async digest(rel: string, time: number): Promise<string> {
    const folder = this.#folders.get(rel) ?? (await this.#folderOf(rel));
    this.#folders.set(rel, folder);
    const path = join(folder, `${time}.html`);
    const digest = this.#digests.get(path) ?? hash('sha256', await readFile(path));
    this.#digests.set(path, digest);
    return digest;
  }

  /** When the page began; null when that isn't known. */
  async since(rel: string): Promise<number | null> {
    const time = await readFile(join(await this.#folderOf(rel), SINCE), 'utf8').catch(() => '');
    return /^\d{1,15}$/.test(time) ? Number(time) : null;
  }

  /** What is noted of where the page came from, one after the other; nothing of the person's own. */
  async origin(rel: string): Promise<string[]> {
    const notes = await readFile(join(await this.#folderOf(rel), CAME), 'utf8').catch((error) => {
      if (codeOf(error) === 'ENOENT') return '';
      // Nobody takes the page for the person's own meanwhile, or writes over them.
      throw error;
    });
    return notes ? notes.split('\n') : [];
  }

  /** The page has these notes from now on, whatever is written in it and wherever it goes. */
  async noteOrigin(rel: string, notes: Iterable<string>): Promise<void> {
    await this.#serial(async () => {
      const known = await this.origin(rel);
      const all = [...new Set([...known, ...notes])];
      if (all.length === known.length) return;
      const folder = await this.#folderOf(rel);
      await mkdir(folder, { recursive: true });
      await atomicWrite(join(folder, 'path.txt'), rel);
      await atomicWrite(join(folder, CAME), all.join('\n'));
      this.#pages?.add(rel);
    });
  }

  /** The pages that have versions, or notes of where they came from, as each was called when the last of these was kept. */
  pages(): Promise<string[]> {
    return this.#serial(() => this.#allPages());
  }

  /** A page has another path now, or a folder with pages, which only a file surely isn't. */
  moved(from: string, to: string, isFile = false): Promise<void> {
    return this.#serial(async () => {
      const writers = [...this.#writers].filter(([rel]) => isInside(rel, from));
      for (const [rel] of writers) this.#writers.delete(rel);
      for (const [rel, by] of writers) this.#writers.set(to + rel.slice(from.length), by);
      for (const rel of isFile ? [from] : await this.#allPages()) {
        if (!isInside(rel, from)) continue;
        const source = await this.#folderOf(rel);
        const times = await versionTimes(source);
        if (times.length === 0 && !(await ownerOf(source))) continue;
        this.#forget();
        const now = to + rel.slice(from.length);
        const target = await this.#folderOf(now);
        const isKept = times.length > 0 || existsSync(join(source, CAME));
        if (isKept) {
          await mkdir(target, { recursive: true });
          // First of all: whoever ends in between leaves nothing that no page has.
          await atomicWrite(join(target, 'path.txt'), now);
        }
        if (source === target) continue;
        for (const about of isKept ? [SINCE, CAME, AUTHORS] : [])
          await rename(join(source, about), join(target, about)).catch(() => {});
        for (const time of times) await rename(join(source, `${time}.html`), join(target, `${time}.html`));
        // An earlier move may have ended right before this.
        await rm(source, { recursive: true, force: true });
      }
    });
  }

  /** Forgets the versions of a page, or of all pages in a folder. */
  dropped(place: string): Promise<void> {
    return this.#serial(async () => {
      for (const rel of [...this.#writers.keys()]) if (isInside(rel, place)) this.#writers.delete(rel);
      for (const rel of await this.#allPages()) {
        if (!isInside(rel, place)) continue;
        this.#forget();
        await rm(await this.#folderOf(rel), { recursive: true, force: true });
      }
    });
  }

  async #keep(
    rel: string,
    bytes: Uint8Array,
    now: number,
    kept: number[],
    since: number | null,
  ): Promise<void> {
    const folder = await this.#folderOf(rel);
    // Versions stand in the order in which they were kept, whatever the clock has said meanwhile.
    const at = Math.max(now, (kept.at(-1) ?? 0) + 1);
    await mkdir(folder, { recursive: true });
    // First of all: what lies here is always some page's.
    await atomicWrite(join(folder, 'path.txt'), rel);
    if (kept.length === 0 && since !== null)
      await atomicWrite(join(folder, SINCE), String(Math.min(Math.floor(since), now)));
    await atomicWrite(join(folder, `${at}.html`), bytes);
    await this.#keepAuthor(rel, folder, [...kept, at]);
    let room = MOST_BYTES;
    // The first one stays.
    for (const [place, time] of kept
      .toReversed()
      .slice(ALWAYS_KEPT - 1, -1)
      .entries()) {
      const path = join(folder, `${time}.html`);
      if (bytes.length > LARGE_BYTES) room -= (await stat(path)).size;
      if (room < 0 || place >= VERSIONS_KEPT - ALWAYS_KEPT - 1) await unlink(path);
    }
    this.#newest.set(rel, now);
    this.#pages?.add(rel);
  }

  /** What is kept was written by whoever has written last. */
  async #keepAuthor(rel: string, folder: string, times: readonly number[]): Promise<void> {
    const known = await authorsIn(folder);
    const by = this.#writers.has(rel) ? this.#writers.get(rel)! : (known.now ?? null);
    if (by === null && Object.keys(known).length === 0) return;
    const kept = Object.entries(known).filter(([time]) => times.includes(Number(time)));
    await keepAuthors(folder, { ...Object.fromEntries(kept), [times.at(-1)!]: by, now: by });
  }

  /** Pages whose names differ only in letter case have one folder where they are one file, and else one each. */
  async #folderOf(rel: string): Promise<string> {
    const shared = await this.#place(nameOf(rel.toLowerCase()));
    this.#countsCase ??= !existsSync(join(dirname(dirname(shared)), 'VERSIONS'));
    if (!this.#countsCase) return shared;
    // They once had one folder everywhere. It belongs to the page that it names.
    const owner = await ownerOf(shared);
    if (owner !== owner.toLowerCase()) await rename(shared, await this.#place(nameOf(owner))).catch(() => {});
    return this.#place(nameOf(rel));
  }

  async #allPages(): Promise<string[]> {
    if (!this.#pages) {
      const above = dirname(await this.#place('any'));
      const names = await readdir(above).catch(() => []);
      const paths = await Promise.all(names.map((name) => ownerOf(join(above, name))));
      this.#pages = new Set(paths.filter(Boolean));
    }
    return [...this.#pages];
  }

  /** Folders are about to be another page's, or to go. */
  #forget(): void {
    this.#newest.clear();
    this.#pages = null;
  }

  #serial<T>(step: () => Promise<T>): Promise<T> {
    const done = this.#last.then(step);
    this.#last = done.catch(() => {});
    return done;
  }
}

/** A time to come is none of this clock, which was ahead then. */
function isLongAgo(time: number, now: number): boolean {
  return time > now || now - time >= VERSION_EVERY_MS;
}

const SINCE = 'since.txt';
const CAME = 'came.txt';
const AUTHORS = 'authors.json';

export type Authors = Record<string, string | null>;

async function authorsIn(folder: string): Promise<Authors> {
  try {
    return JSON.parse(await readFile(join(folder, AUTHORS), 'utf8')) as Authors;
  } catch {
    // Nobody is named, or the note is damaged: the versions themselves matter more.
    return {};
  }
}

async function keepAuthors(folder: string, authors: Authors): Promise<void> {
  await atomicWrite(join(folder, AUTHORS), JSON.stringify(authors));
}

function nameOf(rel: string): string {
  return createHash('sha256').update(rel, 'utf8').digest('hex').slice(0, 32);
}

/** The page that a folder of versions belongs to; nothing when there is no such folder. */
function ownerOf(folder: string): Promise<string> {
  return readFile(join(folder, 'path.txt'), 'utf8').catch(() => '');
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
