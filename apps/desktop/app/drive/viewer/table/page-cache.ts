// The pages of a long table that are kept in memory. The one that was not used for longest leaves first.

export const CSV_PAGE_ROWS = 500;
export const CSV_PAGES_KEPT = 40;

export type TableRow = readonly string[];

export class PageCache {
  readonly #pages = new Map<number, readonly TableRow[]>();
  readonly #capacity: number;

  constructor(capacity = CSV_PAGES_KEPT) {
    this.#capacity = capacity;
  }

  get size(): number {
    return this.#pages.size;
  }

  has(page: number): boolean {
    return this.#pages.has(page);
  }

  get(page: number): readonly TableRow[] | undefined {
    const rows = this.#pages.get(page);
    if (rows) this.set(page, rows);
    return rows;
  }

  set(page: number, rows: readonly TableRow[]): void {
    this.#pages.delete(page);
    this.#pages.set(page, rows);
    for (const oldest of this.#pages.keys()) {
      if (this.#pages.size <= this.#capacity) break;
      this.#pages.delete(oldest);
    }
  }
}
