// The rows of one long table, asked for page by page as they come into view. Lives as long as the table shows one file.
import { createLogger } from '../../../core/log/logger.ts';
import { columnCount, columnWidths, isNumericColumn } from './column-widths.ts';
import { CSV_PAGE_ROWS, PageCache, type TableRow } from './page-cache.ts';
import type { RowSource } from './row-source.ts';
import { SheetTooLarge } from './sheet-requests.ts';

export const MAX_IN_FLIGHT = 4;
export const RETRY_AFTER_MS = 1500;

export interface TableMeta {
  /** As many names as the widest row has cells. */
  header: readonly string[];
  total: number;
  /** In pixels, one for each column. */
  widths: readonly number[];
  numeric: readonly boolean[];
}

export interface TableState {
  meta: TableMeta | null;
  fatal: 'too-large' | 'failed' | null;
  /** They failed twice and are not asked for again. */
  failedPages: readonly number[];
}

/** The columns are judged by a sample of the rows. */
export function tableMeta(header: TableRow, sample: readonly TableRow[], total: number): TableMeta {
  const columns = Array.from({ length: columnCount(header, sample) }, (_, column) => column);
  return {
    header: columns.map((column) => header[column] ?? ''),
    total,
    widths: columnWidths(header, sample),
    numeric: columns.map((column) => isNumericColumn(sample, column)),
  };
}

const log = createLogger('csv');

export class TablePages {
  readonly #source: RowSource;
  readonly #cache = new PageCache();
  readonly #inFlight = new Map<number, AbortController>();
  readonly #retried = new Set<number>();
  readonly #waiting = new Set<number>();
  readonly #hearers = new Set<() => void>();
  #state: TableState = { meta: null, fatal: null, failedPages: [] };
  #isClosed = false;

  constructor(source: RowSource) {
    this.#source = source;
  }

  /** Another object after every change, also when only rows have come. */
  readonly state = (): TableState => this.#state;

  readonly subscribe = (hear: () => void): (() => void) => {
    this.#hearers.add(hear);
    return () => this.#hearers.delete(hear);
  };

  /** Reads both ends of the file: its columns are judged by them. */
  async open(): Promise<void> {
    const handle = this.#begin(0);
    try {
      const first = await this.#source(0, CSV_PAGE_ROWS, handle.signal);
      if (this.#isClosed) return;
      this.#cache.set(0, first.rows);
      const lastPage = Math.max(0, Math.floor((first.total - 1) / CSV_PAGE_ROWS));
      const end = lastPage > 0 ? await this.#lastRows(lastPage, handle.signal) : [];
      if (this.#isClosed) return;
      this.#change({ meta: tableMeta(first.header, [...first.rows, ...end], first.total) });
    } catch (error) {
      if (this.#isClosed || handle.signal.aborted) return;
      if (!(error instanceof SheetTooLarge)) log.warn('[csv-first-page] load failed', shortText(error));
      this.#change({ fatal: error instanceof SheetTooLarge ? 'too-large' : 'failed' });
    } finally {
      this.#end(0, handle);
    }
  }

  /** A row that is here; undefined while its page isn't. */
  row(index: number): TableRow | undefined {
    return this.#cache.get(Math.floor(index / CSV_PAGE_ROWS))?.[index % CSV_PAGE_ROWS];
  }

  /** Asks for the pages of these rows; the last one is included. */
  need(first: number, last: number): void {
    for (let page = Math.floor(first / CSV_PAGE_ROWS); page * CSV_PAGE_ROWS <= last; page++)
      void this.#load(page);
  }

  close(): void {
    this.#isClosed = true;
    for (const handle of this.#inFlight.values()) handle.abort();
    this.#inFlight.clear();
  }

  async #load(page: number): Promise<void> {
    const isHeld = this.#cache.has(page) || this.#inFlight.has(page) || this.#waiting.has(page);
    if (this.#isClosed || isHeld || this.#state.failedPages.includes(page)) return;
    if (this.#inFlight.size >= MAX_IN_FLIGHT) return;
    const handle = this.#begin(page);
    try {
      const { rows } = await this.#source(page * CSV_PAGE_ROWS, CSV_PAGE_ROWS, handle.signal);
      if (!this.#isClosed) this.#cache.set(page, rows);
    } catch (error) {
      if (this.#isClosed || handle.signal.aborted) return;
      log.warn('[csv-page] load failed', page, shortText(error));
      this.#noteFailure(page);
    } finally {
      this.#end(page, handle);
      // Also after a failure: the view may need a page that found no free request.
      this.#change({});
    }
  }

  #noteFailure(page: number): void {
    if (this.#retried.has(page)) {
      this.#change({ failedPages: [...this.#state.failedPages, page] });
      return;
    }
    this.#retried.add(page);
    this.#waiting.add(page);
    setTimeout(() => {
      this.#waiting.delete(page);
      this.#change({});
    }, RETRY_AFTER_MS);
  }

  async #lastRows(page: number, signal: AbortSignal): Promise<readonly TableRow[]> {
    try {
      const { rows } = await this.#source(page * CSV_PAGE_ROWS, CSV_PAGE_ROWS, signal);
      this.#cache.set(page, rows);
      return rows;
    } catch {
      return [];
    }
  }

  #begin(page: number): AbortController {
    const handle = new AbortController();
    this.#inFlight.set(page, handle);
    return handle;
  }

  #end(page: number, handle: AbortController): void {
    if (this.#inFlight.get(page) === handle) this.#inFlight.delete(page);
  }

  #change(part: Partial<TableState>): void {
    if (this.#isClosed) return;
    this.#state = { ...this.#state, ...part };
    for (const hear of this.#hearers) hear();
  }
}

function shortText(error: unknown): string {
  return String(error).slice(0, 120);
}
