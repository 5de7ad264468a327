// "$1,234.50", "1.234,50 €" and "12.5%" are numbers that somebody has written for people. A column of nothing else is one of
// numbers, also where some cells say that there is none.
import type { Connection } from './database.ts';
import type { TextTable } from './date-order.ts';
import { sqlName, sqlText } from './sql-text.ts';

interface Style {
  pattern: string;
  /** A whole number of at most three figures, or with its thousands parted. */
  whole: string;
  /** What parts the thousands, and what stands before the fraction. */
  thousands: string;
  point: string;
}

const SIGN = '[-+]?[$€£¥]? ?[-+]?';
const styleWith = (thousands: string, point: string): Style => ({
  pattern: `${SIGN}(0|[1-9][0-9]*|[1-9][0-9]{0,2}([${thousands}][0-9]{3})+)([${point}][0-9]+)? ?[$€£¥%]?`,
  whole: `[-+]?(0|[1-9][0-9]{0,2}([${thousands}][0-9]{3})*)`,
  thousands,
  point,
});
const POINT = styleWith(",'’", '.');
const COMMA = styleWith('.\u00a0\u202f', ',');
const NO_VALUE = ['', '-', '–', '—', 'n/a', 'na', 'null', 'k.a.', 'k. a.'];
/** Worth a closer look. */
const SOME_NUMBER =
  /[$€£¥] ?\d|\d ?[€£¥%]|"[^"\n]*\d,\d|[;\t][^;\t\n]*\d,\d|^(?=[^;\t\n]*[;\t])[^;\t\n]*\d,\d|[;\t"]\d{1,3}\.\d{3}\b|\d['’\u00a0\u202f]\d{3}\b|\d\.\d{3}\.\d{3}\b/m;
const SOME_GAP = /(?:^|[,;\t|"]) *(?:[-–—]|n\/?a|null|k\. ?a\.) *(?:[,;\t|"\r\n]|$)/im;
/** More figures than a number keeps. */
export const LONG_CODE = /\d{16}/;

export function mayHoldWrittenNumbers(text: string): boolean {
  return SOME_NUMBER.test(text) || SOME_GAP.test(text);
}

/** The number that a cell is, as SQL, by the names of the columns. `rows`: how many are looked at. */
export async function writtenNumbers(
  connection: Connection,
  { sql, columns }: TextTable,
  delimiter: string,
  rows: number,
): Promise<Map<string, string>> {
  const texts = columns.filter(({ type }) => type === 'VARCHAR').map(({ name }) => name);
  // Where commas part the numbers, files are parted by something else.
  const isCommaFirst = delimiter === ';' || delimiter === '\t';
  const styles = isCommaFirst ? [COMMA, POINT] : [POINT, COMMA];
  const fractions = isCommaFirst ? columns.filter(({ type }) => type === 'DOUBLE').map(({ name }) => name) : [];
  if (texts.length + fractions.length === 0) return new Map();
  const fits = [
    ...texts.flatMap((name) =>
      styles.map(({ pattern }) => `bool_and(regexp_full_match(${cellOf(name)}, ${sqlText(pattern)}))`),
    ),
    ...fractions.flatMap((name) => [
      `bool_and(regexp_full_match(${cellOf(name)}, ${sqlText(COMMA.whole)}))`,
      // Nobody writes 1.5 as "1.500" and 10 as "10".
      `bool_or(${cellOf(name)} LIKE '%.__0') AND bool_or(${cellOf(name)} NOT LIKE '%.%')`,
    ]),
  ];
  const reader = await connection.run(`SELECT ${fits.join(', ')} FROM (SELECT * FROM ${sql} LIMIT ${rows})`);
  const found = reader.getRows()[0]!;
  const styleOf = (at: number) => styles.find((_, which) => found[at * styles.length + which] === true);
  const hasCommas = texts.some((_, at) => styleOf(at) === COMMA && found[at * 2 + 1] === false);
  const thousands = fractions.filter((_, at) => {
    const [isWhole, isUneven] = found.slice((texts.length + at) * 2);
    return isWhole === true && (hasCommas || isUneven === true);
  });
  return new Map([
    ...texts.flatMap((name, at) => {
      const style = styleOf(at);
      return style ? [[name, numberOf(name, style)] as const] : [];
    }),
    ...thousands.map((name) => [name, numberOf(name, COMMA)] as const),
  ]);
}

/** The columns with numbers of accounts, cards and parcels: rounded, one would pass for another. */
export async function longCodes(
  connection: Connection,
  { sql, columns }: TextTable,
  rows: number,
): Promise<Set<string>> {
  const numbers = columns.filter(({ type }) => /^(DOUBLE|BIGINT|HUGEINT)$/.test(type)).map(({ name }) => name);
  if (numbers.length === 0) return new Set();
  const isLong = numbers.map(
    (name) => `bool_or(regexp_full_match(trim(${sqlName(name)}), '9[0-9]{15}|[0-9]{17,}'))`,
  );
  const reader = await connection.run(`SELECT ${isLong.join(', ')} FROM (SELECT * FROM ${sql} LIMIT ${rows})`);
  const found = reader.getRows()[0]!;
  return new Set(numbers.filter((_, at) => found[at] === true));
}

function numberOf(name: string, { thousands, point }: Style): string {
  const plain = `regexp_replace(${cellOf(name)}, ${sqlText(`[${thousands}$€£¥% +]`)}, '', 'g')`;
  return `CAST(replace(${plain}, ${sqlText(point)}, '.') AS DOUBLE)`;
}

function cellOf(name: string): string {
  const cell = `trim(${sqlName(name)})`;
  return `CASE WHEN lower(${cell}) IN (${NO_VALUE.map(sqlText).join(', ')}) THEN NULL ELSE ${cell} END`;
}
