// Records, such as the answers of a form, as a table. What they are called stays out of the file that DuckDB reads: it would take
// some names for something else.
import { writeFile } from 'node:fs/promises';
import { closeQuietly, openDatabase, withQueryDeadline } from './database.ts';
import { sqlName, sqlPath, sqlText } from './sql-text.ts';

export type DataRecord = Record<string, unknown>;

/** `jsonl`: where the records are written on their way. */
export async function writeRecords(
  records: readonly DataRecord[],
  jsonl: string,
  parquet: string,
  memoryLimitMb: number,
): Promise<void> {
  const columns = columnsIn(records);
  const lines = records.map((record) =>
    JSON.stringify(
      Object.fromEntries(columns.map((column, at) => [`c${at}`, cellOf(own(record, column.name), column)])),
    ),
  );
  await writeFile(jsonl, `${lines.join('\n')}\n`);
  const cells = columns.map(({ name, isEmpty, hasDays }, at) => {
    const cell = hasDays ? `substr("c${at}", 2)` : `"c${at}"`;
    return `${isEmpty ? 'CAST(NULL AS VARCHAR)' : cell} AS ${sqlName(name || 'column')}`;
  });
  const table = `read_json_auto(${sqlPath(jsonl)}, format='newline_delimited', sample_size=-1, map_inference_threshold=-1, hive_partitioning=false)`;
  const database = await openDatabase({ files: [jsonl, parquet], memoryLimitMb });
  try {
    const copy = `COPY (SELECT ${cells.join(', ') || '0 AS "column"'} FROM ${table}) TO ${sqlText(parquet)} (FORMAT parquet)`;
    await withQueryDeadline(database, database.run(copy));
  } finally {
    closeQuietly(database);
  }
}

interface RecordColumn {
  name: string;
  isEmpty: boolean;
  /** It holds more than one kind of value, or lists and objects. */
  isText: boolean;
  /** Of 31-03-26, and of a size such as 12-11-10, the database would make a day of the year 2031, or 2012. */
  hasDays: boolean;
}

const DAY = /^\s*\d{1,2}-\d{1,2}-\d{2,4}/;

/** In the order in which they first come. */
function columnsIn(records: readonly DataRecord[]): RecordColumn[] {
  const kinds = new Map<string, Set<string>>();
  const days = new Set<string>();
  for (const record of records) {
    for (const [name, value] of Object.entries(record)) {
      const known = kinds.get(name) ?? new Set();
      kinds.set(name, known);
      if (value !== null && value !== undefined && value !== '') known.add(typeof value);
      if (typeof value === 'string' && DAY.test(value)) days.add(name);
    }
  }
  return [...kinds].map(([name, found]) => ({
    name,
    isEmpty: found.size === 0,
    isText: found.size > 1 || found.has('object'),
    hasDays: days.has(name),
  }));
}

function cellOf(value: unknown, { isText, hasDays }: RecordColumn): unknown {
  if (value === null || value === undefined || value === '') return null;
  // The sign before it is taken off again.
  if (hasDays) return `=${textOf(value)}`;
  return isText ? textOf(value) : value;
}

function textOf(value: unknown): string {
  const isPlainList = Array.isArray(value) && value.every((item) => typeof item !== 'object');
  return isPlainList ? value.join(', ') : typeof value === 'object' ? JSON.stringify(value) : String(value);
}

function own(record: DataRecord, name: string): unknown {
  return Object.hasOwn(record, name) ? record[name] : undefined;
}
