// Files as one sealed stream, cut into the parts that the service carries. They are read once, as they are sent, and their
// digests are proven before the stream's last part: one that has changed meanwhile never arrives.
import { type Hasher, sha256Js } from '../../crypto/digests.ts';
import type { FrameHeader } from '../../crypto/stream/format.ts';
import { FrameError } from '../../crypto/stream/frame-error.ts';
import { createFrameWriter } from '../../crypto/stream/frame-writer.ts';
import { keepSpare } from '../../crypto/stream/give-back.ts';
import { frameStreamSize, relayPartSize } from '../../crypto/stream/layout.ts';
import { pause } from './patience.ts';
import { SendError } from './send-error.ts';

const LONG_FRAME = 512 * 1024;

export interface StreamEntry {
  sizeBytes: number;
  /** What it was chosen as; empty or missing where it was chosen without a digest. */
  sha256?: string;
  pieces(): AsyncIterable<Uint8Array>;
}

export interface SealedStream {
  sizeBytes: number;
  parts: number;
  /** Once. Fails with "changed" when a file isn't what it was. */
  read(): AsyncGenerator<Uint8Array<ArrayBuffer>>;
  /** The memory of a part that has gone serves for a later one. */
  reuse(part: Uint8Array<ArrayBuffer>): void;
  /** Of the entries, once everything was read. */
  digests: string[];
}

/** Of a stream that isn't sealed yet. */
export function streamSize(header: FrameHeader, sizes: readonly number[]) {
  const sizeBytes = frameStreamSize(header, sizes);
  const partBytes = relayPartSize(sizeBytes);
  return { sizeBytes, partBytes, parts: Math.ceil(sizeBytes / partBytes) };
}

export function sealedStream(
  key: Uint8Array,
  header: FrameHeader,
  entries: readonly StreamEntry[],
  newHasher: () => Hasher = sha256Js,
): SealedStream {
  const expectedSizes = entries.map(({ sizeBytes }) => sizeBytes);
  const { sizeBytes, partBytes, parts } = streamSize(header, expectedSizes);
  const digests: string[] = [];
  const free: ArrayBuffer[] = [];
  const spare: ArrayBuffer[] = [];

  function hasher(): Hasher {
    const own = newHasher();
    return {
      update: own.update,
      digest() {
        const digest = own.digest();
        digests.push(digest.toHex());
        return digest;
      },
    };
  }

  async function* frames(): AsyncGenerator<Uint8Array<ArrayBuffer>[]> {
    const writer = createFrameWriter(key, header, { expectedSizes, hasher, spare });
    for (const [index, entry] of entries.entries()) {
      if (index) yield writer.nextEntry();
      for await (const piece of entry.pieces()) yield writer.push(piece);
    }
    for (const bytes of writer.ending()) {
      if (entries.some(({ sha256 }, index) => sha256 && sha256 !== digests[index])) throw changed();
      yield [bytes];
      // Nothing is read for what fills a long stream up: whatever else the program does comes in between.
      if (bytes.length > LONG_FRAME) await pause(0);
    }
  }

  async function* read(): AsyncGenerator<Uint8Array<ArrayBuffer>> {
    let left = sizeBytes;
    const nextPart = () =>
      new Uint8Array(free.pop() ?? new ArrayBuffer(partBytes), 0, Math.min(partBytes, left));
    let part = nextPart();
    let fill = 0;
    try {
      for await (const sealed of frames()) {
        for (const bytes of sealed) {
          for (let at = 0; at < bytes.length; ) {
            const piece = bytes.subarray(at, at + part.length - fill);
            part.set(piece, fill);
            fill += piece.length;
            at += piece.length;
            if (fill < part.length) continue;
            yield part;
            left -= fill;
            part = nextPart();
            fill = 0;
          }
          keepSpare(bytes, spare);
        }
      }
    } catch (error) {
      const isOther = error instanceof FrameError && error.code === 'size-changed';
      throw isOther ? changed() : error;
    }
  }

  const reuse = ({ buffer }: Uint8Array<ArrayBuffer>) => void free.push(buffer);
  return { sizeBytes, parts, read, reuse, digests };
}

export function changed(): SendError {
  return new SendError('[teammate-send] a file has changed', { code: 'changed' });
}
