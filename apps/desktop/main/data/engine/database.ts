// DuckDB, loaded at the first question. Each database lives in memory, reads and writes only the files that it is opened for,
// and no statement can change that.
import { setTimeout as after } from 'node:timers/promises';
import { plainPattern, sqlText } from './sql-text.ts';

export interface ResultReader {
  columnNames(): readonly string[];
  columnTypes(): readonly unknown[];
  getRows(): unknown[][];
}

export interface Connection {
  run(sql: string): Promise<ResultReader>;
}

export interface Database extends Connection {
  /** Ends the statement that runs, and lets no other begin. */
  interrupt(): void;
  /** Closing again does nothing. */
  close(): void;
}

export interface DatabaseOptions {
  files: readonly string[];
  memoryLimitMb?: number;
}

export const DATASET_QUERY_TIMEOUT_MS = 30_000;
const MEMORY_MB = 1024;
const LEAST_MEMORY_MB = 64;
const MOST_WAIT_FOR_END_MS = 5000;
/** Their statements take up threads that the program also reads and saves files with. */
const AT_ONCE = 2;

export class DatasetQueryTimeoutError extends Error {
  override name = 'DatasetQueryTimeoutError';

  constructor(ms: number) {
    super(`dataset query exceeded ${ms}ms and was cancelled`);
  }
}

export class DataEngineMissing extends Error {
  override name = 'DataEngineMissing';

  constructor(cause: unknown) {
    super('Tables can’t be worked out on this computer.', { cause });
  }
}

/** Waits while two others are open: whoever has one closes it before opening the next. */
export async function openDatabase({ files, memoryLimitMb = MEMORY_MB }: DatabaseOptions): Promise<Database> {
  const { DuckDBInstance } = await loadDuckDb();
  const leave = await takePlace();
  try {
    const instance = await DuckDBInstance.create(':memory:', {
      autoinstall_known_extensions: 'false',
      autoload_known_extensions: 'false',
    });
    const connection = await instance.connect();
    const allowed = files.flatMap((path) => [path, plainPattern(path)]).map(sqlText);
    for (const setting of [
      `memory_limit='${Math.max(LEAST_MEMORY_MB, Math.floor(memoryLimitMb))}MB'`,
      "temp_directory=''",
      `allowed_paths=[${allowed.join(', ')}]`,
      'enable_external_access=false',
      'lock_configuration=true',
    ])
      await connection.run(`SET ${setting}`);
    let isOver = false;
    let isOpen = true;
    return {
      async run(sql) {
        if (isOver) throw new Error('the query has been ended');
        return connection.runAndReadAll(sql);
      },
      interrupt() {
        isOver = true;
        connection.interrupt();
      },
      close() {
        if (!isOpen) return;
        isOpen = false;
        isOver = true;
        leave();
        connection.closeSync();
        instance.closeSync();
      },
    };
  } catch (error) {
    leave();
    throw error;
  }
}

export async function withQueryDeadline<Result>(
  database: Pick<Database, 'interrupt' | 'close'>,
  work: Promise<Result>,
  ms: number = DATASET_QUERY_TIMEOUT_MS,
): Promise<Result> {
  const late = Promise.withResolvers<never>();
  const timer = setTimeout(() => late.reject(new DatasetQueryTimeoutError(ms)), ms);
  try {
    return await Promise.race([work, late.promise]);
  } catch (error) {
    if (error instanceof DatasetQueryTimeoutError) {
      // A statement goes on in a closed database.
      database.interrupt();
      const ended = work.then(
        () => {},
        () => {},
      );
      await Promise.race([ended, after(MOST_WAIT_FOR_END_MS, undefined, { ref: false })]);
      closeQuietly(database);
    }
    throw error;
  } finally {
    clearTimeout(timer);
  }
}

export function closeQuietly(database: Pick<Database, 'close'>): void {
  try {
    database.close();
  } catch {}
}

let loading: Promise<typeof import('@duckdb/node-api')> | undefined;

function loadDuckDb(): Promise<typeof import('@duckdb/node-api')> {
  loading ??= import('@duckdb/node-api').catch((error) => {
    throw new DataEngineMissing(error);
  });
  return loading;
}

let open = 0;
const waiting: (() => void)[] = [];

async function takePlace(): Promise<() => void> {
  if (open < AT_ONCE) open++;
  else await new Promise<void>((resolve) => waiting.push(resolve));
  let isMine = true;
  return () => {
    if (!isMine) return;
    isMine = false;
    const next = waiting.shift();
    if (next) next();
    else open--;
  };
}
