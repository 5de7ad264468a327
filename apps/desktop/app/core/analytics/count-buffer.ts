// Adds up counts and sends them together: one row for each key, however often it was counted.
import { createLogger } from '../log/logger.ts';

export interface CountBufferSpec<Row extends CountRow> {
  /** For log lines. */
  tag: string;
  /** Rows with one key are one row. */
  keyOf(row: Row): string;
  /** The largest batch. So many waiting rows leave at once. */
  maxRows: number;
}

export interface CountBufferDeps {
  /** False drops everything that waits. */
  canSend(): boolean;
  /** Answers whether the batch is done with. `keepalive`: the page is going away. */
  send(body: string, keepalive: boolean): Promise<boolean>;
  setTimer(run: () => void, ms: number): unknown;
  clearTimer(timer: unknown): void;
}

/** The fields of what is counted, and how often. */
export interface CountRow {
  n: number;
}

export interface CountBuffer<Row extends CountRow> {
  add(rows: readonly Row[]): void;
  flush(keepalive?: boolean): Promise<void>;
  /** A copy of the waiting rows. */
  pending(): Row[];
}

export const CENSUS_DELAY_MS = 10_000;
export const CENSUS_RETRY_MS = 30_000;
export const CENSUS_RETRIES = 3;

export function createCountBuffer<Row extends CountRow>(
  { tag, keyOf, maxRows }: CountBufferSpec<Row>,
  { canSend, send, setTimer, clearTimer }: CountBufferDeps,
): CountBuffer<Row> {
  const log = createLogger(tag);
  const rows = new Map<string, Row>();
  let timer: unknown;
  let isSending = false;
  let retries = 0;

  const merge = (more: readonly Row[]): void => {
    for (const row of more) {
      const known = rows.get(keyOf(row));
      if (known) known.n += row.n;
      else rows.set(keyOf(row), { ...row });
    }
  };
  const schedule = (ms: number): void => {
    timer ??= setTimer(() => {
      timer = undefined;
      void flush();
    }, ms);
  };
  const trySending = async (batch: readonly Row[], keepalive: boolean): Promise<boolean> => {
    try {
      return await send(JSON.stringify({ counts: batch }), keepalive);
    } catch (error) {
      log.debug(`[${tag}] send failed — will retry`, String((error as Error).message).slice(0, 120));
      return false;
    }
  };

  async function flush(keepalive = false): Promise<void> {
    if (timer !== undefined) clearTimer(timer);
    timer = undefined;
    if (rows.size === 0 || isSending) return;
    if (!canSend()) {
      rows.clear();
      return;
    }
    const batch = [...rows.values()].slice(0, maxRows);
    for (const row of batch) rows.delete(keyOf(row));
    isSending = true;
    const isDone = await trySending(batch, keepalive);
    isSending = false;
    if (!isDone && retries < CENSUS_RETRIES) {
      retries++;
      merge(batch);
      schedule(CENSUS_RETRY_MS);
      return;
    }
    retries = 0;
    if (!isDone) log.warn(`[${tag}] dropped after retries`, { rows: batch.length });
    if (rows.size) schedule(CENSUS_DELAY_MS);
  }

  return {
    add(more) {
      if (more.length === 0) return;
      merge(more);
      if (rows.size >= maxRows) void flush();
      else schedule(CENSUS_DELAY_MS);
    },
    flush,
    pending: () => [...rows.values()].map((row) => ({ ...row })),
  };
}
