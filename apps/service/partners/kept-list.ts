// Records of one kind, kept as a JSON array in a file that only this computer's own account can read. They are read from
// memory, and written after each change.
import { LIST_PAGE, type ListPage, type ListQuery } from '#shared/service/partners/staff-lists.ts';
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
    this.#items.push(...items);
    this.#keep();
  }

  /** Several at once are written once. */
  change(items: Item | readonly Item[], changes: Partial<Item>): void {
    for (const item of [items].flat() as Item[]) Object.assign(item, changes);
    this.#keep();
  }

  removeWhere(isGone: (item: Item) => boolean): void {
    const left = this.#items.filter((item) => !isGone(item));
    if (left.length === this.#items.length) return;
    this.#items = left;
    this.#keep();
  }

  #keep(): void {
    writeKept(this.#path, this.#items, { mode: 0o600 });
  }
}

/** What was sent again stands among the new ones. */
export function newestFirst<Sent extends { createdAt: string }>(sent: readonly Sent[]): Sent[] {
  return sent.toReversed().sort((a, b) => b.createdAt.localeCompare(a.createdAt));
}

/** The asked page of those that the query is about; `row` is called for these alone. */
export function pageOf<Item extends { status: string }, Row>(
  items: readonly Item[],
  query: URLSearchParams,
  row: (item: Item) => Row,
): ListPage<Row> {
  const { status, page } = Object.fromEntries(query) as { [Name in keyof ListQuery]?: string };
  const found = status ? items.filter((item) => item.status === status) : items;
  const from = (Math.max(1, Math.trunc(Number(page)) || 1) - 1) * LIST_PAGE;
  return { items: found.slice(from, from + LIST_PAGE).map(row), total: found.length };
}
