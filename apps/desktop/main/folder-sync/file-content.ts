// By what a sync knows a content again.
import { createHash } from 'node:crypto';
import type { FileContent } from '#shared/files/sync/file-content.ts';

/** Divides by three, so that the pieces' base64 texts join to that of the whole. */
const PIECE_BYTES = 3 * 1024 * 1024;

/** The MD5 of the text, or of the base64 text of the bytes. */
export function digestOf(content: FileContent): string {
  const hash = createHash('md5');
  if (typeof content === 'string') return hash.update(content, 'utf8').digest('hex');
  for (let at = 0; at < content.length; at += PIECE_BYTES)
    hash.update(content.subarray(at, at + PIECE_BYTES).toBase64());
  return hash.digest('hex');
}
