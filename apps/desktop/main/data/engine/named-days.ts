// "5 March 2026", "Mar 5, 2026", "05-MAR-26" and, in the person's own language, "5. März 2026": days, as in a sheet.
import { monthsByName } from '#shared/sheets/formula/month-names.ts';
import { FIRST_OF_1900S } from '#shared/sheets/formula/written-days.ts';
import type { Connection } from './database.ts';
import type { TextTable } from './date-order.ts';
import { sqlText } from './sql-text.ts';
import { writtenCell } from './written-cell.ts';

/** The day that a cell is, as SQL, by the names of the columns that hold nothing else. */
export async function namedDays(
  connection: Connection,
  { sql, beginning, first, columns }: TextTable,
  lang: string,
): Promise<Map<string, string>> {
  const months = monthsByName(lang);
  const { day, isOne } = patternsOf([...months.keys()]);
  const isDay = new RegExp(`^${isOne}$`, 'iu');
  const texts = columns
    .filter(
      ({ name, type }) => type === 'VARCHAR' && first.get(name)?.every((text) => isDay.test(text)) !== false,
    )
    .map(({ name }) => name);
  const likely = await whereAll(connection, beginning, texts, `(?i)${isOne}`);
  const found = await whereAll(connection, sql, likely, `(?i)${isOne}`);
  return new Map(found.map((name) => [name, dayIn(writtenCell(name), day, months)]));
}

/** Those of the columns that hold something, and only such texts. */
async function whereAll(
  connection: Connection,
  from: string,
  names: string[],
  pattern: string,
): Promise<string[]> {
  if (names.length === 0) return [];
  const fits = names.map((name) => `bool_and(regexp_full_match(${writtenCell(name)}, ${sqlText(pattern)}))`);
  const answers = (await connection.run(`SELECT ${fits.join(', ')} FROM ${from}`)).getRows()[0]!;
  return names.filter((_, at) => answers[at] === true);
}

function patternsOf(names: readonly string[]): { day: string; isOne: string } {
  // The longest first: "mar" stands in "march", too.
  const month = `(${names.toSorted((a, b) => b.length - a.length).join('|')})`;
  const year = '([0-9]{4}|[0-9]{2})';
  const dayFirst = `[0-9]{1,2}([.]? |-)(de )?${month}[.]?( |-| de | del )${year}`;
  return { day: month, isOne: `(${dayFirst}|${month}[.]? [0-9]{1,2}, [0-9]{4})` };
}

function dayIn(cell: string, name: string, months: ReadonlyMap<string, number>): string {
  const names = [...months.keys()].map(sqlText).join(', ');
  const place = `list_position([${names}], regexp_extract(lower(${cell}), ${sqlText(name)}))`;
  const month = `[${[...months.values()].join(', ')}][${place}]`;
  const day = `CAST(regexp_extract(${cell}, '(^|[^0-9])([0-9]{1,2})[^0-9]', 2) AS INTEGER)`;
  const year = `CAST(regexp_extract(${cell}, '[0-9]+$') AS INTEGER)`;
  const inCentury = `CASE WHEN ${year} < ${FIRST_OF_1900S} THEN 2000 WHEN ${year} < 100 THEN 1900 ELSE 0 END + ${year}`;
  return `make_date(${inCentury}, ${month}, ${day})`;
}
