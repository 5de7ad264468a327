// Runs one question over tables that lie in Parquet files, in a database of its own.
import type { DatasetQuery, DatasetResult } from '#shared/responses/dataset-query.ts';
import {
  type Connection,
  closeQuietly,
  openDatabase,
  type ResultReader,
  withQueryDeadline,
} from './database.ts';
import { jsonSafe } from './json-safe.ts';
import { sqlName, sqlPath } from './sql-text.ts';
import {
  type Columns,
  columnsByName,
  compileStatement,
  JOIN_KEYWORDS,
  joinOnSql,
  type SourceColumn,
} from './statement.ts';

export interface QuerySource {
  alias: string;
  /** Several are read as one table. */
  path: string | readonly string[];
}

export interface QueryOptions {
  memoryLimitMb?: number;
  deadlineMs?: number;
}

/**
 * Where the question gives no usable limit.
 */
const ROWS = 100;
const MOST_ROWS = 1000;

export async function runDuckdbQuery(
  sources: readonly QuerySource[],
  query: DatasetQuery,
  { memoryLimitMb, deadlineMs }: QueryOptions = {},
): Promise<DatasetResult> {
  // A source may have one path or several; flatMap makes one flat list of both.
  const files = sources.flatMap(({ path }) => path);
  const database = await openDatabase({ files, ...(memoryLimitMb !== undefined && { memoryLimitMb }) });
  // Looking up the columns and answering the question share one deadline, so slow files count
  // against it, too.
  const work = async () => {
    const columns = await columnsOf(database, sources);
    return executeCompiledQuery(database, fromText(sources, query, columns), query, columns);
  };
  try {
    return await withQueryDeadline(database, work(), deadlineMs);
  } finally {
    // Runs after an answer, an error or a missed deadline alike, as the database serves just this
    // question.
    closeQuietly(database);
  }
}

export async function executeCompiledQuery(
  connection: Connection,
  from: string,
  query: DatasetQuery,
  columns: Columns,
): Promise<DatasetResult> {
  const { rows, order } = compileStatement(from, query, columns);
  // A limit that is missing, zero, negative or a fraction becomes 100, and 5000 is cut to 1000
  // below.
  const asked = Number.isInteger(query.limit) && query.limit! > 0 ? query.limit! : ROWS;
  const limit = Math.min(MOST_ROWS, asked);
  // The order is kept apart from the rows so that the count below can do without sorting.
  const reader = await connection.run(`${rows}\n${order}\nLIMIT ${limit}`);
  // Taken from columnsFrom, because two columns of the same name would overwrite each other in the
  // object of a row.
  const names = [...columnsFrom(reader).keys()];
  const data = reader
    .getRows()
    .map((row) => Object.fromEntries(names.map((name, at) => [name, jsonSafe(row[at])])));
  // Fewer rows than the limit are all there are: 40 at a limit of 100 make a total of 40. A full
  // page may have been cut off, so the rows are counted by a second statement.
  const total =
    data.length < limit
      ? data.length
      : Number((await connection.run(`SELECT count(*) FROM (${rows})`)).getRows()[0]![0]);
  return { data, total, page: 1, pageSize: data.length };
}

/** Names with their types. The second "Region" is "Region:1". */
export function columnsFrom(reader: Pick<ResultReader, 'columnNames' | 'columnTypes'>): Map<string, string> {
  try {
    const types = reader.columnTypes();
    const times = new Map<string, number>();
    return new Map(
      reader.columnNames().map((name, at) => {
        const before = times.get(name) ?? 0;
        times.set(name, before + 1);
        return [before > 0 ? `${name}:${before}` : name, String(types[at])];
      }),
    );
  } catch {
    // A reader that can't tell its columns gives none, and callers go on with an empty map.
    return new Map();
  }
}

async function columnsOf(connection: Connection, sources: readonly QuerySource[]): Promise<Columns> {
  const all: SourceColumn[] = [];
  for (const source of sources) {
    // LIMIT 0 brings the names and types without any rows.
    const read = columnsFrom(await connection.run(`SELECT * FROM ${tableText(source)} LIMIT 0`));
    for (const [name, type] of read) all.push({ alias: source.alias, name, type });
  }
  return columnsByName(all);
}

/**
 * The first source stands alone, and each later one is joined by the join one place before it: the
 * source at 2 uses joins[1].
 */
function fromText(sources: readonly QuerySource[], { joins = [] }: DatasetQuery, columns: Columns): string {
  return sources
    .map((source, at) => {
      const table = `${tableText(source)} AS ${sqlName(source.alias)}`;
      if (at === 0) return table;
      // A source without a join gets one without pairs, which joinOnSql refuses with an error, so
      // tables are never multiplied by accident.
      const join = joins[at - 1] ?? { on: [] };
      return `${JOIN_KEYWORDS.get(join.type ?? 'inner') ?? 'JOIN'} ${table} ON ${joinOnSql(join, columns)}`;
    })
    .join('\n');
}

/** A folder named "a=b" would add a column. */
function tableText({ path }: QuerySource): string {
  // Each path is escaped on its own, since the list is SQL and not part of a path.
  const paths = typeof path === 'string' ? sqlPath(path) : `[${path.map(sqlPath).join(', ')}]`;
  return `read_parquet(${paths}, hive_partitioning=false)`;
}
