// What a table holds, in figures: enough to know what can be asked of it.
import type { Connection } from './database.ts';
import { jsonSafe } from './json-safe.ts';
import { columnsFrom } from './run-query.ts';
import { sqlName, sqlPath } from './sql-text.ts';

export type ColumnKind = 'boolean' | 'datetime' | 'date' | 'integer' | 'float' | 'id' | 'category' | 'text';

export interface ProfiledColumn {
  name: string;
  kind: ColumnKind;
  /** Different values, roughly. */
  distinct: number;
  /** Cells that hold something. */
  filled: number;
  /** Of numbers and dates. */
  min?: unknown;
  max?: unknown;
  mean?: number;
  sum?: number;
  /** The commonest values of a category, with their rows. */
  top?: { value: string; count: number }[];
  samples: unknown[];
}

export interface TableProfile {
  rows: number;
  columns: ProfiledColumn[];
  /** In words for people. */
  warnings: string[];
}

const SAMPLES = 3;
const SAMPLE_ROWS = 50;
const TOP_VALUES = 12;
const MOST_CATEGORIES = 30;

export function mapDuckType(type: string, distinct: number, rows: number): ColumnKind {
  const name = type.toUpperCase();
  if (name.includes('BOOL')) return 'boolean';
  if (/TIMESTAMP|DATETIME/.test(name)) return 'datetime';
  if (/\bDATE\b/.test(name)) return 'date';
  if (/HUGEINT|BIGINT|INTEGER|SMALLINT|TINYINT|UINT|\bINT\b/.test(name)) return 'integer';
  if (/DOUBLE|FLOAT|DECIMAL|REAL|NUMERIC/.test(name)) return 'float';
  const ratio = rows > 0 ? distinct / rows : 0;
  if (rows > 10 && ratio > 0.9) return 'id';
  return distinct <= 50 && ratio < 0.5 ? 'category' : 'text';
}

export async function profileParquet(
  connection: Connection,
  path: string,
  warnings: string[] = [],
): Promise<TableProfile> {
  const table = `read_parquet(${sqlPath(path)}, hive_partitioning=false)`;
  const first = await connection.run(`SELECT * FROM ${table} LIMIT ${SAMPLE_ROWS}`);
  const types = [...columnsFrom(first)];
  const figures = types.flatMap(([name, type]) => {
    const column = sqlName(name);
    const isNumber = isNumeric(type);
    return [
      `count(${column})`,
      `approx_count_distinct(${column})`,
      isNumber || isMoment(type) ? `min(${column})` : 'NULL',
      isNumber || isMoment(type) ? `max(${column})` : 'NULL',
      isNumber ? `avg(${column})` : 'NULL',
      isNumber ? `sum(${column})` : 'NULL',
    ];
  });
  const [total, ...counted] = (
    await connection.run(`SELECT ${['count(*)', ...figures].join(', ')} FROM ${table}`)
  )
    .getRows()[0]!
    .map(jsonSafe);
  const rows = Number(total);
  const columns = types.map(([name, type], at): ProfiledColumn => {
    const [filled, distinct, min, max, mean, sum] = counted.slice(6 * at, 6 * at + 6);
    const values = new Set(first.getRows().map((row) => jsonSafe(row[at])));
    values.delete(null);
    return {
      name,
      kind: mapDuckType(type, Number(distinct), rows),
      distinct: Math.min(Number(distinct), Number(filled)),
      filled: Number(filled),
      ...(min !== null && { min, max }),
      ...(typeof mean === 'number' && Number.isFinite(mean) && { mean, sum: Number(sum) }),
      samples: [...values].slice(0, SAMPLES),
    };
  });
  await addTopValues(connection, table, columns);
  return { rows, columns, warnings };
}

async function addTopValues(connection: Connection, table: string, columns: ProfiledColumn[]): Promise<void> {
  const categories = columns.filter(({ kind }) => kind === 'category').slice(0, MOST_CATEGORIES);
  if (categories.length === 0) return;
  const queries = categories.map(({ name }, at) => {
    const value = `CAST(${sqlName(name)} AS VARCHAR)`;
    const counted = `SELECT ${at}, ${value}, count(*) FROM ${table} WHERE ${sqlName(name)} IS NOT NULL GROUP BY 2`;
    return `(${counted} ORDER BY 3 DESC, 2 LIMIT ${TOP_VALUES})`;
  });
  for (const [at, value, count] of (await connection.run(queries.join(' UNION ALL '))).getRows()) {
    const column = categories[Number(at)]!;
    column.top = [...(column.top ?? []), { value: String(value), count: Number(count) }];
  }
  for (const column of categories) {
    column.top?.sort((a, b) => b.count - a.count);
    column.samples = column.top?.map(({ value }) => value) ?? [];
  }
}

function isNumeric(type: string): boolean {
  return ['integer', 'float'].includes(mapDuckType(type, 0, 0));
}

function isMoment(type: string): boolean {
  return ['date', 'datetime'].includes(mapDuckType(type, 0, 0));
}
