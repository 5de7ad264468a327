// "$1,234.50" and "1.234,50 €" are numbers that somebody has written for people. A column of nothing else is one of numbers.
import type { Connection } from './database.ts';
import type { TextTable } from './date-order.ts';
import { sqlName, sqlText } from './sql-text.ts';

interface Style {
  pattern: string;
  /** What parts the thousands, and what stands before the fraction. */
  thousands: string;
  point: string;
}

const SIGN = '[-+]?[$€£¥]? ?[-+]?';
const styleWith = (thousands: string, point: string): Style => ({
  pattern: `${SIGN}(0|[1-9][0-9]*|[1-9][0-9]{0,2}([${thousands}][0-9]{3})+)([${point}][0-9]+)? ?[$€£¥]?`,
  thousands,
  point,
});
const POINT = styleWith(',', '.');
const COMMA = styleWith('.', ',');
/** Worth a closer look. */
const SOME_NUMBER = /[$€£¥] ?\d|\d ?[€£¥]|"[^"\n]*\d,\d|;[^;\n]*\d,\d|\t[^\t\n]*\d,\d/;

export function mayHoldWrittenNumbers(text: string): boolean {
  return SOME_NUMBER.test(text);
}

/** The number that a cell is, as SQL, by the names of the columns. `rows`: how many are looked at. */
export async function writtenNumbers(
  connection: Connection,
  { sql, columns }: TextTable,
  delimiter: string,
  rows: number,
): Promise<Map<string, string>> {
  const texts = columns.filter(({ type }) => type === 'VARCHAR').map(({ name }) => name);
  if (texts.length === 0) return new Map();
  // Where commas part the numbers, files are parted by something else.
  const styles = delimiter === ';' || delimiter === '\t' ? [COMMA, POINT] : [POINT, COMMA];
  const fits = texts.flatMap((name) =>
    styles.map(({ pattern }) => `bool_and(regexp_full_match(${cellOf(name)}, ${sqlText(pattern)}))`),
  );
  const reader = await connection.run(`SELECT ${fits.join(', ')} FROM (SELECT * FROM ${sql} LIMIT ${rows})`);
  const found = reader.getRows()[0]!;
  return new Map(
    texts.flatMap((name, at) => {
      const style = styles.find((_, which) => found[at * styles.length + which] === true);
      return style ? [[name, numberOf(name, style)] as const] : [];
    }),
  );
}

function numberOf(name: string, { thousands, point }: Style): string {
  const plain = `regexp_replace(${cellOf(name)}, ${sqlText(`[${thousands}$€£¥ +]`)}, '', 'g')`;
  return `CAST(replace(${plain}, ${sqlText(point)}, '.') AS DOUBLE)`;
}

function cellOf(name: string): string {
  return `nullif(trim(${sqlName(name)}), '')`;
}
