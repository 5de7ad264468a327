// Takes a file's table in: a Parquet file with the same rows, each column as what it holds. The file is copied first, so that
// nobody changes it meanwhile and its name never stands in a statement.
import { constants } from 'node:fs';
import { copyFile, mkdtemp, open, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { parseCsv } from '../../sheets/import/csv-text.ts';
import { type Connection, closeQuietly, openDatabase, withQueryDeadline } from './database.ts';
import { DAY_FIRST, type DateOrder, decideDateOrder } from './date-order.ts';
import { profileParquet, type TableProfile } from './profile.ts';
import { columnsFrom } from './run-query.ts';
import { sqlName, sqlPath, sqlText } from './sql-text.ts';
import { mayHoldWrittenNumbers, writtenNumbers } from './written-numbers.ts';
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

export async function profileCsvViaDuckdb(
  csv: string,
  parquet: string,
  monthFirstPreferred: boolean,
): Promise<TableProfile> {
  const head = await headOf(csv);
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
  encoding: string;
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
  let reading: Reading = { encoding: head.encoding, isRagged: false, isWhole: false, isText: false };
  for (;;) {
    try {
      return await write(connection, csv, parquet, head, reading, monthFirstPreferred);
    } catch (error) {
      const patient = moreLenient(reading, error instanceof Error ? error.message : '');
      if (!patient) throw error;
      reading = patient;
    }
  }
}

function moreLenient(reading: Reading, message: string): Reading | null {
  if (reading.encoding === 'utf-8' && /not utf-8 encoded/i.test(message))
    return { ...reading, encoding: 'latin-1' };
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
  { encoding, isRagged, isWhole, isText }: Reading,
  monthFirstPreferred: boolean,
): Promise<string[]> {
  const table = (more: string) =>
    `read_csv(${[
      ...[sqlPath(csv), `delim=${sqlText(delimiter)}`, "quote='\"', escape='\"', comment=''", 'header=true'],
      ...(skip > 0 || !isRagged ? [`skip=${skip}`] : []),
      ...(isRagged ? ['null_padding=true, strict_mode=false, parallel=false'] : []),
      ...[`encoding='${encoding}'`, 'hive_partitioning=false', more],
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
    const isAsWritten = type === 'VARCHAR' || type === 'BOOLEAN';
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
  const isWide = (bytes[0] === 0xff && bytes[1] === 0xfe) || (bytes[0] === 0xfe && bytes[1] === 0xff);
  const text = new TextDecoder(isWide ? (bytes[0] === 0xff ? 'utf-16le' : 'utf-16be') : 'utf-8').decode(bytes);
  return { text, encoding: isWide ? 'utf-16' : 'utf-8', ...tableStart(text) };
}

/** Blank lines and a title may stand above the names of the columns. */
function tableStart(text: string): Pick<Head, 'delimiter' | 'skip'> {
  const lines = text
    .slice(0, 100_000)
    .split(/\r\n?|\n/)
    .slice(0, 20);
  const delimiter = delimiterOf(lines);
  const filled = lines.map((line) => (parseCsv(line, delimiter)[0] ?? []).filter((cell) => cell.trim()).length);
  const most = Math.max(0, ...filled);
  const first = filled.findIndex((count) => (most > 2 ? count > 1 : count > 0));
  // In a quoted cell, a line is no row.
  return { delimiter, skip: lines.slice(0, first).some((line) => line.includes('"')) ? 0 : Math.max(0, first) };
}

/** The one that stands equally often in most lines. Prices have commas too. */
function delimiterOf(lines: readonly string[]): string {
  const plain = lines.map((line) => line.replace(/"(?:[^"]|"")*"/g, ''));
  const scores = [',', ';', '\t', '|'].map((sign) => {
    const counts = plain.map((line) => line.split(sign).length - 1).filter((count) => count > 0);
    const agreeing = counts.map((count) => counts.filter((other) => other === count).length);
    return { sign, lines: Math.max(0, ...agreeing), count: Math.max(0, ...counts) };
  });
  return scores.reduce((best, next) =>
    next.lines > best.lines || (next.lines === best.lines && next.count > best.count) ? next : best,
  ).sign;
}
