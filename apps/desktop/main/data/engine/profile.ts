// What a table holds, in figures: enough to know what can be asked of it.
import type { Connection } from './database.ts';
import { jsonSafe } from './json-safe.ts';
import { columnsFrom } from './run-query.ts';
import { sqlName, sqlPath, sqlText } from './sql-text.ts';
import { LAST_ROWS, type TotalRow, totalRowIn } from './total-row.ts';
import { CURRENCIES, oneOf } from './written-numbers.ts';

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
  /**
   * Missing where there is no finite mean, and taken away with it when the amounts turn out to be
   * in several currencies.
   */
  sum?: number;
  /** Texts that say amounts, days or times: their order isn't that of their letters. */
  hasAmounts?: true;
  /** The last row adds up the others. */
  isTotalled?: true;
  /** The commonest values of a text that has few, with their rows. */
  top?: { value: string; count: number }[];
  /**
   * Different values from the first rows, or the commonest ones where addTopValues has counted
   * them.
   */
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
/**
 * Also the sign of a complete list: fewer values than this mean that none was cut off.
 */
const TOP_VALUES = 12;
const MOST_CATEGORIES = 30;
/**
 * Roughly how many rows readTexts looks at, however long the table is.
 */
const ROWS_READ = 20_000;
const CURRENCY = oneOf(CURRENCIES);
/** Right behind a number. The class 5a is none. */
const MEASURES = '([kmµ]?[glmst]|cm|dm|km|[cm]?m[²³]|h|min|Std|k?Wh?|[kMGT]B|px|pt)';
/**
 * Each pattern has to fit a whole trimmed cell, so a sentence that merely mentions a price isn't
 * an amount by it.
 */
const AMOUNTS = [
  // 1.250,00 EUR, (5), 12 kg
  `[-+−(]*(${CURRENCY}|[A-Z]{2,3}[$ ])? ?[-+−]?[0-9][0-9.,'’]*([ \u00a0\u202f][0-9]{3})*([.,][0-9]+)?[-)]?( ?(${CURRENCY}|[%‰°])[CF]?|${MEASURES}| [^0-9 ]{1,5})?`,
  // 31.12.24, 31. Dezember 2024, December 31, 2024
  '[0-9]{1,2}([./-] ?[0-9]{1,2}[./-] ?|[.]? ?[^0-9 .]{3,10}[.]? )[0-9]{2,4}([ ,].*)?',
  '[^0-9 .]{3,10}[.]? [0-9]{1,2}, [0-9]{4}([ ,].*)?',
  // 9:30, 26:10:00
  '[0-9]{1,4}:[0-9]{2}(:[0-9]{2})?( ?[AaPp][Mm])?',
];
/** Postcodes and numbers of accounts are ordered by their figures. */
const CODE = '0[0-9]+|[0-9]{16,}';

const IS_CURRENCY = new RegExp(`^(?:${CURRENCY})$`, 'u');

const severalCurrencies = (name: string) =>
  `The amounts are in several currencies: group by "${name}", or filter by it, before adding them up.`;

/**
 * Goes by the type first, and by how often values repeat only for what is left. Of 100 rows, 95
 * different texts make an id, 20 a category and 60 a text.
 */
export function mapDuckType(type: string, distinct: number, rows: number): ColumnKind {
  const name = type.toUpperCase();
  if (name.includes('BOOL')) return 'boolean';
  if (/TIMESTAMP|DATETIME/.test(name)) return 'datetime';
  if (/\bDATE\b/.test(name)) return 'date';
  if (/HUGEINT|BIGINT|INTEGER|SMALLINT|TINYINT|UINT|\bINT\b/.test(name)) return 'integer';
  if (/DOUBLE|FLOAT|DECIMAL|REAL|NUMERIC/.test(name)) return 'float';
  // With no rows the ratio is 0, so isNumeric and isMoment can ask with zeros: other types end as
  // a category.
  const ratio = rows > 0 ? distinct / rows : 0;
  // In a table of ten rows or fewer, values that all differ say little, so they don't make an id.
  if (rows > 10 && ratio > 0.9) return 'id';
  return distinct <= 50 && ratio < 0.5 ? 'category' : 'text';
}

/** `hasTotals`: its rows come from people, who may have added them up. */
export async function profileParquet(
  connection: Connection,
  path: string,
  warnings: readonly string[] = [],
  hasTotals = true,
): Promise<TableProfile> {
  const table = `read_parquet(${sqlPath(path)}, hive_partitioning=false)`;
  const first = await connection.run(`SELECT * FROM ${table} LIMIT ${SAMPLE_ROWS}`);
  // Pairs of name and type in the order of the table. The positions in this list are those of the
  // cells in a row and of the profiled columns.
  const types = [...columnsFrom(first)];
  const { rows, columns } = await figuresOf(connection, table, types, first.getRows());
  // Changes the columns in place and has to come before readTexts, which goes by their top values
  // and samples to leave out needless searches.
  await addTopValues(connection, table, columns);
  // A table may have a column of this name.
  const isNumbered = types.some(([name]) => name.toLowerCase() === 'file_row_number');
  // Both looks at the texts and at the last rows need file_row_number, so a table with its own
  // column of that name keeps just its plain figures.
  if (rows === 0 || isNumbered) return { rows, columns, warnings: [...warnings] };

  const numbered = `read_parquet(${sqlPath(path)}, hive_partitioning=false, file_row_number=true)`;
  const texts = columns.filter((_, at) => types[at]![1] === 'VARCHAR');
  const currencies = await readTexts(connection, numbered, rows, texts);
  // Asked while the columns still have their sums, which may be deleted below.
  const total = hasTotals ? await totalRow(connection, numbered, rows, columns) : null;
  for (const column of columns) if (total?.columns.includes(column.name)) column.isTotalled = true;
  // The warning and the deletion go together: where no column has a sum, several currencies do no
  // harm and nothing is said of them.
  const isAdded = currencies !== undefined && columns.some(({ sum }) => sum !== undefined);
  if (isAdded)
    for (const column of columns) for (const figure of ['sum', 'mean'] as const) delete column[figure];
  return {
    rows,
    columns,
    warnings: [
      ...warnings,
      ...(isAdded ? [severalCurrencies(currencies)] : []),
      ...(total ? [total.warning] : []),
    ],
  };
}

/**
 * Asks for all columns in a single statement: the count of rows first, then six figures for each
 * column, in the order in which they are taken apart below.
 */
async function figuresOf(
  connection: Connection,
  table: string,
  types: readonly (readonly [name: string, type: string])[],
  first: readonly (readonly unknown[])[],
): Promise<Pick<TableProfile, 'rows' | 'columns'>> {
  // The NULLs hold the places of figures that a type doesn't have. Without them, the figures of
  // the later columns would shift.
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
    // The third column, at 2, has its figures from place 12 on. What follows the sixth is ignored.
    const [filled, distinct, min, max, mean, sum] = counted.slice(6 * at);
    // Made plain before they are compared: two equal dates are different objects and would both
    // stay in the set.
    const values = new Set(first.map((row) => jsonSafe(row[at])));
    values.delete(null);
    // The count of different values is an estimate and may exceed the filled cells, so it is
    // capped by them. A column without values has min null and gets neither min nor max; the sum
    // comes only with a finite mean.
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
  return { rows, columns };
}

async function totalRow(
  connection: Connection,
  table: string,
  rows: number,
  columns: readonly ProfiledColumn[],
): Promise<TotalRow | null> {
  // Row numbers start at 0, so the last of 100 rows is 99. For a table shorter than LAST_ROWS the
  // bound is negative and all rows are read.
  const last = await connection.run(`SELECT * FROM ${table} WHERE file_row_number >= ${rows - LAST_ROWS}`);
  // The row number stands behind the table's own columns and is cut off, so that cells and columns
  // match by position.
  return totalRowIn(
    columns,
    rows,
    last.getRows().map((row) => row.slice(0, columns.length).map(jsonSafe)),
  );
}

/** What the texts of a table say of its amounts. Answers a column of several currencies. Of a long table, rows from all over it are read. */
async function readTexts(
  connection: Connection,
  table: string,
  rows: number,
  texts: readonly ProfiledColumn[],
): Promise<string | undefined> {
  // Two questions for each text, amounts and then currencies, so the answers of the text at 3
  // stand at 6 and 7. A question that needs no search is the word false, which keeps its place.
  const questions = texts.flatMap(({ name, top, samples }) => {
    const cell = `trim(${sqlName(name)})`;
    const is = (pattern: string) => `regexp_full_match(${cell}, ${sqlText(pattern)})`;
    // To look for all of them takes long. Most columns show already that they hold none.
    const isAllKnown = top !== undefined && top.length < TOP_VALUES;
    // A complete list of values without a single digit can't hold an amount. A list that may have
    // been cut off proves nothing.
    const mayBeAmounts = !isAllKnown || top.some(({ value }) => /[0-9]/.test(value));
    // One sample that is no currency settles it. A column without samples passes, and the
    // statement decides.
    const mayBeCurrencies = samples.every((value) => IS_CURRENCY.test(String(value).trim()));
    // One amount is enough to mark a column, but one code such as "01067" rules it out. Currencies
    // are stricter: every filled cell that is read must be one, and there must be two different
    // ones.
    return [
      mayBeAmounts ? `bool_or(${is(oneOf(AMOUNTS))}) AND NOT bool_or(${is(CODE)})` : 'false',
      mayBeCurrencies ? `bool_and(${is(CURRENCY)}) AND count(DISTINCT ${cell}) > 1` : 'false',
    ];
  });
  if (questions.every((question) => question === 'false')) return undefined;
  // Of 45,000 rows every third is read, since 45,000 / 20,000 is rounded up to 3; up to 20,000
  // rows, all are.
  const some = `file_row_number % ${Math.max(1, Math.ceil(rows / ROWS_READ))} = 0`;
  const answers = (
    await connection.run(`SELECT ${questions.join(', ')} FROM ${table} WHERE ${some}`)
  ).getRows()[0]!;
  for (const [at, text] of texts.entries()) if (answers[2 * at] === true) text.hasAmounts = true;
  // The first such column names the warning, even if there are more.
  return texts.find((_, at) => answers[2 * at + 1] === true)?.name;
}

async function addTopValues(connection: Connection, table: string, columns: ProfiledColumn[]): Promise<void> {
  // A short table can have few values that hardly repeat: 8 different ones in 10 rows make a text,
  // yet they are worth listing.
  const isFew = ({ kind, distinct }: ProfiledColumn) =>
    kind === 'text' && distinct > 0 && distinct <= TOP_VALUES;
  // Columns beyond the limit have no top values and keep the samples of the first rows.
  const categories = columns
    .filter((column) => column.kind === 'category' || isFew(column))
    .slice(0, MOST_CATEGORIES);
  if (categories.length === 0) return;
  // The position goes along as a constant, because the rows of all columns come back in one
  // result.
  const queries = categories.map(({ name }, at) => {
    const value = `CAST(${sqlName(name)} AS VARCHAR)`;
    const counted = `SELECT ${at}, ${value}, count(*) FROM ${table} WHERE ${sqlName(name)} IS NOT NULL GROUP BY 2`;
    // The brackets keep order and limit to this one column instead of the whole union. Equal
    // counts go by value, so the cut at the limit is the same each time.
    return `(${counted} ORDER BY 3 DESC, 2 LIMIT ${TOP_VALUES})`;
  });
  for (const [at, value, count] of (await connection.run(queries.join(' UNION ALL '))).getRows()) {
    const column = categories[Number(at)]!;
    column.top = [...(column.top ?? []), { value: String(value), count: Number(count) }];
  }
  for (const column of categories) {
    // The union doesn't promise to keep the order of its parts, so the counts are sorted again.
    column.top?.sort((a, b) => b.count - a.count);
    column.samples = column.top?.map(({ value }) => value) ?? [];
  }
}

/**
 * Only the type matters here; the zeros stand for figures that aren't known yet when the statement
 * is written.
 */
function isNumeric(type: string): boolean {
  return ['integer', 'float'].includes(mapDuckType(type, 0, 0));
}

function isMoment(type: string): boolean {
  return ['date', 'datetime'].includes(mapDuckType(type, 0, 0));
}
