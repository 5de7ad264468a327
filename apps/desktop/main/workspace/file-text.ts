// A file's bytes as text. Files are UTF-8. An old page in another encoding is read in its own, so that
// saving it doesn't ruin its accents; the text then says that it is UTF-8, which is how it will be written.

import { isUtf8 } from 'node:buffer';
import { isHtmlName } from '#shared/files/drive-path.ts';

export function textOf(bytes: Uint8Array, name: string): string {
  if (isUtf8(bytes) || !isHtmlName(name)) return utf8(startsWithMark(bytes) ? bytes.subarray(3) : bytes);
  const encoding = declaredEncoding(bytes);
  return new TextDecoder(encoding).decode(bytes).replace(DECLARATION, '$1utf-8');
}

/** In a page's first bytes: `<meta charset="…">` or `<meta http-equiv … content="text/html; charset=…">`. */
const DECLARATION = /(<meta\b[^>]{0,200}?\bcharset\s*=\s*["']?)([\w.:-]+)/i;

function declaredEncoding(bytes: Uint8Array): string {
  if (bytes[0] === 0xff && bytes[1] === 0xfe) return 'utf-16le';
  if (bytes[0] === 0xfe && bytes[1] === 0xff) return 'utf-16be';
  const label = DECLARATION.exec(latin1(bytes.subarray(0, 4096)))?.[2] ?? '';
  // Read as text, the declaration can't have been in UTF-16. Without one, it is what browsers take.
  return isKnown(label) && !/^utf-16/i.test(label) ? label : 'windows-1252';
}

function isKnown(label: string): boolean {
  try {
    return Boolean(new TextDecoder(label));
  } catch {
    return false;
  }
}

function startsWithMark(bytes: Uint8Array): boolean {
  return bytes[0] === 0xef && bytes[1] === 0xbb && bytes[2] === 0xbf;
}

function utf8(bytes: Uint8Array): string {
  return Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength).toString('utf8');
}

function latin1(bytes: Uint8Array): string {
  return Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength).toString('latin1');
}
