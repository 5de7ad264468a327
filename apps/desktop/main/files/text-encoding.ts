// Texts of other programs, read as they were written: as UTF-8, as UTF-16 with its mark, or else as Windows writes in the West.
import { createReadStream, createWriteStream } from 'node:fs';
import { rename } from 'node:fs/promises';
import { pipeline } from 'node:stream/promises';

export type TextEncoding = 'utf-8' | 'utf-16le' | 'utf-16be' | 'windows-1252';

/** `bytes` are the beginning of a text, or some of its whole lines. */
export function encodingOf(bytes: Uint8Array): TextEncoding {
  const [first, second] = bytes;
  if (first === 0xff && second === 0xfe) return 'utf-16le';
  if (first === 0xfe && second === 0xff) return 'utf-16be';
  try {
    // The last letter may be cut off.
    new TextDecoder('utf-8', { fatal: true }).decode(bytes, { stream: true });
    return 'utf-8';
  } catch {
    return 'windows-1252';
  }
}

export function decodedText(bytes: Uint8Array): string {
  return new TextDecoder(encodingOf(bytes)).decode(bytes);
}

/** Writes a text file anew as UTF-8, in place. */
export async function rewriteAsUtf8(path: string, encoding: TextEncoding): Promise<void> {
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
