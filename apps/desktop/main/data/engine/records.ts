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
      Object.fromEntries(columns.map(({ name, isText }, at) => [`c${at}`, cellOf(own(record, name), isText)])),
    ),
  );
  await writeFile(jsonl, `${lines.join('\n')}\n`);
  const cells = columns.map(
    ({ name, isEmpty }, at) =>
      `${isEmpty ? 'CAST(NULL AS VARCHAR)' : `"c${at}"`} AS ${sqlName(name || 'column')}`,
  );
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
}

/** In the order in which they first come. */
function columnsIn(records: readonly DataRecord[]): RecordColumn[] {
  const kinds = new Map<string, Set<string>>();
  for (const record of records) {
    for (const [name, value] of Object.entries(record)) {
      const known = kinds.get(name) ?? new Set();
      kinds.set(name, known);
      if (value !== null && value !== undefined && value !== '') known.add(typeof value);
    }
  }
  return [...kinds].map(([name, found]) => ({
    name,
    isEmpty: found.size === 0,
    isText: found.size > 1 || found.has('object'),
  }));
}

function cellOf(value: unknown, isText: boolean): unknown {
  if (value === null || value === undefined || value === '') return null;
  if (!isText || typeof value === 'string') return value;
  const isPlainList = Array.isArray(value) && value.every((item) => typeof item !== 'object');
  return isPlainList ? value.join(', ') : typeof value === 'object' ? JSON.stringify(value) : String(value);
}

function own(record: DataRecord, name: string): unknown {
  return Object.hasOwn(record, name) ? record[name] : undefined;
}
