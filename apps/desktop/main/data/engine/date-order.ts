// 03/04/2024 is a day in March or in April. What else stands in the file tells which; where nothing does, the person's own
// habit counts, and they are told.
import { areYearsFirst, FIRST_OF_1900S } from '#shared/sheets/formula/written-days.ts';
import type { Connection } from './database.ts';
import { sqlText } from './sql-text.ts';
import { writtenCell } from './written-cell.ts';

/** A table whose cells are read as texts. */
export interface TextTable {
  sql: string;
  /** Its first rows, which are at hand. */
  beginning: string;
  /** What stands in the first of them, by the names of the columns: most show at once what they are not, and asking the database takes longer. */
  first: ReadonlyMap<string, readonly string[]>;
  columns: readonly { name: string; type: string }[];
}

export interface DateOrder {
  /** Present when dates that could be read either way are read month first. */
  dateFormat?: typeof MONTH_FIRST;
  warnings: string[];
  /** The day or moment that a cell is, as SQL, by the names of the columns that hold such dates. */
  dates: ReadonlyMap<string, string>;
}

type Order = typeof MONTH_FIRST | typeof DAY_FIRST | typeof YEAR_FIRST;

/** One way to read the dates of a column: in strptime's notation, and as a pattern. */
interface DateForm {
  order: Order;
  format: string;
  pattern: string;
}

export const MONTH_FIRST = '%m/%d';
export const DAY_FIRST = '%d/%m';
const YEAR_FIRST = '%Y/%m/%d';
const CLOCK = '(?: (\\d{1,2}:\\d{2})(:\\d{2})?( ?)([ap]m)?)?';
/** Czechs write "31. 12. 2024", and Koreans "2024. 12. 31.". */
const WITH_YEAR_LAST = new RegExp(`^(\\d{1,2})([-/]|\\. ?)(\\d{1,2})\\2(\\d{4}|\\d{2})${CLOCK}$`, 'i');
const WITH_YEAR_FIRST = new RegExp(`^\\d{4}([-/]|\\. ?)\\d{1,2}\\1\\d{1,2}(\\.?)${CLOCK}$`, 'i');

export async function decideDateOrder(
  connection: Connection,
  table: TextTable,
  monthFirstPreferred: boolean,
): Promise<DateOrder> {
  try {
    return await decided(connection, table, monthFirstPreferred);
  } catch {
    return { warnings: [], dates: new Map() };
  }
}

async function decided(
  connection: Connection,
  table: TextTable,
  monthFirstPreferred: boolean,
): Promise<DateOrder> {
  const possible = await fittingForms(connection, table.sql, await formsIn(connection, table));
  const fitting = await withOneYear(connection, table.sql, possible);
  const open = [...fitting].filter(([, forms]) => forms.length > 1).map(([name]) => `"${name}"`);
  const proofs = new Set([...fitting.values()].flatMap((forms) => (forms.length === 1 ? forms[0]!.order : [])));
  const isProven = proofs.has(MONTH_FIRST) || proofs.has(DAY_FIRST);
  const isMonthFirst = isProven ? proofs.has(MONTH_FIRST) : monthFirstPreferred;
  const dates = new Map(
    [...fitting].flatMap(([name, forms]) => {
      const form = forms.find(({ order }) => order === (isMonthFirst ? MONTH_FIRST : DAY_FIRST)) ?? forms[0];
      return form ? [[name, momentIn(name, form.format)] as const] : [];
    }),
  );
  if (open.length === 0) return { warnings: [], dates };
  const reason = isProven
    ? 'matching another column in this file that proves the order'
    : "assumed from the uploader's locale";
  const warning =
    `Date order was not determinable from the data in ${open.join(', ')} — every value is valid read either way. ` +
    `Read as ${isMonthFirst ? 'month-first' : 'day-first'} (${reason}). ` +
    'If these dates look shifted, re-upload as .xlsx (which records the format) or as ISO yyyy-mm-dd.';
  return { ...(isMonthFirst && { dateFormat: MONTH_FIRST }), warnings: [warning], dates };
}

/** Told by the first value of each column, however far down it stands. */
async function formsIn(
  connection: Connection,
  { sql, beginning, first, columns }: TextTable,
): Promise<Map<string, DateForm[]>> {
  const found = new Map<string, DateForm[]>();
  let left = columns.filter(({ type }) => /^(?:DATE|TIMESTAMP|VARCHAR)/i.test(type));
  for (const rows of [null, beginning, sql]) {
    if (left.length === 0) break;
    const firsts = left.map(({ name }) => `any_value(${writtenCell(name)})`).join(', ');
    const values = rows
      ? (await connection.run(`SELECT ${firsts} FROM ${rows}`)).getRows()[0]!
      : left.map(({ name }) => first.get(name)?.[0]);
    for (const [at, { name, type }] of left.entries()) {
      const forms = formsOf(String(values[at] ?? ''), type === 'VARCHAR');
      if (forms.length > 0) found.set(name, forms);
    }
    left = left.filter((_, at) => (values[at] ?? null) === null);
  }
  return found;
}

/** Only those that fit all values of their column. */
async function fittingForms(
  connection: Connection,
  sql: string,
  forms: ReadonlyMap<string, readonly DateForm[]>,
): Promise<Map<string, DateForm[]>> {
  if (forms.size === 0) return new Map();
  const fits = [...forms].flatMap(([name, own]) =>
    own.map(({ pattern }) => `bool_and(regexp_full_match(${writtenCell(name)}, ${sqlText(pattern)}))`),
  );
  const answers = (await connection.run(`SELECT ${fits.join(', ')} FROM ${sql}`)).getRows()[0]!.values();
  return new Map([...forms].map(([name, own]) => [name, own.filter(() => answers.next().value === true)]));
}

/** Where 26-03-31 may be a day of 2026 or of 1931, the days tell by how far apart they lie. */
async function withOneYear(
  connection: Connection,
  sql: string,
  fitting: Map<string, DateForm[]>,
): Promise<Map<string, DateForm[]>> {
  const open = [...fitting].filter(([, forms]) => forms.length > 1 && forms.at(-1)!.order === YEAR_FIRST);
  if (open.length === 0) return fitting;
  const years = open.flatMap(([name, forms]) =>
    [forms.at(-1)!, forms[0]!].flatMap(({ format }) =>
      ['min', 'max'].map((end) => `${end}(year(${momentIn(name, format)}))`),
    ),
  );
  const found = (await connection.run(`SELECT ${years.join(', ')} FROM ${sql}`)).getRows()[0]!.map(Number);
  const told = open.map(([name, forms], at): [string, DateForm[]] => {
    const [first, firstTo, last, lastTo] = found.slice(4 * at) as [number, number, number, number];
    const isFirst = areYearsFirst([first, firstTo], [last, lastTo]);
    return [name, isFirst ? forms.slice(-1) : forms.slice(0, -1)];
  });
  return new Map([...fitting, ...told]);
}

/** How a column may be written whose first value is this one; none for what is no date of this kind. */
function formsOf(value: string, isText: boolean): DateForm[] {
  const [, first = '', separator, second = '', year = '', ...clock] = WITH_YEAR_LAST.exec(value) ?? [];
  if (separator) {
    // With two figures for the year, 1.2.34 is a version.
    const isExact = year.length === 2 && separator !== '/';
    if (isExact && (first.length < 2 || second.length < 2)) return [];
    const [day, month] = dayAndMonth(isExact ? '0' : '0?');
    const written = year.length === 2 ? { format: '%y', pattern: '[0-9]{2}' } : FULL_YEAR;
    return [
      { order: MONTH_FIRST, ...formed([month, day, written], separator, clock) },
      { order: DAY_FIRST, ...formed([day, month, written], separator, clock) },
      ...(isExact && separator === '-'
        ? [{ order: YEAR_FIRST, ...formed([written, month, day], separator, clock) } as const]
        : []),
    ];
  }
  const [, sign, end = '', ...time] = WITH_YEAR_FIRST.exec(value) ?? [];
  // The database reads 2024-12-31 by itself, where nothing else stands in the column.
  if (!sign || (!isText && /[-/]/.test(sign))) return [];
  const [day, month] = dayAndMonth('0?');
  const last = end ? { format: `${day.format}.`, pattern: `${day.pattern}[.]` } : day;
  return [{ order: YEAR_FIRST, ...formed([FULL_YEAR, month, last], sign, time) }];
}

type Form = Pick<DateForm, 'format' | 'pattern'>;

const FULL_YEAR: Form = { format: '%Y', pattern: '[0-9]{4}' };

function dayAndMonth(zero: string): [Form, Form] {
  return [
    { format: '%d', pattern: `(${zero}[1-9]|[12][0-9]|3[01])` },
    { format: '%m', pattern: `(${zero}[1-9]|1[0-2])` },
  ];
}

function formed(
  parts: readonly Form[],
  separator: string,
  [time, seconds, space = '', half]: readonly (string | undefined)[],
): Form {
  const clock = time ? ` ${half ? '%I' : '%H'}:%M${seconds ? ':%S' : ''}${half ? `${space}%p` : ''}` : '';
  const clockPattern = time
    ? ` [0-9]{1,2}:[0-9]{2}${seconds ? ':[0-9]{2}' : ''}${half ? `${space}[AaPp][Mm]` : ''}`
    : '';
  return {
    format: parts.map(({ format }) => format).join(separator) + clock,
    pattern: parts.map(({ pattern }) => pattern).join(separator.replace('.', '[.]')) + clockPattern,
  };
}

function momentIn(name: string, format: string): string {
  const moment = `strptime(${writtenCell(name)}, ${sqlText(format)})`;
  // As in sheets, 45 is the year 1945.
  const inCentury = format.includes('%y')
    ? `CASE WHEN year(${moment}) >= ${2000 + FIRST_OF_1900S} THEN ${moment} - INTERVAL 100 YEAR ELSE ${moment} END`
    : moment;
  return format.includes(':') ? inCentury : `CAST(${inCentury} AS DATE)`;
}

/** In an order that the person's own dates have. */
export function prefersMonthFirst(locale?: string): boolean {
  const parts = new Intl.DateTimeFormat(locale).formatToParts(new Date(0)).map(({ type }) => type);
  return parts.indexOf('month') < parts.indexOf('day');
}
