// Lists that are made for people often end with a total. Whoever adds up such a column counts everything twice.
import type { ProfiledColumn } from './profile.ts';

/** Rows at the end that are looked at: notes may stand below a total. */
export const LAST_ROWS = 4;

export interface TotalRow {
  /** The columns that it adds up. */
  columns: string[];
  /** In words for people. */
  warning: string;
}

/** `last`: the last rows of the table, as the columns stand in it. */
export function totalRowIn(
  columns: readonly ProfiledColumn[],
  rows: number,
  last: readonly (readonly unknown[])[],
): TotalRow | null {
  const at = last.findLastIndex((row) => row.some((value) => typeof value === 'number'));
  const row = last[at];
  if (!row) return null;
  const above = rows - last.length + at;
  const label = columns.findIndex((_, place) => TOTAL.test(String(row[place] ?? '')));
  const holds = (times: number) => (column: ProfiledColumn, place: number) => {
    const value = row[place];
    if (typeof value !== 'number' || value === 0 || column.sum === undefined) return false;
    return Math.abs(column.sum - times * value) <= Math.abs(value) * ROUNDED;
  };
  // Mostly such a row has a name, or nothing in its place. Of small numbers, one is soon the sum of others.
  const isNamed = label >= 0 || row[0] === null;
  const isChance = (_: ProfiledColumn, place: number) => !isNamed && Math.abs(Number(row[place])) < SMALL;
  const sums =
    above > (isNamed ? 1 : 2) ? columns.filter((one, at) => holds(2)(one, at) && !isChance(one, at)) : [];
  // With a sum below each part, everything is there three times.
  const withParts = label >= 0 && above > 4 && sums.length === 0 ? columns.filter(holds(3)) : [];
  const names = [...sums, ...withParts].map(({ name }) => name);
  if (names.length === 0) return null;
  const [first] = names;
  const value = row[columns.findIndex(({ name }) => name === first)];
  const filter = label >= 0 ? `${columns[label]!.name} != ${row[label]}` : `${first} != ${value}`;
  return {
    columns: names,
    warning:
      `The last row is the sum of the others in ${names.map((name) => `"${name}"`).join(', ')}. If it is their total, ` +
      `leave it out by the filter "${filter}", or everything counts twice.${withParts.length > 0 ? ` ${PARTS}` : ''}`,
  };
}

const SMALL = 100;
const PARTS = 'Other rows hold the totals of parts of the table: leave these out, too.';
/** What a file shows rounded doesn't add up to the last figure. */
const ROUNDED = 1e-5;
const TOTAL = new RegExp(
  `^\\s*(?:${[
    ...['(?:grand |sub|sub-)?tota(?:l|ls|le|li|les|al|lt|lsumme)', 'sum', '(?:gesamt|end|zwischen)?summe'],
    ...[
      'gesamt',
      'insgesamt',
      'summa',
      'suma',
      'soma',
      'somme',
      'razem',
      'ogółem',
      'celkem',
      'spolu',
      'összesen',
    ],
    ...['yhteensä', 'i alt', 'sammenlagt', '(?:genel )?toplam', 'итого', 'всего', 'разом', 'усього', 'σύνολο'],
    ...[
      'סה"כ',
      'المجموع',
      'الإجمالي',
      'कुल',
      'योग',
      'tổng(?: cộng)?',
      'jumlah',
      'รวม',
      '合[计計]',
      '[总總]计',
      '總計',
    ],
    ...['小[计計]', '합계', '총계', '소계'],
  ].join('|')})(?![\\p{L}\\p{N}])`,
  'iu',
);
