// Records of one kind, kept as a JSON array in a file that only this computer's own account can read. They are read from
// memory, and written after each change. What can't be written hasn't happened.
import { readKept, writeKept } from '../workspaces/kept-record.ts';

export class KeptList<Item extends { id: string }> {
  readonly #path: string;
  #items: Item[];

  /** As long as nothing was kept, there are the samples. */
  constructor(path: string, samples: readonly Item[] = []) {
    this.#path = path;
    const kept = readKept<Item[]>(path);
    this.#items = kept ?? [...samples];
    if (!kept && samples.length > 0) this.#keep();
  }

  /** In the order in which they came. */
  get all(): readonly Item[] {
    return this.#items;
  }

  find(id: unknown): Item | null {
    return this.#items.find((item) => item.id === id) ?? null;
  }

  add(...items: Item[]): void {
    const before = this.#items;
    this.#items = [...before, ...items];
    this.#keep(() => {
      this.#items = before;
    });
  }

  /** Several at once are written once. */
  change(items: Item | readonly Item[], changes: Partial<Item>): void {
    const changed = [items].flat() as Item[];
    const names = Object.keys(changes) as (keyof Item)[];
    const before = changed.map((item) => names.map((name) => [name, item[name]]));
    for (const item of changed) Object.assign(item, changes);
    this.#keep(() => {
      for (const [at, item] of changed.entries()) Object.assign(item, Object.fromEntries(before[at]!));
    });
  }

  removeWhere(isGone: (item: Item) => boolean): void {
    const before = this.#items;
    const left = before.filter((item) => !isGone(item));
    if (left.length === before.length) return;
    this.#items = left;
    this.#keep(() => {
      this.#items = before;
    });
  }

  #keep(undo?: () => void): void {
    try {
      writeKept(this.#path, this.#items, { mode: 0o600 });
    } catch (failure) {
      undo?.();
      throw failure;
    }
  }
}
