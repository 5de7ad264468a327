// "$1,234.50", "1.234,50 €" and "12.5%" are numbers that somebody has written for people. A column of nothing else is one of
// numbers, also where some cells say that there is none.
import { MONEY_NAMES, MONEY_SIGNS } from '#shared/sheets/formula/numeric-text.ts';
import {
  type ColumnSigns,
  type DecimalSign,
  decimalSigns,
  type NumberHabits,
} from '../../sheets/import/decimal-signs.ts';
import type { Connection } from './database.ts';
import type { TextTable } from './date-order.ts';
import { sqlName, sqlText } from './sql-text.ts';
import { writtenCell } from './written-cell.ts';

export interface WrittenNumbers {
  /** The number that a cell is, as SQL, by the names of the columns. */
  numbers: ReadonlyMap<string, string>;
  warnings: string[];
}

const pattern = (text: string) => text.replace(/[$.]/g, '[$&]');

export const CURRENCIES = [...[...MONEY_SIGNS].map(pattern), ...MONEY_NAMES];
const UNITS = [...CURRENCIES, '%'];
/** What parts thousands, by what stands before the decimals. In India, two figures stand between the commas of 12,50,000. */
const GROUPS = { '.': "(,[0-9]{2})*([,'’ \u00a0\u202f][0-9]{3})+", ',': '([. \u00a0\u202f][0-9]{3})+' };

export const oneOf = (patterns: readonly string[]) => `(${patterns.join('|')})`;
const withUnits = (number: string, units = UNITS) =>
  `[-+−(]?${oneOf(units)}? ?[-+−(]?${number}[ \u00a0\u202f]?${oneOf(units)}?[-)]?`;
const patternWith = (decimal: DecimalSign, units?: string[]) =>
  withUnits(`(0|[1-9][0-9]*|[1-9][0-9]{0,2}${GROUPS[decimal]})([${decimal}][0-9]+)?`, units);

const SIGNS: readonly DecimalSign[] = ['.', ','];
const isNumberWith = (sign: DecimalSign) => new RegExp(`^${patternWith(sign)}$`, 'u');
const IS_NUMBER = { '.': isNumberWith('.'), ',': isNumberWith(',') };

/** `habits`: of whoever has written the file; null where the program itself has, which writes every number as 1234.5. */
export async function writtenNumbers(
  connection: Connection,
  { sql, beginning, first, columns }: TextTable,
  habits: NumberHabits | null,
): Promise<WrittenNumbers> {
  const isText = new Set(columns.filter(({ type }) => type === 'VARCHAR').map(({ name }) => name));
  const fractions = habits ? columns.filter(({ type }) => type === 'DOUBLE').map(({ name }) => name) : [];
  const asked = [...isText, ...fractions]
    .map((name) => ({ name, isText: isText.has(name), signs: signsFor(first.get(name) ?? []) }))
    .filter(({ signs }) => signs.length > 0);
  const isOwn = habits === null;
  const found = await readingsIn(connection, beginning, asked, isOwn);
  const empty = asked.filter(({ name }) => !found.has(name));
  for (const [name, reading] of await readingsIn(connection, sql, empty, isOwn)) found.set(name, reading);

  const numeric = [...found].flatMap(([name, reading]) => (reading.signs.length ? [{ name, ...reading }] : []));
  if (!habits)
    return { numbers: new Map(numeric.map((one) => [one.name, numberIn(one, one.signs[0]!)])), warnings: [] };
  const open = numeric.filter(({ signs }) => signs.length > 1).map(({ name }) => name);
  const doubts = await doubtsIn(connection, sql, open);
  const told = numeric.map(({ name, signs }): ColumnSigns => {
    const [decimal = null] = signs;
    return doubts.get(name) ?? { decimal, doubtful: null, isUneven: false };
  });
  const numbers = new Map<string, string>();
  const warnings: string[] = [];
  for (const [at, { sign, isAssumed }] of decimalSigns(told, habits).entries()) {
    const { name } = numeric[at]!;
    // The database reads 12.5 by itself.
    if (isText.has(name) || sign === ',') numbers.set(name, numberIn(numeric[at]!, sign));
    if (isAssumed) warnings.push(doubtOf(name, doubts.get(name)!.example, sign));
  }
  return { numbers, warnings };
}

const signsFor = (texts: readonly string[]) =>
  SIGNS.filter((sign) => texts.every((text) => IS_NUMBER[sign].test(text)));

/** To look for all units takes long, so little is asked of what is known already. */
interface AskedColumn {
  name: string;
  /** Otherwise the database reads it as numbers by itself, and they have no units. */
  isText: boolean;
  /** What may stand before the decimals, by the first rows. */
  signs: readonly DecimalSign[];
}

interface Reading {
  /** What may stand before the decimals; none for a column that holds something else than numbers, or can't be added up. */
  signs: DecimalSign[];
  /** What its numbers count, where they say so. */
  units: string[];
}

/**
 * Without the columns that hold nothing. "(1,250.00)" is below zero among other amounts; "(1)" and "(2)" alone are footnotes, and in a sheet, where
 * such an amount has its number beside it, a bare one is a text.
 */
async function readingsIn(
  connection: Connection,
  from: string,
  columns: readonly AskedColumn[],
  isOwn: boolean,
): Promise<Map<string, Reading>> {
  if (columns.length === 0) return new Map();
  const questions = columns.flatMap(({ name, isText, signs }) => {
    const cell = writtenCell(name);
    const fits = SIGNS.map((sign) => {
      const pattern = patternWith(sign, isText ? UNITS : []);
      return signs.includes(sign) ? `bool_and(regexp_full_match(${cell}, ${sqlText(pattern)}))` : 'false';
    });
    if (!isText) return [...fits, 'true', "''"];
    const unit = `regexp_extract(${cell}, ${sqlText(oneOf(UNITS))})`;
    return [
      ...fits,
      `${isOwn ? 'bool_and' : 'bool_or'}(NOT regexp_matches(${cell}, '[()]|-$'))`,
      `string_agg(DISTINCT ${unit}, ' ') FILTER (regexp_matches(${cell}, '[1-9]'))`,
    ];
  });
  const answers = (await connection.run(`SELECT ${questions.join(', ')} FROM ${from}`)).getRows()[0]!;
  return new Map(
    columns.flatMap(({ name }, at): [string, Reading][] => {
      const [hasPoint, hasComma, isPlain, found] = answers.slice(4 * at);
      if (hasPoint === null) return [];
      const signs: DecimalSign[] = [];
      if (hasPoint === true) signs.push('.');
      if (hasComma === true) signs.push(',');
      const kinds = String(found ?? '').split(' ');
      const units = kinds.filter(Boolean);
      // Neither dollars and euros, nor shares and amounts. An amount may leave out its currency.
      const isOneKind = units.length < 2 && (!units.includes('%') || kinds.length < 2);
      return [[name, { signs: isOneKind && isPlain === true ? signs : [], units }]];
    }),
  );
}

interface Doubt extends ColumnSigns {
  example: string;
}

/** Of columns whose numbers can be read two ways. All rows are looked at: the largest may stand first. */
async function doubtsIn(
  connection: Connection,
  sql: string,
  names: readonly string[],
): Promise<Map<string, Doubt>> {
  if (names.length === 0) return new Map();
  const questions = names.flatMap((name) => {
    const cell = writtenCell(name);
    const has = (pattern: string) => `regexp_full_match(${cell}, ${sqlText(withUnits(pattern))})`;
    return [
      `any_value(${cell}) FILTER (${has('[1-9][0-9]{0,2}[.,][0-9]{3}')})`,
      `bool_or(${has('[1-9][0-9]{0,2}[.,][0-9]{2}0')}) AND bool_or(${has('(0|[1-9][0-9]{0,2})')})`,
    ];
  });
  const answers = (await connection.run(`SELECT ${questions.join(', ')} FROM ${sql}`)).getRows()[0]!;
  return new Map(
    names.map((name, at) => {
      const [found, isUneven] = answers.slice(2 * at);
      const example = String(found ?? '');
      const doubtful = example.includes(',') ? ',' : example.includes('.') ? '.' : null;
      return [name, { decimal: null, doubtful, isUneven: isUneven === true, example }];
    }),
  );
}

function doubtOf(name: string, example: string, sign: DecimalSign): string {
  const isDecimal = example.includes(sign);
  const plain = example.replace(/[^\d.,]/g, '');
  const read = plain.replace(/[.,]/, isDecimal ? '.' : '');
  return (
    `Whether ${example} in "${name}" has decimals was not determinable from the data. Read as ${read}. ` +
    `If the numbers in this column look a thousand times too ${isDecimal ? 'small' : 'large'}, they are.`
  );
}

/** Whatever is written otherwise further down makes the statement fail, and all rows are looked at. */
function numberIn({ name, units }: Reading & { name: string }, sign: DecimalSign): string {
  const cell = sqlName(name);
  const bare = `regexp_replace(${cell}, ${sqlText(`[^0-9${sign}]+`)}, '', 'g')`;
  const isBelow = ['-', '−', '('].map((mark) => `contains(${cell}, ${sqlText(mark)})`).join(' OR ');
  // Behind "12.50 kr." is left "12.50.".
  const plain = `CASE WHEN ${isBelow} THEN '-' ELSE '' END || rtrim(replace(${bare}, ${sqlText(sign)}, '.'), '.')`;
  const isOne = `regexp_full_match(trim(${cell}), ${sqlText(patternWith(sign, units.map(pattern)))})`;
  // Whether a cell says that there is no value is asked only of those that are none.
  const number = `CAST(CASE WHEN ${isOne} THEN ${plain} ELSE ${writtenCell(name)} || '?' END AS DOUBLE)`;
  // As in a sheet, and in the columns of a workbook.
  return units.includes('%') ? `${number} / 100` : number;
}

/** More figures than a number keeps. */
export const LONG_CODE = /\d{16}/;

/** The columns with numbers of accounts, cards and parcels: rounded, one would pass for another. */
export async function longCodes(
  connection: Connection,
  { beginning, columns }: TextTable,
): Promise<Set<string>> {
  const numbers = columns.filter(({ type }) => /^(DOUBLE|BIGINT|HUGEINT)$/.test(type)).map(({ name }) => name);
  if (numbers.length === 0) return new Set();
  const isLong = numbers.map(
    (name) => `bool_or(regexp_full_match(trim(${sqlName(name)}), '9[0-9]{15}|[0-9]{17,}'))`,
  );
  const reader = await connection.run(`SELECT ${isLong.join(', ')} FROM ${beginning}`);
  const found = reader.getRows()[0]!;
  return new Set(numbers.filter((_, at) => found[at] === true));
}
