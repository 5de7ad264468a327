// Files of this computer as one sealed stream, cut into the parts that the service carries. They are read once, as they are
// sent, and their digests are proven before the stream's last part: one that has changed meanwhile never arrives.
import { createHash } from 'node:crypto';
import { createReadStream } from 'node:fs';
import type { Readable } from 'node:stream';
import type { FrameHeader } from '#shared/crypto/stream/format.ts';
import { createFrameWriter } from '#shared/crypto/stream/frame-writer.ts';
import { frameStreamSize, relayPartSize } from '#shared/crypto/stream/layout.ts';
import { AgentError } from '../agent-error.ts';

export interface StreamEntry {
  /** A file of this computer, or bytes in memory. */
  from: string | Uint8Array;
  sizeBytes: number;
  /** Empty where it was chosen without one. */
  sha256: string;
}

export interface SealedStream {
  sizeBytes: number;
  parts: number;
  /** Fails with "changed" or "gone". */
  read(): AsyncGenerator<Uint8Array<ArrayBuffer>>;
  /** Of the entries, once everything was read. */
  digests: string[];
}

const PIECE_BYTES = 1024 * 1024;

export function sealedStream(
  key: Uint8Array,
  header: FrameHeader,
  entries: readonly StreamEntry[],
): SealedStream {
  const expectedSizes = entries.map((entry) => entry.sizeBytes);
  const sizeBytes = frameStreamSize(header, expectedSizes);
  const partBytes = relayPartSize(sizeBytes);
  const digests: string[] = [];

  async function* frames(): AsyncGenerator<Uint8Array[]> {
    const writer = createFrameWriter(key, header, { expectedSizes, hasher: () => systemHasher(digests) });
    for (const [index, { from }] of entries.entries()) {
      if (index) yield writer.nextEntry();
      for await (const piece of piecesOf(from)) yield writer.push(piece);
    }
    const last = writer.final();
    const isSame = entries.every(({ sha256 }, index) => !sha256 || sha256 === digests[index]);
    if (!isSame) throw new AgentError('changed', 409);
    yield last;
  }

  async function* read(): AsyncGenerator<Uint8Array<ArrayBuffer>> {
    let left = sizeBytes;
    let part = new Uint8Array(Math.min(partBytes, left));
    let fill = 0;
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
          part = new Uint8Array(Math.min(partBytes, left));
          fill = 0;
        }
      }
    }
  }

  return { sizeBytes, parts: Math.ceil(sizeBytes / partBytes), read, digests };
}

async function* piecesOf(from: string | Uint8Array): AsyncGenerator<Uint8Array> {
  if (typeof from !== 'string') return yield from;
  try {
    yield* createReadStream(from, { highWaterMark: PIECE_BYTES }) as Readable & AsyncIterable<Uint8Array>;
  } catch (error) {
    throw new AgentError((error as NodeJS.ErrnoException).code === 'ENOENT' ? 'gone' : 'unreadable', 409);
  }
}

/** The system's own SHA-256, several times as fast as a script's. */
function systemHasher(digests: string[]) {
  const hash = createHash('sha256');
  return {
    update: (bytes: Uint8Array) => void hash.update(bytes),
    digest() {
      const digest = hash.digest();
      digests.push(digest.toString('hex'));
      return new Uint8Array(digest);
    },
  };
}
