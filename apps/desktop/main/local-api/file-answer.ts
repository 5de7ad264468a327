// A file of this computer as an answer: whole or in the part that a player asks for, and never again when the
// browser still has it.
import type { Stats } from 'node:fs';
import { createReadStream } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { Readable } from 'node:stream';
import type { LocalApiAnswer } from './answers.ts';
import { mediaTypeOf } from './media-types.ts';

export interface FoundFile {
  path: string;
  name: string;
  facts: Stats;
}

export async function fileAnswer(
  file: FoundFile,
  header: (name: string) => string | null,
): Promise<LocalApiAnswer> {
  const { size } = file.facts;
  const tag = tagOf(file.facts);
  const headers: Record<string, string> = {
    'Content-Type': mediaTypeOf(file.name),
    'Cache-Control': 'no-cache',
    ETag: tag,
    'Accept-Ranges': 'bytes',
    'X-Content-Type-Options': 'nosniff',
    ...(RUNS_SCRIPTS.test(file.name) ? { 'Content-Security-Policy': 'sandbox' } : {}),
  };
  if (header('if-none-match') === tag) return { status: 304, headers, body: null };
  const range = readRange(header('range'), size);
  if (range === 'unsatisfiable') {
    return { status: 416, headers: { ...headers, 'Content-Range': `bytes */${size}` }, body: null };
  }
  const { start, end } = range ?? { start: 0, end: size - 1 };
  headers['Content-Length'] = String(end - start + 1);
  if (range) headers['Content-Range'] = `bytes ${start}-${end}/${size}`;
  return { status: range ? 206 : 200, headers, body: await bytesBetween(file.path, start, end, size) };
}

/** Names one state of a file. */
export function tagOf({ size, mtimeMs, ino }: Stats): string {
  return `"${size.toString(36)}-${Math.round(mtimeMs * 1000).toString(36)}-${ino.toString(36)}"`;
}

/** Opened by themselves, these would run as a page of whoever serves them. */
const RUNS_SCRIPTS = /\.(?:x?html?|svg|xml|mht|mhtml)$/i;

/** Files up to this size are read at once, larger ones as they are sent. */
const STREAM_FROM = 1024 * 1024;

async function bytesBetween(
  path: string,
  start: number,
  end: number,
  size: number,
): Promise<LocalApiAnswer['body']> {
  if (end < start) return new Uint8Array();
  if (size <= STREAM_FROM) return (await readFile(path)).subarray(start, end + 1);
  return Readable.toWeb(createReadStream(path, { start, end })) as ReadableStream<Uint8Array<ArrayBuffer>>;
}

/** One range only; whatever else a header says is answered with the whole file, as the standard allows. */
function readRange(
  header: string | null,
  size: number,
): { start: number; end: number } | 'unsatisfiable' | null {
  const [, from, to] = /^bytes=(\d*)-(\d*)$/.exec(header?.trim() ?? '') ?? [];
  if (!from && !to) return null;
  const start = from ? Number(from) : Math.max(0, size - Number(to));
  const end = from && to ? Math.min(Number(to), size - 1) : size - 1;
  if (from && to && Number(to) < start) return null;
  return start >= size ? 'unsatisfiable' : { start, end };
}
