// 03/04/2024 is a day in March or in April. What else stands in the file tells which; where nothing does, the person's own
// habit counts, and they are told.
import type { Connection } from './database.ts';
import { sqlName, sqlText } from './sql-text.ts';

/** A table whose cells are read as texts. */
export interface TextTable {
  sql: string;
  columns: readonly { name: string; type: string }[];
}

export interface DateOrder {
  /** Present when dates that could be read either way are read month first. */
  dateFormat?: typeof MONTH_FIRST;
  warnings: string[];
  /** All columns that hold such dates. */
  dates: DateColumn[];
}

export interface DateColumn {
  name: string;
  /** Its form in strptime's notation, for either order. */
  formats: Record<typeof MONTH_FIRST | typeof DAY_FIRST, string>;
  /** Only this order fits all its values. */
  proven?: typeof MONTH_FIRST | typeof DAY_FIRST;
}

export const MONTH_FIRST = '%m/%d';
export const DAY_FIRST = '%d/%m';
/** Rows that are looked at to find out which columns hold dates. */
const FIRST_ROWS = 20_480;
/** Two figures for a year are one only behind a slash: 1.2.34 is a version. */
const WRITTEN_DATE =
  /^\s*\d{1,2}(?:([-.])\d{1,2}\1|(\/)\d{1,2}\/)(\d{4}|\d{2})(?: (\d{1,2}:\d{2})(:\d{2})?( ?)([ap]m)?)?\s*$/i;
const DAY = '(0?[1-9]|[12][0-9]|3[01])';
const MONTH = '(0?[1-9]|1[0-2])';

export async function decideDateOrder(
  connection: Connection,
  table: TextTable,
  monthFirstPreferred: boolean,
): Promise<DateOrder> {
  try {
    return await decided(connection, table, monthFirstPreferred);
  } catch {
    return { warnings: [], dates: [] };
  }
}

async function decided(
  connection: Connection,
  { sql, columns }: TextTable,
  monthFirstPreferred: boolean,
): Promise<DateOrder> {
  const written = columns
    .filter(({ type }) => /^(?:DATE|TIMESTAMP|VARCHAR)/i.test(type))
    .map(({ name }) => name);
  if (written.length === 0) return { warnings: [], dates: [] };
  const firsts = written.map((name) => `any_value(nullif(${sqlName(name)}, ''))`).join(', ');
  const found = await connection.run(`SELECT ${firsts} FROM (SELECT * FROM ${sql} LIMIT ${FIRST_ROWS})`);
  const forms = written.flatMap((name, at) => {
    const form = formOf(String(found.getRows()[0]![at] ?? ''));
    return form ? [{ name, ...form }] : [];
  });
  if (forms.length === 0) return { warnings: [], dates: [] };

  const misfits = forms.flatMap(({ name, patterns }) =>
    [['mf_', MONTH_FIRST] as const, ['df_', DAY_FIRST] as const].map(([mark, order]) => {
      const column = `nullif(${sqlName(name)}, '')`;
      const fits = `regexp_full_match(${column}, ${sqlText(patterns[order])})`;
      return `count(*) FILTER (WHERE ${column} IS NOT NULL AND NOT ${fits}) AS ${sqlName(mark + name)}`;
    }),
  );
  const counts = (await connection.run(`SELECT ${misfits.join(', ')} FROM ${sql}`)).getRows()[0]!.map(Number);
  const dates = forms.flatMap(({ name, formats }, at): DateColumn[] => {
    const [monthFirst, dayFirst] = [counts[2 * at]!, counts[2 * at + 1]!];
    if (monthFirst > 0 && dayFirst > 0) return [];
    if (monthFirst === dayFirst) return [{ name, formats }];
    return [{ name, formats, proven: monthFirst === 0 ? MONTH_FIRST : DAY_FIRST }];
  });

  const open = dates.filter(({ proven }) => !proven).map(({ name }) => `"${name}"`);
  if (open.length === 0) return { warnings: [], dates };
  const proofs = new Set(dates.map(({ proven }) => proven));
  const isProven = proofs.has(MONTH_FIRST) || proofs.has(DAY_FIRST);
  const isMonthFirst = isProven ? proofs.has(MONTH_FIRST) : monthFirstPreferred;
  const reason = isProven
    ? 'matching another column in this file that proves the order'
    : "assumed from the uploader's locale";
  const warning =
    `Date order was not determinable from the data in ${open.join(', ')} — every value is valid read either way. ` +
    `Read as ${isMonthFirst ? 'month-first' : 'day-first'} (${reason}). ` +
    'If these dates look shifted, re-upload as .xlsx (which records the format) or as ISO yyyy-mm-dd.';
  return { ...(isMonthFirst && { dateFormat: MONTH_FIRST }), warnings: [warning], dates };
}

type ForEitherOrder = DateColumn['formats'];

/** How a column is written whose first value is this one; nothing for what is no date of this kind. */
function formOf(value: string): { formats: ForEitherOrder; patterns: ForEitherOrder } | null {
  const [, sign, slash, year, time, seconds, space = '', half] = WRITTEN_DATE.exec(value) ?? [];
  const separator = sign ?? slash;
  if (!separator || !year || (year.length === 2 && !slash)) return null;
  const clock = time ? ` ${half ? '%I' : '%H'}:%M${seconds ? ':%S' : ''}${half ? `${space}%p` : ''}` : '';
  const clockPattern = time
    ? ` [0-9]{1,2}:[0-9]{2}${seconds ? ':[0-9]{2}' : ''}${half ? `${space}[AaPp][Mm]` : ''}`
    : '';
  const format = (first: string, second: string) =>
    `${first}${separator}${second}${separator}${year.length === 4 ? '%Y' : '%y'}${clock}`;
  const pattern = (first: string, second: string) =>
    `\\s*${first}[${separator}]${second}[${separator}][0-9]{${year.length}}${clockPattern}\\s*`;
  return {
    formats: { [MONTH_FIRST]: format('%m', '%d'), [DAY_FIRST]: format('%d', '%m') },
    patterns: { [MONTH_FIRST]: pattern(MONTH, DAY), [DAY_FIRST]: pattern(DAY, MONTH) },
  };
}

/** In an order that the person's own dates have. */
export function prefersMonthFirst(locale?: string): boolean {
  const parts = new Intl.DateTimeFormat(locale).formatToParts(new Date(0)).map(({ type }) => type);
  return parts.indexOf('month') < parts.indexOf('day');
}
