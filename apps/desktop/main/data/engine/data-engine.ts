// Answers questions about tables with DuckDB: of files, and of records that are at hand.
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { DatasetQuery, DatasetResult } from '#shared/responses/dataset-query.ts';
import { gridLocaleForLang } from '#shared/sheets/grid/grid-locale.ts';
import { closeQuietly, openDatabase } from './database.ts';
import { prefersMonthFirst } from './date-order.ts';
import { ingestTabularFileTo } from './ingest.ts';
import { profileParquet, type TableProfile } from './profile.ts';
import { type DataRecord, writeRecords } from './records.ts';
import { type QueryOptions, runDuckdbQuery } from './run-query.ts';

/**
 * Binds a locale and a memory limit into functions that answer questions about tables kept as
 * Parquet. A file is taken in once, to a path that the caller names and keeps, and questions then
 * read that path. Records at hand go into a temporary Parquet file that lasts for a single call
 * and are queried like any other. Nothing but the options is shared between calls.
 */
export interface DataEngineOptions {
  /** For one workbook. */
  xlsxDeadlineMs?: number;
  /** This computer's, unless another is named. */
  locale?: string;
  /** For one question. */
  memoryLimitMb?: number;
}

export interface DataEngine {
  /** Takes in a file ("xlsx", "csv", or "tab" for one of a sheet page as CSV) as a Parquet file, and tells what it holds. */
  ingest(input: string, kind: string, parquet: string): Promise<TableProfile>;
  query(parquet: string, query: DatasetQuery, options?: QueryOptions): Promise<DatasetResult>;
  queryRecords(
    records: readonly DataRecord[],
    query: DatasetQuery,
    options?: QueryOptions,
  ): Promise<DatasetResult>;
  profileRecords(records: readonly DataRecord[]): Promise<TableProfile>;
}

/**
 * Holds for questions and records; ingest isn't given it and opens its database with that module's
 * own default.
 */
const MEMORY_MB = 512;

export function createDataEngine({
  xlsxDeadlineMs,
  locale,
  memoryLimitMb = MEMORY_MB,
}: DataEngineOptions = {}): DataEngine {
  const lang = locale ?? new Intl.NumberFormat().resolvedOptions().locale;
  // The options are spread last, so a limit among them replaces the engine's.
  const query: DataEngine['query'] = (path, asked, options) =>
    runDuckdbQuery([{ alias: 't', path }], asked, { memoryLimitMb, ...options });

  async function withRecords<Result>(
    records: readonly DataRecord[],
    use: (parquet: string) => Promise<Result>,
  ): Promise<Result> {
    const folder = await mkdtemp(join(tmpdir(), 'lx-records-'));
    try {
      const parquet = join(folder, 'rows.parquet');
      // The JSONL file lies in the same folder, so both go when the call ends.
      await writeRecords(records, join(folder, 'rows.jsonl'), parquet, memoryLimitMb);
      // Without the await, the folder would be removed while the Parquet file is still being read.
      return await use(parquet);
    } finally {
      await rm(folder, { recursive: true, force: true });
    }
  }

  return {
    query,
    ingest: (input, kind, parquet) =>
      ingestTabularFileTo(input, kind, parquet, {
        ...(xlsxDeadlineMs !== undefined && { xlsxDeadlineMs }),
        monthFirstDates: prefersMonthFirst(locale),
        decimal: gridLocaleForLang(lang).decimal,
        lang,
      }),
    async queryRecords(records, asked, options) {
      // Answered before any folder or database exists, so the question itself isn't looked at.
      if (records.length === 0) return { data: [], total: 0, page: 1, pageSize: 0 };
      return withRecords(records, (parquet) => query(parquet, asked, options));
    },
    async profileRecords(records) {
      if (records.length === 0) return { rows: 0, columns: [], warnings: [] };
      return withRecords(records, async (parquet) => {
        const database = await openDatabase({ files: [parquet], memoryLimitMb });
        try {
          return await profileParquet(database, parquet, [], false);
        } finally {
          // Gives the place back, also after a failure; openDatabase lets only two be open at
          // once.
          closeQuietly(database);
        }
      });
    },
  };
}
