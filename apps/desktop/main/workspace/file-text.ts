// A file's bytes as text. Files are UTF-8. An old page or text in another encoding is read in its own, so that saving it
// doesn't ruin its accents; a page then says that it is UTF-8, which is how it will be written.

import { isUtf8 } from 'node:buffer';
import { isHtmlName } from '#shared/files/drive-path.ts';
import { specForName } from '#shared/files/file-kind.ts';
import { likelyEncoding } from '#shared/text/likely-encoding.ts';
import { declaredEncoding, declaringUtf8 } from './page-declaration.ts';

export function textOf(bytes: Uint8Array, name: string): string {
  const isPage = isHtmlName(name);
  if (isUtf8(bytes) || !(isPage || isPlainText(name)))
    return utf8(startsWithMark(bytes) ? bytes.subarray(3) : bytes);
  if (isPage) return declaringUtf8(new TextDecoder(encodingOf(bytes)).decode(bytes));
  return new TextDecoder(wideEncoding(bytes) ?? likelyEncoding(bytes)).decode(bytes);
}

/** Words that people write without a page around them: notes, lists, settings. */
export function isPlainText(name: string): boolean {
  return specForName(name).kind === 'text';
}

/** The mark at the beginning of a file by which some programs know that it is UTF-8. */
export function startsWithMark(bytes: Uint8Array): boolean {
  return bytes[0] === 0xef && bytes[1] === 0xbb && bytes[2] === 0xbf;
}

/** Two bytes for each letter, as some programs write and say in the first two. */
export function wideEncoding(bytes: Uint8Array): 'utf-16le' | 'utf-16be' | null {
  if (bytes[0] === 0xff && bytes[1] === 0xfe) return 'utf-16le';
  return bytes[0] === 0xfe && bytes[1] === 0xff ? 'utf-16be' : null;
}

function encodingOf(bytes: Uint8Array): string {
  const wide = wideEncoding(bytes);
  if (wide) return wide;
  const declared = declaredEncoding(latin1(bytes.subarray(0, 4096)));
  // Read as text, the declaration can't have been in UTF-16; and these bytes are no UTF-8.
  return declared && !declared.startsWith('utf-') ? declared : likelyEncoding(bytes);
}

function utf8(bytes: Uint8Array): string {
  return Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength).toString('utf8');
}

function latin1(bytes: Uint8Array): string {
  return Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength).toString('latin1');
}
