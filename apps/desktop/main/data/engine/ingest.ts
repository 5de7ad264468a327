// Takes a file's table in: a Parquet file with the same rows, each column as what it holds. The file is copied first, so that
// nobody changes it meanwhile and its name never stands in a statement.
import { constants } from 'node:fs';
import { copyFile, mkdtemp, open, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { delimiterOf } from '#shared/sheets/csv-delimiter.ts';
import { encodingOf, rewriteAsUtf8 } from '../../files/text-encoding.ts';
import { parseCsv } from '../../sheets/import/csv-text.ts';
import type { DecimalSign } from '../../sheets/import/decimal-signs.ts';
import { type Connection, closeQuietly, openDatabase, withQueryDeadline } from './database.ts';
import { decideDateOrder } from './date-order.ts';
import { namedDays } from './named-days.ts';
import { profileParquet, type TableProfile } from './profile.ts';
import { columnsFrom } from './run-query.ts';
import { sqlName, sqlPath, sqlText } from './sql-text.ts';
import { writtenCell, writtenText } from './written-cell.ts';
import { LONG_CODE, longCodes, writtenNumbers } from './written-numbers.ts';
import { xlsxToCsvOffThread } from './xlsx-worker.ts';

export interface IngestOptions {
  xlsxDeadlineMs?: number;
  /** For dates that could be read either way. */
  monthFirstDates?: boolean;
  /** Before the decimals of numbers that could be read either way. */
  decimal?: DecimalSign;
  /** In which the months may have their names, beside English. */
  lang?: string;
}

const DEADLINE_MS = 300_000;
const HEAD_BYTES = 2 ** 20;
/** As many as DuckDB itself looks at. */
const FIRST_ROWS = 20_480;
const FEW_ROWS = 50;
/** For these, getting the memory for a large file would take longer than reading them. It holds every line that the database reads. */
const SMALL_BUFFER = 'buffer_size=4194304';

/** `kind`: "xlsx"; everything else is read as CSV. "tab" is one of a sheet page, as the program has written it. */
export async function ingestTabularFileTo(
  input: string,
  kind: string,
  parquet: string,
  { xlsxDeadlineMs, monthFirstDates = false, decimal = '.', lang = 'en' }: IngestOptions = {},
): Promise<TableProfile> {
  const folder = await mkdtemp(join(tmpdir(), 'ds-ingest-'));
  try {
    const csv = join(folder, 'in.csv');
    const sheets = kind === 'xlsx' ? await xlsxToCsvOffThread(input, csv, xlsxDeadlineMs) : [];
    if (kind !== 'xlsx') await copyFile(input, csv, constants.COPYFILE_FICLONE);
    const isOwn = kind === 'xlsx' || kind === 'tab';
    const habits = { monthFirstDates, decimal: isOwn ? null : decimal, lang };
    const profile = await profileCsvViaDuckdb(csv, parquet, habits);
    if (sheets.length > 1) profile.warnings.push(onlyFirstSheet(sheets));
    return profile;
  } finally {
    await rm(folder, { recursive: true, force: true }).catch(() => {});
  }
}

const MOST_NAMED = 20;

function onlyFirstSheet([first, ...others]: readonly string[]): string {
  const named = others.slice(0, MOST_NAMED).map((name) => `"${name}"`);
  const more = others.length > MOST_NAMED ? ` and ${others.length - MOST_NAMED} more` : '';
  return `Only the workbook's first sheet, "${first}", was read, and not ${named.join(', ')}${more}.`;
}

/** How the person writes. `decimal` is null for numbers that the program has written. */
interface Habits {
  monthFirstDates: boolean;
  decimal: DecimalSign | null;
  lang: string;
}

/** `csv` is a copy that may be written anew. */
export async function profileCsvViaDuckdb(csv: string, parquet: string, habits: Habits): Promise<TableProfile> {
  const head = await headOf(csv);
  if (head.encoding !== 'utf-8') await rewriteAsUtf8(csv, head.encoding);
  const database = await openDatabase({ files: [csv, parquet] });
  const work = async () => {
    const warnings = await writeParquet(database, csv, parquet, head, habits);
    return profileParquet(database, parquet, warnings);
  };
  try {
    return await withQueryDeadline(database, work(), DEADLINE_MS);
  } finally {
    closeQuietly(database);
  }
}

/** How a file is read. It begins with what suits most files, and becomes more patient with each failure. */
interface Reading {
  /** Rows may be longer or shorter than the first one. */
  isRagged: boolean;
  /** All rows are looked at to find out what a column holds. */
  isWhole: boolean;
  /** The cells of these columns stay the texts that they are; "all" where nothing else helps. */
  texts: ReadonlySet<string> | 'all';
}

/** A column as the table gets it, in SQL. */
interface Cell {
  name: string;
  sql: string;
}

interface Head {
  text: string;
  encoding: string;
  delimiter: string;
  /** Lines above the names of the columns. */
  skip: number;
}

async function writeParquet(
  connection: Connection,
  csv: string,
  parquet: string,
  head: Head,
  habits: Habits,
): Promise<string[]> {
  let reading: Reading = { isRagged: false, isWhole: false, texts: new Set() };
  let isUtf8 = false;
  for (;;) {
    let cells: readonly Cell[] = [];
    const table = tableIn(csv, head, reading);
    try {
      const read = await cellsOf(connection, table, head, reading, habits);
      cells = read.cells;
      const isFilled = `coalesce(${cells.map(({ name }) => `nullif(${sqlName(name)}, '')`).join(', ')}) IS NOT NULL`;
      const written = cells.map(({ name, sql }) => `${sql} AS ${sqlName(name)}`).join(', ');
      await connection.run(
        `COPY (SELECT ${written} FROM ${textsOf(table, reading)} WHERE ${isFilled}) TO ${sqlText(parquet)} (FORMAT parquet)`,
      );
      return read.warnings;
    } catch (error) {
      const message = error instanceof Error ? error.message : '';
      if (!isUtf8 && /not utf-8 encoded/i.test(message)) {
        // Its beginning has looked like it.
        await rewriteAsUtf8(csv, 'windows-1252');
        isUtf8 = true;
        continue;
      }
      const isOfCells = /^Conversion Error|Could not (?:convert|parse)/i.test(message);
      if (isOfCells && !reading.isWhole) reading = { ...reading, isWhole: true };
      else if (isOfCells && reading.texts !== 'all') {
        const unread = await unreadColumns(connection, textsOf(table, reading), cells);
        reading = { ...reading, texts: unread.length > 0 ? new Set([...reading.texts, ...unread]) : 'all' };
      } else if (!isOfCells && /CSV|sniffing|null_padding/i.test(message) && !reading.isRagged)
        reading = { ...reading, isRagged: true };
      else throw error;
    }
  }
}

type TableText = (more: string) => string;

/** Rows of other lengths may stand far down; nothing else has to be found out of texts. */
function textsOf(table: TableText, { isRagged }: Reading, more = ''): string {
  return table(`all_varchar=true${isRagged ? '' : ', sample_size=1000'}${more}`);
}

function tableIn(csv: string, { delimiter, skip }: Head, { isRagged }: Reading): TableText {
  return (more) =>
    `read_csv(${[
      ...[sqlPath(csv), `delim=${sqlText(delimiter)}`, "quote='\"', escape='\"', comment=''", 'header=true'],
      ...(skip > 0 || !isRagged ? [`skip=${skip}`] : []),
      ...(isRagged ? ['null_padding=true, strict_mode=false, parallel=false'] : []),
      ...['hive_partitioning=false', more],
    ].join(', ')})`;
}

async function cellsOf(
  connection: Connection,
  table: TableText,
  { text, delimiter }: Head,
  reading: Reading,
  { monthFirstDates, decimal, lang }: Habits,
): Promise<{ cells: Cell[]; warnings: string[] }> {
  const { isWhole, texts } = reading;
  const types = `sample_size=${isWhole ? -1 : `${FIRST_ROWS}, ${SMALL_BUFFER}`}`;
  const sample = texts === 'all' ? 'all_varchar=true' : types;
  const described = await connection.run(`SELECT * FROM ${table(sample)} LIMIT 0`);
  const all = [...columnsFrom(described)].map(([name, type]) => ({ name, type }));
  const columns = texts === 'all' ? [] : all.filter(({ name }) => !texts.has(name));
  const sql = textsOf(table, reading);
  if (!isWhole) {
    const rows = textsOf(table, reading, `, ${SMALL_BUFFER}${reading.isRagged ? '' : ', parallel=false'}`);
    await connection.run(`CREATE OR REPLACE TEMP TABLE beginning AS SELECT * FROM ${rows} LIMIT ${FIRST_ROWS}`);
  }
  const first = isWhole ? new Map() : await firstTexts(connection, 'beginning');
  const written = { sql, beginning: isWhole ? sql : 'beginning', first, columns };
  const { dates: numeric, warnings } = await decideDateOrder(connection, written, monthFirstDates);
  const isOther = ({ name }: { name: string }) => !numeric.has(name);
  const named = await namedDays(connection, { ...written, columns: columns.filter(isOther) }, lang);
  const dates = new Map([...numeric, ...named]);
  const rest = { ...written, columns: columns.filter(({ name }) => !dates.has(name)) };
  const { numbers, warnings: doubts } = await writtenNumbers(
    connection,
    rest,
    // A single column has no delimiter.
    decimal && { decimal, delimiter: all.length > 1 || delimiter !== ',' ? delimiter : null },
  );
  const codes = isWhole || LONG_CODE.test(text) ? await longCodes(connection, rest) : new Set<string>();
  const cells = all.map(({ name, type }) => {
    const cell = `nullif(${sqlName(name)}, '')`;
    const isRead = columns.some((column) => column.name === name) && !codes.has(name);
    const sql = isRead ? (dates.get(name) ?? numbers.get(name) ?? typedCell(cell, type)) : cell;
    return { name, sql };
  });
  return { cells, warnings: [...warnings, ...doubts] };
}

async function firstTexts(connection: Connection, rows: string): Promise<Map<string, string[]>> {
  const reader = await connection.run(`SELECT * FROM ${rows} LIMIT ${FEW_ROWS}`);
  const cells = reader.getRows().map((row) => row.map(writtenText));
  const names = reader.columnNames();
  return new Map(names.map((name, at) => [name, cells.flatMap((row) => row[at] ?? [])]));
}

/**
 * What isn't written as the others fails: the database would make 13 of "12.75" among whole numbers, 16 of the part "0x10", the year 31 of
 * 31-03-26, and a day without its hour of "2026-03-31 17:30".
 */
function typedCell(cell: string, type: string): string {
  // "Yes" and "no" would become true and false.
  if (type === 'VARCHAR' || type === 'BOOLEAN') return cell;
  if (type === 'DOUBLE') return `nullif(CAST(${cell} AS DOUBLE), CAST('NaN' AS DOUBLE))`;
  if (/^(?:BIG|HUGE)INT$/.test(type))
    return (
      `CAST(CASE WHEN contains(${cell}, '.') THEN replace(${cell}, '.', ' ') ` +
      `WHEN contains(${cell}, 'x') THEN '?' ELSE ${cell} END AS ${type})`
    );
  if (!/^(?:DATE|TIMESTAMP)/.test(type)) return `CAST(${cell} AS ${type})`;
  const isDate = type === 'DATE';
  const hasYearFirst = `${cell} LIKE '____-%'${isDate ? ` AND strlen(${cell}) < 11` : ''}`;
  // Nothing is left of any other text, and that is no day.
  const other = `regexp_extract(${cell}, '^\\s*([0-9]{4}[-/]${isDate ? '[0-9]{1,2}[-/][0-9]{1,2}\\s*$' : '.*'})', 1)`;
  return `CAST(CASE WHEN ${hasYearFirst} THEN ${cell} ELSE ${other} END AS ${type})`;
}

/** Those with a value that can't be read as the others were. */
async function unreadColumns(connection: Connection, table: string, cells: readonly Cell[]): Promise<string[]> {
  if (cells.length === 0) return [];
  const questions = cells.map(
    ({ name, sql }) => `bool_or(${writtenCell(name)} IS NOT NULL AND TRY(${sql}) IS NULL)`,
  );
  const answers = (await connection.run(`SELECT ${questions.join(', ')} FROM ${table}`)).getRows()[0]!;
  return cells.filter((_, at) => answers[at] === true).map(({ name }) => name);
}

/** The beginning of a file, and how it is to be read. */
export async function headOf(csv: string, size = HEAD_BYTES): Promise<Head> {
  const file = await open(csv);
  let bytes: Buffer;
  try {
    const { buffer, bytesRead } = await file.read(Buffer.alloc(size), { position: 0 });
    bytes = buffer.subarray(0, bytesRead);
  } finally {
    await file.close();
  }
  const encoding = encodingOf(bytes);
  const text = new TextDecoder(encoding).decode(bytes);
  return { text, encoding, ...tableStart(text) };
}

/**
 * "Account;DE12" stands above the names of the columns, not for them: the next fuller row has a word in each column, and numbers stand below
 * one that has nothing above it. "Item,Price," and "Guest,Coming" above a column of remarks only lack a name.
 */
function belowFacts(rows: readonly (readonly string[])[], first: number): number {
  const filled = rows.map((row) => row.filter((cell) => cell.trim()).length);
  const count = filled[first] ?? 0;
  const isFact = count > 0 && count < 3 && rows[first]!.slice(0, count).every((cell) => cell.trim());
  const next = isFact ? filled.findIndex((other, at) => at > first && other > count) : -1;
  if (next < 0) return first;
  const isNames =
    rows[next]!.every((cell) => /\p{L}/u.test(cell)) && rows[next]!.length === Math.max(...filled);
  const below = rows.slice(next + 1);
  const hasNumbers = rows[next]!.slice(count).some((_, at) => {
    const cells = below.map((row) => row[count + at]?.trim()).filter((cell) => cell);
    return 2 * cells.filter((cell) => AMOUNT_OR_DAY.test(cell!)).length > cells.length;
  });
  return isNames && hasNumbers ? next : first;
}

const AMOUNT_OR_DAY = /^[^\p{L}]*\d[^\p{L}]*(?:\p{Lu}{3})?$/u;

/** Blank lines and a title may stand above the names of the columns. */
function tableStart(text: string): Pick<Head, 'delimiter' | 'skip'> {
  const beginning = text.slice(0, 100_000);
  const lines = beginning.split(/\r\n?|\n/, 20);
  // Excel reads such a line, and doesn't show it.
  const named = /^sep=(.)$/i.exec(lines[0]!)?.[1];
  if (named) return { delimiter: named, skip: 1 };
  const delimiter = delimiterOf(beginning);
  const rows = lines.map((line) => parseCsv(line, delimiter)[0] ?? []);
  const filled = rows.map((row) => row.filter((cell) => cell.trim()).length);
  const most = Math.max(0, ...filled);
  const width = Math.max(0, ...rows.map((row) => row.length));
  // Banks write an account with its balance above the table, in rows that are much shorter.
  const mayBeNames = (count: number, at: number) =>
    most > 2 ? count > 1 && (2 * count >= most || rows[at]!.length === width) : count > 0;
  let first = filled.findIndex(mayBeNames);
  const below = rows.slice(first + 1).filter((row) => row.length > 0);
  // Of two columns, both have a name.
  if (most === 2 && rows[first]!.length === 1 && below.length > 1 && below.every((row) => row.length === 2))
    first = rows.findIndex((row) => row.length === 2);
  first = belowFacts(rows, first);
  // In a cell with several lines, a line is no row.
  const isRow = (line: string) => line.split('"').length % 2 === 1;
  return { delimiter, skip: lines.slice(0, first).every(isRow) ? Math.max(0, first) : 0 };
}
