// Writes a question as SQL. Its columns must be columns of the tables, and everything else that it says is a value or comes from
// a closed list.
import type {
  DatasetFilter,
  DatasetJoin,
  DatasetMeasure,
  DatasetQuery,
} from '#shared/responses/dataset-query.ts';
import { compileExpr } from './filter-expression.ts';
import { sqlName, sqlText } from './sql-text.ts';

export interface SourceColumn {
  /** Of its table. */
  alias: string;
  name: string;
  type: string;
}

/** By all that a question may call them. */
export type Columns = ReadonlyMap<string, SourceColumn>;

export interface Statement {
  /** Without order and limit. */
  rows: string;
  /**
   * The whole ORDER BY clause, or empty. Its numbers are places in the SELECT of the rows, so the
   * two belong together.
   */
  order: string;
}

/**
 * A unit is written into the SQL as it is, so groupExpr lets through just these.
 */
export const GRAN_UNITS: ReadonlySet<string> = new Set([
  ...['minute', 'hour', 'day', 'week', 'month', 'quarter', 'year'],
]);
export const JOIN_KEYWORDS: ReadonlyMap<string, string> = new Map([
  ['inner', 'INNER JOIN'],
  ['left', 'LEFT JOIN'],
  ['right', 'RIGHT JOIN'],
  ['full', 'FULL JOIN'],
]);
const NUMERIC = /INT|DOUBLE|FLOAT|DECIMAL|REAL|NUMERIC/;
/** "Äpfel" stands before "bread", as people look for it. */
const BY_LETTERS = 'COLLATE NOACCENT.NOCASE ';
/**
 * What fits is written into a condition without quotes. "12", "-0.5" and "1e3" do; "1,5", "0x10"
 * and "NaN" don't.
 */
export const PLAIN_NUMBER = /^[+-]?(?:\d+(?:\.\d*)?|\.\d+)(?:e[+-]?\d{1,3})?$/i;
const MEASURES: ReadonlySet<string> = new Set(['sum', 'avg', 'min', 'max']);

/** A question names a column that there isn't. */
export class UnknownColumn extends Error {
  override name = 'UnknownColumn';

  constructor(field: string, columns: Iterable<SourceColumn>) {
    // The map holds a column under several keys, so its name would be listed repeatedly without
    // the set.
    const names = [...new Set([...columns].map(({ name }) => name))].slice(0, 60).join(', ');
    super(`There is no column "${field.slice(0, 120)}". The columns are: ${names}`);
  }
}

/** In any case; of two tables that have the same one, the first has it without its alias. */
export function columnsByName(columns: readonly SourceColumn[]): Columns {
  const named = new Map<string, SourceColumn>();
  // The first to claim a key keeps it, so the order of the three loops below decides which name
  // wins.
  const add = (key: string, column: SourceColumn) => {
    if (!named.has(key)) named.set(key, column);
  };
  // Plain names come first, then those with an alias, and lower case last. So an exact name is
  // never displaced by the lower-case form of another: with "Name" and "name", each is found as
  // written.
  for (const column of columns) add(column.name, column);
  for (const column of columns) add(`${column.alias}.${column.name}`, column);
  // Goes over a copy, as the loop adds to the map itself.
  for (const [key, column] of [...named]) add(key.toLowerCase(), column);
  return named;
}

export function columnOf(field: string, columns: Columns): SourceColumn {
  const column = columns.get(field) ?? columns.get(field.toLowerCase());
  // Names reach a statement through this check, so an unknown one ends here with a list of those
  // that exist.
  if (!column) throw new UnknownColumn(field, columns.values());
  return column;
}

export function colRef(field: string, columns: Columns): string {
  const { alias, name } = columnOf(field, columns);
  return `${sqlName(alias)}.${sqlName(name)}`;
}

export function outName(field: string, columns: Columns): string {
  return columnOf(field, columns).name;
}

/** "sum(Net price)" becomes "sum_Net_price". */
export function aliasSafe(name: string): string {
  return name.replace(/^[^\p{L}\p{N}_]+|[^\p{L}\p{N}_]+$/gu, '').replace(/[^\p{L}\p{N}_]+/gu, '_');
}

export function groupExpr(
  entry: NonNullable<DatasetQuery['groupBy']>[number],
  columns: Columns,
): { sql: string; name: string; isText?: boolean } {
  // An entry is either a plain name or an object with a field and perhaps a granularity.
  const isObject = typeof entry === 'object' && entry !== null && typeof entry.field === 'string';
  const field = isObject ? entry.field : String(entry);
  const column = colRef(field, columns);
  const unit = isObject ? entry.granularity : undefined;
  const { name, type } = columnOf(field, columns);
  // Keeps the name of the column, so a date cut to its month is still sorted by that name. A unit
  // that isn't in the set is ignored and the values are grouped as they are.
  if (unit && GRAN_UNITS.has(unit)) return { sql: `date_trunc('${unit}', ${column})`, name };
  return { sql: column, name, isText: type === 'VARCHAR' };
}

/** What can't be measured counts rows. */
export function aggExpr({ mode, field }: DatasetMeasure, columns: Columns): { sql: string; name: string } {
  const count = { sql: 'count(*)', name: 'count' };
  // Without a field there is nothing to measure, whatever the mode.
  if (typeof field !== 'string' || !field.trim()) return count;
  const isCount = mode === 'count' || mode === 'count-unique';
  if (!isCount && !MEASURES.has(mode)) return count;
  const column = colRef(field, columns);
  // Made from the column's real name, not from how the question spells it: count-unique of "net
  // price" gives "count_unique_Net_price" if the column is "Net price".
  const name = `${mode.replace('-', '_')}_${aliasSafe(outName(field, columns))}`;
  // Counts rows, so those whose cell is empty are included.
  if (mode === 'count') return { ...count, name };
  return { sql: mode === 'count-unique' ? `count(DISTINCT ${column})` : `${mode}(${column})`, name };
}

/** Numbers are compared as numbers. "1=1" for what says no condition. */
export function filterCond(filter: DatasetFilter, columns: Columns): string {
  if ('expr' in filter) return compileExpr(filter.expr, (field) => colRef(field, columns));
  const { field, op, value } = filter;
  const column = colRef(field, columns);
  const text = `CAST(${column} AS VARCHAR)`;
  const isNumeric = NUMERIC.test(columnOf(field, columns).type.toUpperCase());
  // A number needs both a numeric column and a value that reads as one. For a text column "12"
  // stays a text, and "007" isn't equal to "7".
  const numberIn = (one: unknown) => (isNumeric && PLAIN_NUMBER.test(textOf(one)) ? textOf(one) : null);
  // For the comparisons by size. In quotes, a value such as '2026-03-01' can be held against a
  // date column.
  const literal = (one: unknown) => numberIn(one) ?? sqlText(textOf(one));
  // An empty cell is "", and so unlike any other value.
  const compared = (one: unknown, sign: '=' | 'IS DISTINCT FROM') => {
    const number = numberIn(one);
    if (number !== null) return `${column} ${sign} ${number}`;
    // Both NULL and an empty text count as empty: equals with "" finds either, and not-equals with
    // "" finds the filled cells.
    return textOf(one) ? `${text} ${sign} ${sqlText(textOf(one))}` : `coalesce(${text}, '') ${sign} ''`;
  };
  const list = Array.isArray(value) ? value : [value];
  switch (op) {
    case 'equals':
    case '==':
      return compared(value, '=');
    case 'not-equals':
    case '!=':
      // A plain <> gives NULL for an empty cell and would drop its row. IS DISTINCT FROM keeps it
      // as different.
      return compared(value, 'IS DISTINCT FROM');
    case 'contains':
      return `${text} ILIKE ${sqlText(`%${textOf(value)}%`)}`;
    case 'starts-with':
      return `${text} ILIKE ${sqlText(`${textOf(value)}%`)}`;
    case 'gt':
      return `${column} > ${literal(value)}`;
    case 'gte':
      return `${column} >= ${literal(value)}`;
    case 'lt':
      return `${column} < ${literal(value)}`;
    case 'lte':
      return `${column} <= ${literal(value)}`;
    case 'in':
      // Built from single comparisons instead of IN, so that an empty value in the list finds
      // empty cells. The brackets hold the ORs together.
      return list.length > 0 ? `(${list.map((one) => compared(one, '=')).join(' OR ')})` : '1=1';
    case 'between':
      // Both ends belong to the range. With fewer than two values there is no range and thus no
      // condition.
      return list.length > 1 ? `${column} BETWEEN ${literal(list[0])} AND ${literal(list[1])}` : '1=1';
    default:
      return '1=1';
  }
}

export function joinOnSql({ on }: DatasetJoin, columns: Columns): string {
  const pairs = on.map(({ left, right }) => `${colRef(left, columns)} = ${colRef(right, columns)}`);
  // Without pairs the join would have no condition after its ON.
  if (pairs.length === 0) throw new Error('a join says which columns are equal');
  return pairs.join(' AND ');
}

/**
 * Finds the output that a question wants to sort by. A sort by "sum(Net price)" meets the output
 * "sum_Net_price" through aliasSafe; one that fits nothing is dropped without an error.
 */
export function resolveSortColumn(sort: string | undefined, outputs: readonly string[]): string | undefined {
  if (!sort) return undefined;
  for (const wanted of [sort, aliasSafe(sort)]) {
    // The exact name goes before one that differs in case.
    const found =
      outputs.find((name) => name === wanted) ??
      outputs.find((name) => name.toLowerCase() === wanted.toLowerCase());
    if (found !== undefined) return found;
  }
  return undefined;
}

/** Without groups and measures, the rows themselves. Groups come in their own order where none is asked for. */
export function compileStatement(from: string, query: DatasetQuery, columns: Columns): Statement {
  const groups = (query.groupBy ?? []).map((entry) => groupExpr(entry, columns));
  const measures = (query.aggregations ?? []).map((measure) => aggExpr(measure, columns));
  const isPlain = groups.length + measures.length === 0;
  // A column stands in the map under several keys but is one object, so the set leaves it once.
  // Columns of the same name from two tables are different objects and both stay.
  const outputs: { sql: string; name: string; isText?: boolean }[] = isPlain
    ? [...new Set(columns.values())].map(({ alias, name, type }) => ({
        sql: `${sqlName(alias)}.${sqlName(name)}`,
        name,
        isText: type === 'VARCHAR',
      }))
    : [...groups, ...measures];
  // In brackets, so that an OR within one filter doesn't reach into the next.
  const conditions = (query.filters ?? []).map((filter) => `(${filterCond(filter, columns)})`);
  // Groups lead the outputs, so the first group is place 1 in the SELECT, as GROUP BY and ORDER BY
  // count.
  const places = groups.map((_, at) => String(at + 1));
  const names = outputs.map(({ name }) => name);
  const sort = resolveSortColumn(query.sort, names);
  const letters = (at: number) => (outputs[at]!.isText ? BY_LETTERS : '');
  const sorted = sort === undefined ? -1 : names.indexOf(sort);
  // The asked order comes first and the groups follow to settle ties. For groups by Region with a
  // sum, sorted by the sum downwards: 2 DESC, then 1 by letters, then 1 as it is. The last one
  // gives a fixed order to texts that differ just in case or accents. NULLs go to the end in both
  // directions.
  const order = [
    ...(sorted < 0
      ? []
      : [`${sorted + 1} ${letters(sorted)}${query.order === 'desc' ? 'DESC' : 'ASC'} NULLS LAST`]),
    ...places.flatMap((place, at) => [
      ...(letters(at) && at !== sorted ? [`${place} ${letters(at)}NULLS LAST`] : []),
      `${place} NULLS LAST`,
    ]),
  ];
  // The rows are a complete statement of their own, which executeCompiledQuery also wraps to count
  // them.
  return {
    rows: [
      `SELECT ${outputs.map(({ sql, name }) => `${sql} AS ${sqlName(name)}`).join(', ')}`,
      `FROM ${from}`,
      ...(conditions.length > 0 ? [`WHERE ${conditions.join(' AND ')}`] : []),
      ...(places.length > 0 ? [`GROUP BY ${places.join(', ')}`] : []),
    ].join('\n'),
    order: order.length > 0 ? `ORDER BY ${order.join(', ')}` : '',
  };
}

/**
 * Makes null and undefined the empty text, which the comparisons take for an empty cell.
 */
function textOf(value: unknown): string {
  return value === null || value === undefined ? '' : String(value);
}
