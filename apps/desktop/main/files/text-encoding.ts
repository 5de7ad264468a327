// Texts of other programs, read as they were written: as UTF-8, as UTF-16 with its mark, or else as older programs write in the
// language of the text.
import { createReadStream, createWriteStream } from 'node:fs';
import { rename } from 'node:fs/promises';
import { pipeline } from 'node:stream/promises';
import { likelyEncoding } from '#shared/text/likely-encoding.ts';

/** `bytes` are the beginning of a text. The name that is given back is one that a `TextDecoder` takes. */
export function encodingOf(bytes: Uint8Array): string {
  const [first, second] = bytes;
  if (first === 0xff && second === 0xfe) return 'utf-16le';
  if (first === 0xfe && second === 0xff) return 'utf-16be';
  return isUtf8(bytes) ? 'utf-8' : likelyEncoding(bytes);
}

/** The last letter may be cut off. */
export function isUtf8(bytes: Uint8Array): boolean {
  try {
    new TextDecoder('utf-8', { fatal: true }).decode(bytes, { stream: true });
    return true;
  } catch {
    return false;
  }
}

export function decodedText(bytes: Uint8Array): string {
  return new TextDecoder(encodingOf(bytes)).decode(bytes);
}

/** Writes a text file anew as UTF-8, in place. */
export async function rewriteAsUtf8(path: string, encoding: string): Promise<void> {
  const decoder = new TextDecoder(encoding);
  const copy = `${path}.utf8`;
  await pipeline(
    createReadStream(path, { highWaterMark: 2 ** 20 }),
    async function* (pieces: AsyncIterable<Buffer>) {
      for await (const piece of pieces) yield Buffer.from(decoder.decode(piece, { stream: true }));
      yield Buffer.from(decoder.decode());
    },
    createWriteStream(copy),
  );
  await rename(copy, path);
}
