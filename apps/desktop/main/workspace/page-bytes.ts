// A page's text as the bytes of its file. What the bytes are and what the page says about them must agree, or other
// browsers read its accents wrongly: the mark at the beginning of a file stays, a declaration follows, and a page that
// becomes UTF-8 without saying so gets one; one in UTF-16 stays so. A page that was UTF-8 before is left to whoever serves it, and one that has
// always been read as western European stays so as long as its letters allow it.
import { isUtf8 } from 'node:buffer';
import { closeSync, constants, openSync, readSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { likelyEncoding, WESTERN } from '#shared/text/likely-encoding.ts';
import { startsWithMark, wideEncoding } from './file-text.ts';
import { declaredEncoding, declaringUtf8, withDeclaration } from './page-declaration.ts';

/** `path` is the file that is replaced, null for a new one. */
export async function pageBytes(text: string, path: string | null): Promise<Buffer> {
  const start = path === null ? Buffer.alloc(0) : startOf(path);
  if (startsWithMark(start)) return Buffer.from(`\uFEFF${text}`);
  const wide = wideBytes(text, start);
  if (wide) return wide;
  const bytes = Buffer.from(text);
  // Only letters beyond ASCII take more than a byte.
  if (path === null || bytes.length === text.length) return bytes;
  if (declaredEncoding(text) !== null) return Buffer.from(declaringUtf8(text));
  const before = await undeclaredLetters(path, start);
  if (before && isUtf8(before)) return bytes;
  const western = before && likelyEncoding(before) === WESTERN ? westernBytes(text) : null;
  return western ?? Buffer.from(withDeclaration(text));
}

/** A text file says nothing of its encoding, so it keeps the one that it has, as long as that has all its letters. */
export async function plainTextBytes(text: string, path: string): Promise<Buffer> {
  const before = await readFile(path);
  if (startsWithMark(before)) return Buffer.from(`\uFEFF${text}`);
  const wide = wideBytes(text, before);
  if (wide) return wide;
  const isWestern = !isUtf8(before) && likelyEncoding(before) === WESTERN;
  return (isWestern && westernBytes(text)) || Buffer.from(text);
}

/** For a file that began in an encoding of two bytes a letter; null for any other. */
function wideBytes(text: string, before: Buffer): Buffer | null {
  const encoding = wideEncoding(before);
  if (!encoding) return null;
  const bytes = Buffer.from(`\uFEFF${text}`, 'utf16le');
  return encoding === 'utf-16le' ? bytes : bytes.swap16();
}

const BEYOND_ASCII = /[^\0-\x7f]/;

/** Empty for a file that can't be read: what is written doesn't depend on it. */
function startOf(path: string): Buffer {
  const start = Buffer.alloc(4096);
  let file: number;
  try {
    // So few bytes cost less than the way to another thread. A pipe would keep the program waiting for its writer.
    file = openSync(path, constants.O_RDONLY | (constants.O_NONBLOCK ?? 0));
  } catch {
    return start.subarray(0, 0);
  }
  try {
    return start.subarray(0, readSync(file, start));
  } finally {
    closeSync(file);
  }
}

/** What the file holds, if it has letters beyond ASCII and doesn't say how they are written. */
async function undeclaredLetters(path: string, start: Buffer): Promise<Buffer | null> {
  if (declaredEncoding(start.toString('latin1')) !== null) return null;
  const bytes = await readFile(path);
  return BEYOND_ASCII.test(bytes.toString('latin1')) ? bytes : null;
}

/** Null when a letter has no place in that encoding. */
function westernBytes(text: string): Buffer | null {
  const letters = new TextDecoder(WESTERN).decode(Uint8Array.from({ length: 256 }, (_, byte) => byte));
  const places = new Map([...letters].map((letter, byte) => [letter, byte]));
  const bytes = Array.from(text, (letter) => places.get(letter));
  return bytes.includes(undefined) ? null : Buffer.from(bytes as number[]);
}
