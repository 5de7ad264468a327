// The pictures, films and sounds that pages have shown since the program started. One that another program has given a new name, or another folder, is
// known again by what the disk says of it: a new name changes neither its place on the disk nor its time.
import { lstatSync, type Stats } from 'node:fs';
import { isHtmlName } from '#shared/files/drive-path.ts';
import { parentRel } from '#shared/files/local-key.ts';
import { type ItemBelow, itemsBelow } from './items-below.ts';
import type { LocalStore } from './local-store.ts';

export class SeenFiles {
  readonly #store: LocalStore;
  readonly #seen = new Map<string, Stats>();

  constructor(store: LocalStore) {
    this.#store = store;
  }

  /** The file at this place, or the one that was there when it was last asked for. What belongs to it has followed it by then. */
  async fileAt(rel: string): Promise<{ path: string; facts: Stats }> {
    // Who opens a page that has gone is told so.
    if (isHtmlName(rel)) return this.#store.fileAt(rel);
    try {
      const file = await this.#store.fileAt(rel);
      this.#seen.set(rel, file.facts);
      return file;
    } catch (error) {
      const facts = this.#seen.get(rel);
      this.#seen.delete(rel);
      const now = facts && !(await this.#store.exists(rel)) ? await this.#placeOf(facts, rel) : null;
      if (!now) throw error;
      await this.#store.belongings.moved(rel, now, true);
      return this.fileAt(now);
    }
  }

  async #placeOf(facts: Stats, was: string): Promise<string | null> {
    const isBeside = ({ rel }: ItemBelow) => parentRel(rel) === parentRel(was);
    const files = (await itemsBelow(this.#store, '')).filter(
      ({ isFolder, size, changedAt }) =>
        !isFolder && size === facts.size && changedAt === Math.trunc(facts.mtimeMs),
    );
    for (const { rel } of files.toSorted((a, b) => Number(isBeside(b)) - Number(isBeside(a)))) {
      const found = lstatSync(await this.#store.resolve(rel), { throwIfNoEntry: false });
      if (found?.ino === facts.ino && found.dev === facts.dev) return rel;
    }
    return null;
  }
}
