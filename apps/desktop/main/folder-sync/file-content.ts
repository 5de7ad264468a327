// What a file holds, in the form in which it travels to the service: text as text, anything else as bytes.
import { isUtf8 } from 'node:buffer';
import { createHash } from 'node:crypto';
import { isTextFile } from '#shared/files/folder-sync.ts';

export type FileContent = string | Uint8Array;

/** Only what comes back from a JSON text byte for byte is text: a file in another encoding would be ruined. */
export function contentOf(name: string, bytes: Buffer): FileContent {
  const startsWithMark = bytes[0] === 0xef && bytes[1] === 0xbb && bytes[2] === 0xbf;
  return isTextFile(name) && !startsWithMark && isUtf8(bytes) ? bytes.toString('utf8') : bytes;
}

/** Divides by three, so that the pieces' base64 texts join to that of the whole. */
const PIECE_BYTES = 3 * 1024 * 1024;

/** The MD5 of the text, or of the base64 text of the bytes. */
export function digestOf(content: FileContent): string {
  const hash = createHash('md5');
  if (typeof content === 'string') return hash.update(content, 'utf8').digest('hex');
  for (let at = 0; at < content.length; at += PIECE_BYTES) hash.update(base64Of(content, at, PIECE_BYTES));
  return hash.digest('hex');
}

export function base64Of(bytes: Uint8Array, start: number, length: number): string {
  const end = Math.min(start + length, bytes.length);
  return Buffer.from(bytes.buffer, bytes.byteOffset + start, end - start).toString('base64');
}
