// Finds its way in a delimited file of any size: where every thousandth row begins. The file is scanned as bytes, in
// pieces, and only the rows that somebody asks for are ever read as text.
import { delimiterOf } from '#shared/sheets/csv-delimiter.ts';
import { WESTERN } from '#shared/text/likely-encoding.ts';
import { encodingOf, isUtf8 } from '../../files/text-encoding.ts';
import { opensQuotes, parseCsv } from './csv-text.ts';

export interface CsvIndex {
  size: number;
  delimiter: string;
  header: string[];
  /** Rows without the header. */
  total: number;
  /** Where row 0, row 1,000 and so on begin. */
  checkpoints: number[];
}

/** Both ends are included; fewer bytes at the end of the file. */
export type ReadRange = (start: number, end: number) => Promise<Uint8Array>;

export const CSV_CHECKPOINT_ROWS = 1000;
const INDEX_CHUNK_BYTES = 1 << 20;
const SAMPLE_BYTES = 200_000;

/**
 * The same file where its rows can be read one by one, as UTF-8 or as western texts; otherwise its text as UTF-8. Few rows alone may not
 * tell their language, and a byte of a Japanese letter may look like a delimiter.
 */
export async function byteRows(size: number, read: ReadRange): Promise<{ size: number; read: ReadRange }> {
  const encoding = size ? encodingOf(await read(0, Math.min(size, SAMPLE_BYTES) - 1)) : 'utf-8';
  if (encoding === 'utf-8' || encoding === WESTERN) return { size, read };
  const bytes = new TextEncoder().encode(new TextDecoder(encoding).decode(await read(0, size - 1)));
  return { size: bytes.length, read: async (start, end) => bytes.subarray(start, end + 1) };
}

export async function buildCsvIndex(
  size: number,
  read: ReadRange,
  { isTsv = false, chunkBytes = INDEX_CHUNK_BYTES }: { isTsv?: boolean; chunkBytes?: number } = {},
): Promise<CsvIndex> {
  const checkpoints: number[] = [];
  let header: { start: number; end: number } | null = null;
  let total = 0;
  let rowStart = 0;
  let hasContent = false;
  let isQuoted = false;
  /** Where the last quotes were closed: another one right behind is a part of them. */
  let closed = -2;
  let before: string | undefined;
  let named: string | undefined;

  function endRow(end: number): void {
    if (hasContent) {
      if (!header) header = { start: rowStart, end };
      else if (total++ % CSV_CHECKPOINT_ROWS === 0) checkpoints.push(rowStart);
    }
    rowStart = end + 1;
    hasContent = false;
  }

  for (let offset = 0; offset < size; ) {
    const bytes = await read(offset, Math.min(size, offset + chunkBytes) - 1);
    if (!bytes.length) break;
    let at = 0;
    if (offset === 0) {
      const [start, delimiter] = START.exec(String.fromCharCode(...bytes.subarray(0, 12)))!;
      rowStart = at = start.length;
      named = delimiter;
    }
    for (; at < bytes.length; at++) {
      const byte = bytes[at];
      if (byte === QUOTE) {
        const place = offset + at;
        if (isQuoted) closed = place;
        isQuoted = !isQuoted && (closed === place - 1 || opensQuotes(before, named));
        hasContent = true;
      } else if (isQuoted || (byte !== LINE_FEED && byte !== CARRIAGE_RETURN)) hasContent = true;
      // Some programs end their lines with a carriage return alone. Behind one, a line feed ends an empty line, which is no row.
      else endRow(offset + at);
      before = String.fromCharCode(byte!);
    }
    offset += bytes.length;
  }
  endRow(size);

  const { start, end } = (header as { start: number; end: number } | null) ?? { start: 0, end: 0 };
  const firstRow = end > start ? rowsText(await read(start, end - 1)) : '';
  const beginning = size ? rowsText(await read(start, Math.min(size, start + HEAD_BYTES) - 1)) : '';
  const delimiter = named ?? (isTsv ? '\t' : delimiterOf(beginning));
  return { size, delimiter, header: parseCsv(firstRow, delimiter)[0] ?? [], total, checkpoints };
}

/** Up to `limit` rows from a row on, counted from 0 without the header. */
export async function readCsvRows(
  { size, delimiter, total, checkpoints }: CsvIndex,
  offset: number,
  limit: number,
  read: ReadRange,
): Promise<string[][]> {
  if (offset >= total || limit <= 0) return [];
  const first = Math.floor(offset / CSV_CHECKPOINT_ROWS);
  const last = Math.ceil(Math.min(total, offset + limit) / CSV_CHECKPOINT_ROWS);
  const start = checkpoints[first];
  const end = checkpoints[last] ?? size;
  if (start === undefined || end <= start) return [];
  const rows = parseCsv(rowsText(await read(start, end - 1)), delimiter);
  const skipped = offset - first * CSV_CHECKPOINT_ROWS;
  return rows.slice(skipped, skipped + limit);
}

function rowsText(bytes: Uint8Array): string {
  return new TextDecoder(isUtf8(bytes) ? 'utf-8' : WESTERN).decode(bytes);
}

/** The mark of UTF-8, and the line in which Excel is told the delimiter. */
const START = /^(?:\xef\xbb\xbf)?(?:sep=(.)\r?\n)?/i;
const HEAD_BYTES = 16_000;
const QUOTE = 0x22;
const LINE_FEED = 0x0a;
const CARRIAGE_RETURN = 0x0d;
