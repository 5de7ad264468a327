// The hosts on which pages are edited. A browser keeps compiled scripts by the host that they came from, so a page that is
// opened again on its own one can be typed in much sooner. Such a host belongs to one page, one person and one build of the
// program: pages, people and builds never share any. Nor do two windows: where one hangs, the page opens in the other.
//
// By its host's name a page's script can tell that it was open before. It could already, by a cookie for all documents.
import { randomBytes } from 'node:crypto';
import { readFile, stat } from 'node:fs/promises';
import { isInside } from '#shared/files/drive-path.ts';
import { atomicWrite } from '../files/atomic-write.ts';
import type { Belonging } from '../workspace/belongings.ts';

export interface LastingHostsOptions {
  /** Says whose pages are opened, from where, and with which build; null while that isn't known: then no host is given out. */
  holder(): Promise<string | null>;
  /** Settles once it is known whether the page at this path is the one that was there before. */
  settle?(page: string): Promise<void>;
  /** The file in which they are kept. Without one they end with the program. */
  file?: string;
}

/** A page that wasn't opened for so many others gets a new one. */
const MOST_PAGES = 400;
/** Of one page, at a time. */
const MOST_WINDOWS = 4;

export class LastingHosts {
  readonly #options: LastingHostsOptions;
  #holder = '';
  /**
   * By the pages' paths, the last opened at the end. Of a page's own the last one comes first: one that was left without a word,
   * with a window that was closed too soon, is waited for once.
   */
  #ids = new Map<string, string[]>();
  #read: Promise<void> | undefined;
  #written: Promise<unknown> = Promise.resolve();

  constructor(options: LastingHostsOptions) {
    this.#options = options;
  }

  /** One that isn't taken. */
  async idFor(page: string, isTaken: (id: string) => boolean = () => false): Promise<string | null> {
    const holder = await this.#options.holder();
    if (holder === null) return null;
    await this.#options.settle?.(page);
    await this.#kept();
    if (holder !== this.#holder) {
      this.#holder = holder;
      this.#ids.clear();
    }
    const ids = this.#ids.get(page) ?? [];
    const known = ids.find((id) => !isTaken(id));
    const id = known ?? randomBytes(16).toString('hex');
    this.#ids.delete(page);
    this.#ids.set(page, [id, ...ids.filter((other) => other !== id)].slice(0, MOST_WINDOWS));
    if (known) return id;
    for (const oldest of this.#ids.keys()) {
      if (this.#ids.size <= MOST_PAGES) break;
      this.#ids.delete(oldest);
    }
    this.#keep();
    return id;
  }

  /** The page on this host has another path. */
  follow(id: string, path: string): void {
    for (const [page, ids] of this.#ids) if (ids.includes(id) && page !== path) this.#move(page, path);
  }

  /** A page takes its host along, into the trash too: a new one in its place gets one of its own. */
  readonly belonging: Belonging = {
    name: 'hosts of pages',
    moved: async (from, to) => {
      await this.#kept();
      for (const page of [...this.#ids.keys()])
        if (page === from || isInside(page, from)) this.#move(page, to + page.slice(from.length));
    },
  };

  #move(from: string, to: string): void {
    this.#ids.set(to, this.#ids.get(from)!);
    this.#ids.delete(from);
    this.#keep();
  }

  #kept(): Promise<void> {
    this.#read ??= this.#load();
    return this.#read;
  }

  /** What can't be read was nobody's. */
  async #load(): Promise<void> {
    const { file } = this.#options;
    if (!file) return;
    try {
      const { holder, ids } = JSON.parse(await readFile(file, 'utf8'));
      const isSound = ([, held]: [string, unknown]) =>
        Array.isArray(held) && held.every((id) => /^[0-9a-f]{32}$/.test(String(id)));
      this.#ids = new Map(Object.entries(ids as Record<string, string[]>).filter(isSound));
      this.#holder = String(holder);
    } catch {}
  }

  #keep(): void {
    const { file } = this.#options;
    if (!file) return;
    this.#written = this.#written.then(() => {
      const kept = { holder: this.#holder, ids: Object.fromEntries(this.#ids) };
      return atomicWrite(file, JSON.stringify(kept), { mode: 0o600 }).catch(() => {});
    });
  }
}

/** Changes with each build of what pages link: whatever a browser has kept of it then lies on hosts that nobody opens again. */
export async function buildOf(runtime: string): Promise<string | null> {
  const facts = await stat(runtime).catch(() => null);
  return facts && `${facts.size.toString(36)}-${Math.round(facts.mtimeMs).toString(36)}`;
}
