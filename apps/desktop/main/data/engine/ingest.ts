// Takes a file's table in: a Parquet file with the same rows, each column as what it holds. The file is copied first, so that
// nobody changes it meanwhile and its name never stands in a statement.
import { constants } from 'node:fs';
import { copyFile, mkdtemp, open, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { delimiterOf } from '#shared/sheets/csv-delimiter.ts';
import { encodingOf, rewriteAsUtf8 } from '../../files/text-encoding.ts';
import { parseCsv } from '../../sheets/import/csv-text.ts';
import { type Connection, closeQuietly, openDatabase, withQueryDeadline } from './database.ts';
import { DAY_FIRST, type DateOrder, decideDateOrder } from './date-order.ts';
import { profileParquet, type TableProfile } from './profile.ts';
import { columnsFrom } from './run-query.ts';
import { sqlName, sqlPath, sqlText } from './sql-text.ts';
import { LONG_CODE, longCodes, mayHoldWrittenNumbers, writtenNumbers } from './written-numbers.ts';
import { xlsxToCsvOffThread } from './xlsx-worker.ts';

export interface IngestOptions {
  xlsxDeadlineMs?: number;
  /** For dates that could be read either way. */
  monthFirstDates?: boolean;
}

const DEADLINE_MS = 300_000;
const HEAD_BYTES = 2 ** 20;
/** As many as DuckDB itself looks at. */
const FIRST_ROWS = 20_480;
const ALL_ROWS = 2 ** 40;
const DAY_AND_MONTH = /\b\d{1,2}([/.-])\d{1,2}\1\d{2,4}\b/;

/** `kind`: "xlsx"; everything else is read as CSV. */
export async function ingestTabularFileTo(
  input: string,
  kind: string,
  parquet: string,
  { xlsxDeadlineMs, monthFirstDates = false }: IngestOptions = {},
): Promise<TableProfile> {
  const folder = await mkdtemp(join(tmpdir(), 'ds-ingest-'));
  try {
    const csv = join(folder, 'in.csv');
    if (kind === 'xlsx') await xlsxToCsvOffThread(input, csv, xlsxDeadlineMs);
    else await copyFile(input, csv, constants.COPYFILE_FICLONE);
    return await profileCsvViaDuckdb(csv, parquet, monthFirstDates);
  } finally {
    await rm(folder, { recursive: true, force: true }).catch(() => {});
  }
}

/** `csv` is a copy that may be written anew. */
export async function profileCsvViaDuckdb(
  csv: string,
  parquet: string,
  monthFirstPreferred: boolean,
): Promise<TableProfile> {
  const head = await headOf(csv);
  if (head.encoding !== 'utf-8') await rewriteAsUtf8(csv, head.encoding);
  const database = await openDatabase({ files: [csv, parquet] });
  const work = async () => {
    const warnings = await writeParquet(database, csv, parquet, head, monthFirstPreferred);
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
  /** Every cell stays the text that it is. */
  isText: boolean;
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
  monthFirstPreferred: boolean,
): Promise<string[]> {
  let reading: Reading = { isRagged: false, isWhole: false, isText: false };
  let isUtf8 = false;
  for (;;) {
    try {
      return await write(connection, csv, parquet, head, reading, monthFirstPreferred);
    } catch (error) {
      const message = error instanceof Error ? error.message : '';
      if (!isUtf8 && /not utf-8 encoded/i.test(message)) {
        // Its beginning has looked like it.
        await rewriteAsUtf8(csv, 'windows-1252');
        isUtf8 = true;
        continue;
      }
      const patient = moreLenient(reading, message);
      if (!patient) throw error;
      reading = patient;
    }
  }
}

function moreLenient(reading: Reading, message: string): Reading | null {
  if (/^Conversion Error|Could not (?:convert|parse)/i.test(message)) {
    if (!reading.isWhole) return { ...reading, isWhole: true };
    return reading.isText ? null : { ...reading, isText: true };
  }
  return /CSV|sniffing|null_padding/i.test(message) && !reading.isRagged
    ? { ...reading, isRagged: true }
    : null;
}

async function write(
  connection: Connection,
  csv: string,
  parquet: string,
  { text, delimiter, skip }: Head,
  { isRagged, isWhole, isText }: Reading,
  monthFirstPreferred: boolean,
): Promise<string[]> {
  const table = (more: string) =>
    `read_csv(${[
      ...[sqlPath(csv), `delim=${sqlText(delimiter)}`, "quote='\"', escape='\"', comment=''", 'header=true'],
      ...(skip > 0 || !isRagged ? [`skip=${skip}`] : []),
      ...(isRagged ? ['null_padding=true, strict_mode=false, parallel=false'] : []),
      ...['hive_partitioning=false', more],
    ].join(', ')})`;
  const described = await connection.run(
    `SELECT * FROM ${table(isText ? 'all_varchar=true' : `sample_size=${isWhole ? -1 : FIRST_ROWS}`)} LIMIT 0`,
  );
  const columns = [...columnsFrom(described)].map(([name, type]) => ({ name, type }));
  const texts = table('all_varchar=true');
  const order: DateOrder =
    !isText && (isWhole || DAY_AND_MONTH.test(text))
      ? await decideDateOrder(connection, { sql: texts, columns }, monthFirstPreferred)
      : { warnings: [], dates: [] };
  const dates = new Map(order.dates.map((date) => [date.name, date]));
  const numbers =
    !isText && (isWhole || mayHoldWrittenNumbers(text))
      ? await writtenNumbers(connection, { sql: texts, columns }, delimiter, isWhole ? ALL_ROWS : FIRST_ROWS)
      : new Map<string, string>();
  const codes =
    !isText && (isWhole || LONG_CODE.test(text))
      ? await longCodes(connection, { sql: texts, columns }, isWhole ? ALL_ROWS : FIRST_ROWS)
      : new Set<string>();
  const cells = columns.map(({ name, type }) => {
    const cell = `nullif(${sqlName(name)}, '')`;
    const date = dates.get(name);
    if (date) {
      const format = date.formats[date.proven ?? order.dateFormat ?? DAY_FIRST];
      const moment = `strptime(trim(${cell}), ${sqlText(format)})`;
      return `${format.includes(':') ? moment : `CAST(${moment} AS DATE)`} AS ${sqlName(name)}`;
    }
    const number = numbers.get(name);
    if (number) return `${number} AS ${sqlName(name)}`;
    // "Yes" and "no" would become true and false.
    const isAsWritten = type === 'VARCHAR' || type === 'BOOLEAN' || codes.has(name);
    return `${isAsWritten ? cell : `CAST(${cell} AS ${type})`} AS ${sqlName(name)}`;
  });
  const isFilled = `coalesce(${columns.map(({ name }) => `nullif(${sqlName(name)}, '')`).join(', ')}) IS NOT NULL`;
  await connection.run(
    `COPY (SELECT ${cells.join(', ')} FROM ${texts} WHERE ${isFilled}) TO ${sqlText(parquet)} (FORMAT parquet)`,
  );
  return order.warnings;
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
  let first = filled.findIndex((count) => (most > 2 ? count > 1 : count > 0));
  const below = rows.slice(first + 1).filter((row) => row.length > 0);
  // Of two columns, both have a name.
  if (most === 2 && rows[first]!.length === 1 && below.length > 1 && below.every((row) => row.length === 2))
    first = rows.findIndex((row) => row.length === 2);
  // In a quoted cell, a line is no row.
  return { delimiter, skip: lines.slice(0, first).some((line) => line.includes('"')) ? 0 : Math.max(0, first) };
}
