// What is saved or uploaded in an item while it is on its way to another workspace comes after it. Only the pages that are open are held
// back meanwhile.
import { lstat, readdir } from 'node:fs/promises';
import { join, relative, sep } from 'node:path';
import { baseName, parentRel } from '#shared/files/local-key.ts';
import { copyAside } from '../../desktop/main/workspace/import-items.ts';
import type { Place } from '../workspaces/belongings.ts';

export class LateFiles {
  /** What is known of each file in the item, by its path below that. */
  #seen: ReadonlyMap<string, string>;
  /** What has changed at the new place since then was changed by people there, unless it is a late file as it came. */
  #arrivedAt = 0;
  readonly #brought = new Map<string, number>();

  private constructor(seen: ReadonlyMap<string, string>) {
    this.#seen = seen;
  }

  /** To be called before the item at this path is copied. */
  static async after(path: string): Promise<LateFiles> {
    return new LateFiles(await statesBelow(path));
  }

  /** The copy has its place. */
  arrived(): void {
    this.#arrivedAt = Date.now();
  }

  /**
   * Brings what is new in the item at `path`, or another than it was, to where its copy is now. Nobody's words there are replaced: a file
   * that somebody has changed by then stays, with the late one beside it. Answers where they are.
   */
  async bring(path: string, { workspace, rel }: Place, isWanted = (_name: string) => true): Promise<string[]> {
    const { store } = workspace;
    const now = await statesBelow(path);
    const late = [...now].filter(([name, state]) => this.#seen.get(name) !== state && isWanted(name));
    const places: string[] = [];
    for (const [name] of late) {
      const to = name ? `${rel}/${name.normalize('NFC')}` : rel;
      const copy = await copyAside(store, join(path, name), baseName(to));
      try {
        const facts = await lstat(await store.resolve(to)).catch(() => null);
        const isOurs = (at: number) => at <= this.#arrivedAt || at === this.#brought.get(name);
        const replace = facts !== null && isOurs(facts.mtimeMs);
        const place = await store.takeIn(copy.path, parentRel(to), baseName(to), { replace });
        if (place === to) this.#brought.set(name, (await lstat(await store.resolve(to))).mtimeMs);
        places.push(place);
      } finally {
        await copy.end();
      }
    }
    this.#seen = now;
    return places;
  }
}

/** Of a file, whose name is then empty, or of all in a folder that people see. */
async function statesBelow(path: string): Promise<Map<string, string>> {
  const isFolder = (await lstat(path)).isDirectory();
  const entries = isFolder ? await readdir(path, { recursive: true, withFileTypes: true }) : [];
  const names = entries
    .filter((entry) => entry.isFile())
    .map(({ parentPath, name }) => relative(path, join(parentPath, name)).split(sep).join('/'))
    .filter((name) => !/(?:^|\/)\./.test(name));
  const states = new Map<string, string>();
  const look = async (name: string): Promise<void> => {
    const facts = await lstat(join(path, name)).catch(() => null);
    if (facts) states.set(name, `${facts.ino} ${facts.size} ${facts.mtimeMs}`);
  };
  await Promise.all((isFolder ? names : ['']).map(look));
  return states;
}
