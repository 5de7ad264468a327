// Earlier states of a page, kept in the hidden app folder: one file for each, named by the time it was kept. Beside them
// stands which page it is, and when that began.
//
// They lie there as the pages lie in the workspace, so that a folder takes those of all its pages along in one step. What was kept of
// "Trips/Plan.html" is in "Trips/..Plan.html": no folder of the workspace has such a name.
import { hash } from 'node:crypto';
import { closeSync, existsSync, ftruncateSync, openSync, statSync, writeSync } from 'node:fs';
import { mkdir, readdir, readFile, rename, rm, rmdir, stat, unlink } from 'node:fs/promises';
import { dirname, join, relative, sep } from 'node:path';
import { setImmediate } from 'node:timers/promises';
import { climbs, isHtmlName, isInside } from '#shared/files/drive-path.ts';
import { baseName, LocalPathError, parentRel } from '#shared/files/local-key.ts';
import { atomicWrite, codeOf, isDiskFull, renameRetrying } from '../files/atomic-write.ts';
import { resolveInside } from '../files/inside-folder.ts';
import { isSameItem } from './letter-case.ts';

/**
 * How the note begins of a page, and of each file or folder that belongs to it with all that is in there, wherever it lies and whatever is
 * written in it.
 */
export const TOGETHER = 'with ';
/** The same of a folder. Many pages have that. */
export const ALL_IN = `${TOGETHER}folder `;

export const VERSION_EVERY_MS = 5 * 60_000;
/** Two days of writing without a pause: whoever has written all day can still go back to yesterday. */
export const VERSIONS_KEPT = 200;
/** However large they are. */
const ALWAYS_KEPT = 50;
/** All others of one page: with large pictures in it, they would fill the disk. */
const MOST_BYTES = 2 ** 30;
const LARGE_BYTES = MOST_BYTES / VERSIONS_KEPT;
const NOTED_AT_ONCE = 50;

export class PageVersions {
  /** Gives the folder in which all of them lie; what is above it is there. */
  readonly #place: () => Promise<string>;
  /** When a version was kept last, by page: a run of quick saves needs no look at the disk. */
  readonly #newest = new Map<string, number>();
  /** By page and time. */
  readonly #digests = new Map<string, string>();
  /** Who has written what the page holds now, where that is known. */
  readonly #writers = new Map<string, string | null>();
  #lastShelf: string | null = null;
  /** What still lay under a name of earlier times has its place by then. */
  #inPlace: Promise<void> | null = null;
  /** Changes of the folders happen one after the other: none is moved while something is put into it. */
  #last: Promise<unknown> = Promise.resolve();

  constructor(place: () => Promise<string>) {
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
    const version = `${rel}/${time}`;
    const known = this.#digests.get(version);
    if (known) return known;
    // Whoever goes through hundreds of them has been here a moment ago.
    const folder = versionDir(this.#lastShelf ?? (await this.#shelf()), rel);
    const digest = hash('sha256', await readFile(join(folder, `${time}.html`)));
    this.#digests.set(version, digest);
    return digest;
  }

  /** When the page began; null when that isn't known. */
  async since(rel: string): Promise<number | null> {
    const time = await readFile(join(await this.#folderOf(rel), SINCE), 'utf8').catch(() => '');
    return /^\d{1,15}$/.test(time) ? Number(time) : null;
  }

  /** What is noted of where the page came from, one after the other; nothing of the person's own. */
  async origin(rel: string): Promise<string[]> {
    return notesIn(await this.#folderOf(rel));
  }

  /** The page has these notes from now on, whatever is written in it and wherever it goes. */
  noteOrigin(rel: string, notes: Iterable<string>): Promise<void> {
    return this.noteOrigins([rel], notes);
  }

  /** The same for each of these. An album shows hundreds of pictures, and each note takes the disk a while. */
  async noteOrigins(rels: readonly string[], notes: Iterable<string>): Promise<void> {
    const more = [...notes];
    for (let from = 0; from < rels.length; from += NOTED_AT_ONCE) {
      const some = rels.slice(from, from + NOTED_AT_ONCE);
      await this.#serial(() => Promise.all(some.map((rel) => this.#noteOrigin(rel, more))));
    }
  }

  async #noteOrigin(rel: string, notes: readonly string[]): Promise<void> {
    const known = await this.origin(rel);
    const all = [...new Set([...known, ...notes])];
    if (all.length === known.length) return;
    const folder = await this.#folderOf(rel);
    await mkdir(folder, { recursive: true });
    await atomicWrite(join(folder, CAME), all.join('\n'));
  }

  /**
   * An item is in the system's trash: a file that gets the name of one there belongs to no page. Pages have what is theirs when they come back,
   * and so have folders.
   */
  trashed(place: string): Promise<void> {
    return this.#serial(async () => {
      const below = await pagesIn(await this.#shelf(), place);
      for (const rel of [place, ...below].filter((one) => !isHtmlName(one))) {
        const known = await this.origin(rel);
        const left = known.filter((note) => !note.startsWith(TOGETHER) || note.startsWith(ALL_IN));
        if (left.length < known.length)
          await atomicWrite(join(await this.#folderOf(rel), CAME), left.join('\n'));
      }
    });
  }

  /** The pages that have versions, or notes of where they came from. */
  pages(): Promise<string[]> {
    return this.#serial(async () => pagesIn(await this.#shelf(), ''));
  }

  /** A page has another path now, or a folder with pages, which only a file surely isn't. */
  moved(from: string, to: string, isFile = false): Promise<void> {
    return this.#serial(async () => {
      const writers = [...this.#writers].filter(([rel]) => isInside(rel, from));
      for (const [rel] of writers) this.#writers.delete(rel);
      const placeNow = (rel: string) => to + rel.slice(from.length);
      // Whoever has written in its new place already did so later.
      for (const [rel, by] of writers)
        if (!this.#writers.has(placeNow(rel))) this.#writers.set(placeNow(rel), by);
      const shelf = await this.#shelf();
      const own = existsSync(versionDir(shelf, from)) ? [from] : [];
      const below = isFile ? [] : await pagesIn(shelf, from);
      if (own.length + below.length === 0) return;
      this.#forget(from, to);
      const isFree = below.length > 0 && !isInside(to, from) && !existsSync(join(shelf, to));
      if (isFree) {
        await mkdir(dirname(join(shelf, to)), { recursive: true });
        await renameRetrying(join(shelf, from), join(shelf, to));
      }
      // None comes to a place that another one of them has yet to leave.
      const inTurn = [...own, ...below].sort((a, b) => (depth(a) - depth(b)) * (isInside(to, from) ? -1 : 1));
      for (const rel of isFree ? own : inTurn) await bring(shelf, versionDir(shelf, rel), placeNow(rel));
      for (const [index, rel] of inTurn.map(placeNow).entries()) {
        // Others are answered in between.
        if (index % 500 === 499) await setImmediate();
        noteOwner(versionDir(shelf, rel), rel);
      }
    });
  }

  /** Forgets the versions of a page, or of all pages in a folder. */
  dropped(place: string): Promise<void> {
    return this.#serial(async () => {
      for (const rel of [...this.#writers.keys()]) if (isInside(rel, place)) this.#writers.delete(rel);
      const shelf = await this.#shelf();
      this.#forget(place);
      for (const folder of [versionDir(shelf, place), join(shelf, place)])
        await rm(folder, { recursive: true, force: true });
    });
  }

  /** The same for a page that stays, and stays whose it is. */
  forgotten(page: string): Promise<void> {
    return this.#serial(async () => {
      this.#writers.delete(page);
      this.#forget(page);
      const folder = await this.#folderOf(page);
      const names = existsSync(folder) ? await readdir(folder) : [];
      for (const name of names.filter((one) => one !== CAME)) await rm(join(folder, name), { force: true });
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
    await atomicWrite(join(folder, OWNER), rel);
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
  }

  /** What is kept was written by whoever has written last. */
  async #keepAuthor(rel: string, folder: string, times: readonly number[]): Promise<void> {
    const known = await authorsIn(folder);
    const by = this.#writers.has(rel) ? this.#writers.get(rel)! : (known.now ?? null);
    if (by === null && Object.keys(known).length === 0) return;
    const kept = Object.entries(known).filter(([time]) => times.includes(Number(time)));
    await keepAuthors(folder, { ...Object.fromEntries(kept), [times.at(-1)!]: by, now: by });
  }

  async #folderOf(rel: string): Promise<string> {
    return versionDir(await this.#shelf(), rel);
  }

  async #shelf(): Promise<string> {
    const shelf = await this.#place();
    this.#inPlace ??= takeOldNames(shelf).catch((error) => {
      this.#inPlace = null;
      throw error;
    });
    await this.#inPlace;
    this.#lastShelf = shelf;
    return shelf;
  }

  /** What lies here is about to be another page's, or to go. */
  #forget(...places: string[]): void {
    for (const known of [this.#newest, this.#digests])
      for (const key of known.keys()) if (places.some((place) => isInside(key, place))) known.delete(key);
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

const OWNER = 'path.txt';
const SINCE = 'since.txt';
const CAME = 'came.txt';
const AUTHORS = 'authors.json';

export type Authors = Record<string, string | null>;

async function notesIn(folder: string): Promise<string[]> {
  const notes = await readFile(join(folder, CAME), 'utf8').catch((error) => {
    if (codeOf(error) === 'ENOENT') return '';
    // Nobody takes the page for the person's own meanwhile, or writes over them.
    throw error;
  });
  return notes ? notes.split('\n') : [];
}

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

/** Where the versions of a page lie. A disk that takes "Plan.html" and "plan.html" for one file has one place for both. */
function versionDir(shelf: string, rel: string): string {
  if (!rel || climbs(rel)) throw new LocalPathError('dot segment', 'outside');
  return join(shelf, parentRel(rel), `${MARK}${baseName(rel)}`);
}

const MARK = '..';

function depth(rel: string): number {
  return rel.split('/').length;
}

/** The pages in a folder of which something is kept. */
async function pagesIn(shelf: string, folder: string): Promise<string[]> {
  const entries = await readdir(join(shelf, folder), { withFileTypes: true }).catch((error) => {
    if (codeOf(error) === 'ENOENT') return [];
    throw error;
  });
  const pages: string[] = [];
  for (const name of entries.filter((entry) => entry.isDirectory()).map((entry) => entry.name)) {
    const isPage = name.startsWith(MARK);
    // Some disks write accents their own way.
    const rel = (folder && `${folder}/`) + name.slice(isPage ? MARK.length : 0).normalize('NFC');
    pages.push(...(isPage ? [rel] : await pagesIn(shelf, rel)));
  }
  return pages;
}

/** Gives a page what lies in this folder, beside what has been kept of it in its new place already. */
async function bring(shelf: string, folder: string, rel: string): Promise<void> {
  const target = versionDir(shelf, rel);
  const there = statSync(target, { throwIfNoEntry: false });
  if (there && isSameItem(there, statSync(folder))) return changeLetters(shelf, folder, target);
  if (there) {
    // Somebody else may have written in it there already.
    const [own, added] = [await notesIn(folder), await notesIn(target)];
    if (own.length > 0 && added.length > 0)
      await atomicWrite(join(folder, CAME), [...new Set([...own, ...added])].join('\n'));
    const authors = { ...(await authorsIn(folder)), ...(await authorsIn(target)) };
    if (Object.keys(authors).length > 0) await keepAuthors(folder, authors);
    // An old folder is found by this one: whatever ends the program here, the rest follows at its next start.
    const names = (await readdir(folder)).sort((a, b) => Number(a === OWNER) - Number(b === OWNER));
    for (const name of names) await rename(join(folder, name), join(target, name));
    await rmdir(folder);
    return;
  }
  await mkdir(dirname(target), { recursive: true });
  await renameRetrying(folder, target);
}

/** A note for whoever looks there. One that is emptied first would go to the disk at once: for a thousand pages that takes seconds. */
function noteOwner(folder: string, rel: string): void {
  try {
    const file = openSync(join(folder, OWNER), 'r+');
    ftruncateSync(file, writeSync(file, rel));
    closeSync(file);
  } catch {
    // It is written anew with the next version.
  }
}

/** On a disk that takes both for one place. The folders above may have other letters, too. */
async function changeLetters(shelf: string, from: string, to: string): Promise<void> {
  const [before, now] = [from, to].map((path) => relative(shelf, path).split(sep)) as [string[], string[]];
  for (const [at, name] of before.entries())
    await rename(join(shelf, ...now.slice(0, at), name), join(shelf, ...now.slice(0, at + 1)));
}

/** Each page once had its folder right here, named by a hash of its path. */
async function takeOldNames(shelf: string): Promise<void> {
  const names = await readdir(shelf).catch(() => []);
  for (const name of names.filter((one) => /^[0-9a-f]{32}$/.test(one))) {
    const folder = join(shelf, name);
    // A folder of the workspace may be called so, too.
    const rel = await readFile(join(folder, OWNER), 'utf8').catch(() => '');
    try {
      if (rel && resolveInside(shelf, rel)) await bring(shelf, folder, rel);
    } catch (error) {
      // It is tried again. Whatever else is wrong with one page's folder holds up no other.
      if (isDiskFull(error)) throw error;
    }
  }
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
