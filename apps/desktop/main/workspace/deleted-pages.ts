// The pages that the program gave to the system's trash. One may come back from there without a word, and another program
// may put a new one in its place: the page's bytes tell which it is, and so whose comments, versions and answers it has.
import { readFileSync } from 'node:fs';
import { mkdir } from 'node:fs/promises';
import { dirname } from 'node:path';
import { afterMove, isHtmlName, isInside } from '#shared/files/drive-path.ts';
import { atomicWrite } from '../files/atomic-write.ts';
import { findInside } from '../files/inside-folder.ts';
import type { Belonging } from './belongings.ts';
import { revisionOfBytes } from './file-revision.ts';
import { itemsBelow } from './items-below.ts';
import type { LocalStore } from './local-store.ts';
import { keepOutsideGit } from './outside-git.ts';
import { PathLocks } from './path-locks.ts';
import { fileOf, isSameFile } from './same-file.ts';

interface DeletedPage {
  /** Where it was, and where the system puts it back. */
  rel: string;
  revision: string;
  /** The file that it was: the same wherever it comes back, as long as it stays on its disk. */
  file?: string | null;
  /** Where what belongs to it lies. */
  kept: string;
  /** The program has put nothing in its place since: what is found there has come by itself. */
  isAwaited: boolean;
}

type FoundPage = Pick<DeletedPage, 'rel' | 'revision' | 'file'>;

/** For what belongs to pages. */
export interface PageRoom {
  /** What belonged to an earlier page at this path makes room for a new one. */
  setAside(rel: string): Promise<void>;
  /** What lies under another path belongs to the page here. */
  bring(from: string, rel: string): Promise<void>;
  /** The program is just making what is at this path: that makes room for itself. */
  isBeingMade(rel: string): boolean;
  /** Whether something lies under this path for a deleted page. */
  isKeeping(rel: string): boolean;
  /** Where that lies which belongs to the deleted page that this file is. Nobody waits for that any more. */
  takeDeleted(file: string): Promise<string | undefined>;
}

/** The newest ones. What belongs to an older one stays where it lies. */
const MOST = 1000;

export class DeletedPages {
  readonly #store: LocalStore;
  readonly #path: string;
  readonly #room: PageRoom;
  readonly #locks = new PathLocks();
  #pages: DeletedPage[] | null = null;
  #lastWrite: Promise<unknown> = Promise.resolve();

  constructor(store: LocalStore, path: string, room: PageRoom) {
    this.#store = store;
    this.#path = path;
    this.#room = room;
  }

  /** The pages in an item, as they are before it goes. */
  async lookAt(rel: string, isFile: boolean): Promise<FoundPage[]> {
    // A folder that may not be read can still be deleted.
    const below = isFile ? [{ rel }] : await itemsBelow(this.#store, rel).catch(() => []);
    const pages = below.map((item) => item.rel);
    const found = [];
    for (const page of pages.filter(isHtmlName).slice(0, MOST)) {
      const revision = await this.#store.revision(page).catch(() => null);
      if (revision) found.push({ rel: page, revision, file: this.#fileAt(page) });
    }
    return found;
  }

  /** The system has these now. */
  async add(place: string, pages: FoundPage[]): Promise<void> {
    this.#await(place);
    const added = pages.map((page) => ({ ...page, kept: page.rel, isAwaited: true }));
    await this.#change([...this.#all(), ...added].slice(-MOST));
  }

  async takeDeleted(file: string): Promise<string | undefined> {
    const page = this.#all().findLast((one) => isSameFile(one.file, file));
    if (page) await this.#change(this.#all().filter((one) => one !== page));
    return page?.kept;
  }

  /**
   * Gives the pages at a path, or below it, what belongs to them, if they have come there by themselves. Looks only where
   * one was deleted, and answers which have come.
   */
  async settle(place: string): Promise<string[]> {
    const awaited = this.#all().filter(({ rel, isAwaited }) => isAwaited && (!place || isInside(rel, place)));
    const come: string[] = [];
    for (const rel of new Set(awaited.map((page) => page.rel))) {
      if (await this.#locks.run([rel], () => this.#settlePage(rel))) come.push(rel);
    }
    return come;
  }

  /** A save has made a page again that was gone: it is still the same one. */
  async madeAnew(rel: string): Promise<void> {
    if (!this.#all().some((page) => page.rel === rel)) return;
    this.#await(rel, false);
    await this.#change(this.#all().filter((page) => page.rel !== rel || page.kept !== rel));
  }

  /** Whether something is kept at this path for a page that may come back. */
  isKeeping(place: string): boolean {
    return this.#all().some(({ kept }) => isInside(kept, place));
  }

  get belonging(): Belonging {
    return {
      name: 'deleted pages',
      moved: async (from, to) => {
        if (from.toLowerCase() !== to.toLowerCase()) this.#await(from);
        await this.#follow(from, to);
      },
      replaced: async (rel, aside) => {
        this.#await(rel, false);
        await this.#follow(rel, aside);
      },
    };
  }

  async #settlePage(rel: string): Promise<boolean> {
    const here = this.#all().filter((page) => page.rel === rel && page.isAwaited);
    const revision = here.length ? await this.#store.revision(rel).catch(() => null) : null;
    if (!revision) return false;
    const file = this.#fileAt(rel);
    const own =
      here.findLast((page) => isSameFile(page.file, file)) ??
      here.findLast((page) => page.revision === revision) ??
      (await this.#earlier(here, revision));
    // The program may have put it there since this began to look.
    if (this.#room.isBeingMade(rel) || !here.some(({ isAwaited }) => isAwaited)) return false;
    if (own?.kept !== rel) {
      await this.#room.setAside(rel);
      if (own) await this.#room.bring(own.kept, rel);
    }
    this.#await(rel, false);
    await this.#change(this.#all().filter((page) => page !== own));
    return true;
  }

  /** The page whose newest version this is: somebody has gone back to it. */
  async #earlier(pages: DeletedPage[], revision: string): Promise<DeletedPage | undefined> {
    const { versions } = this.#store;
    for (const page of pages.toReversed()) {
      const newest = (await versions.times(page.kept)).at(-1);
      if (newest && revisionOfBytes(await versions.read(page.kept, newest)) === revision) return page;
    }
    return undefined;
  }

  #fileAt(rel: string): string | null {
    return fileOf(findInside(this.#store.root, rel).facts);
  }

  #await(place: string, isAwaited = true): void {
    for (const page of this.#all()) if (isInside(page.rel, place)) page.isAwaited = isAwaited;
  }

  async #follow(from: string, to: string): Promise<void> {
    const pages = this.#all();
    if (!pages.length) return;
    for (const page of pages) page.kept = afterMove(page.kept, from, to);
    await this.#change(pages);
  }

  #all(): DeletedPage[] {
    this.#pages ??= readPages(this.#path);
    return this.#pages;
  }

  async #change(pages: DeletedPage[]): Promise<void> {
    this.#pages = pages;
    const write = async () => {
      this.#store.disk.check();
      await mkdir(dirname(this.#path), { recursive: true });
      keepOutsideGit(dirname(this.#path));
      await atomicWrite(this.#path, JSON.stringify(this.#pages));
    };
    // Without it, they are known until the program ends.
    this.#lastWrite = this.#lastWrite.then(write).catch(() => {});
    await this.#lastWrite;
  }
}

function readPages(path: string): DeletedPage[] {
  try {
    const pages: unknown = JSON.parse(readFileSync(path, 'utf8'));
    return Array.isArray(pages) ? pages : [];
  } catch {
    return [];
  }
}
