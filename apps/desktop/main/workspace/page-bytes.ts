// A page's text as the bytes of its file. What the bytes are and what the page says about them must agree, or other
// browsers read its accents wrongly: the mark at the beginning of a file stays, a declaration follows, and a page that
// becomes UTF-8 without saying so gets one. A page that was UTF-8 before is left to whoever serves it.
import { isUtf8 } from 'node:buffer';
import { open, readFile } from 'node:fs/promises';
import { startsWithMark } from './file-text.ts';
import { declaredEncoding, declaringUtf8, withDeclaration } from './page-declaration.ts';

/** `path` is the file that is replaced, null for a new one. */
export async function pageBytes(text: string, path: string | null): Promise<Buffer> {
  const start = path === null ? Buffer.alloc(0) : await startOf(path);
  if (startsWithMark(start)) return Buffer.from(`\uFEFF${text}`);
  if (path === null || !BEYOND_ASCII.test(text)) return Buffer.from(text);
  const isDeclared = declaredEncoding(text) !== null || (await wasUndeclaredUtf8(path, start));
  return Buffer.from(isDeclared ? declaringUtf8(text) : withDeclaration(text));
}

const BEYOND_ASCII = /[^\0-\x7f]/;

/** Empty for a file that can't be read: what is written doesn't depend on it. */
async function startOf(path: string): Promise<Buffer> {
  const file = await open(path).catch(() => null);
  if (!file) return Buffer.alloc(0);
  try {
    const { buffer, bytesRead } = await file.read({ buffer: Buffer.alloc(4096) });
    return buffer.subarray(0, bytesRead);
  } finally {
    await file.close();
  }
}

async function wasUndeclaredUtf8(path: string, start: Buffer): Promise<boolean> {
  if (declaredEncoding(start.toString('latin1')) !== null) return false;
  const bytes = await readFile(path);
  return isUtf8(bytes) && BEYOND_ASCII.test(bytes.toString('latin1'));
}
