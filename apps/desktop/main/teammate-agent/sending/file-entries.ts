// Files of this computer, read piece by piece while they are sealed.
import { createHash } from 'node:crypto';
import { open } from 'node:fs/promises';
import { setImmediate } from 'node:timers/promises';
import type { Hasher } from '#shared/crypto/digests.ts';
import type { StreamEntry } from '#shared/teammate/transfer/sealed-stream.ts';
import { SendError } from '#shared/teammate/transfer/send-error.ts';

const PIECE_BYTES = 1024 * 1024;

/** A file as it was chosen, its digest empty where it was chosen without one, or a few bytes. */
export type ToSeal =
  { path: string; sizeBytes: number; sha256: string } | { bytes: Uint8Array; sizeBytes: number };

export function entryOf(given: ToSeal): StreamEntry {
  return 'bytes' in given ? bytesEntry(given.bytes) : fileEntry(given.path, given.sizeBytes, given.sha256);
}

/** `sha256` is that of the file as it was chosen; empty where it was chosen without one. */
export function fileEntry(path: string, sizeBytes: number, sha256: string): StreamEntry {
  return {
    sizeBytes,
    sha256,
    async *pieces() {
      const file = await open(path).catch(refuse);
      // Each piece is sealed before the next one takes its place.
      const piece = new Uint8Array(Math.min(PIECE_BYTES, sizeBytes + 1));
      try {
        for (;;) {
          const { bytesRead } = await file.read(piece).catch(refuse);
          if (!bytesRead) break;
          yield piece.subarray(0, bytesRead);
          // Whatever else the program does comes in between.
          await setImmediate();
        }
      } finally {
        piece.fill(0);
        await file.close();
      }
    },
  };
}

function refuse(error: NodeJS.ErrnoException): never {
  const code = error.code === 'ENOENT' ? 'gone' : 'unreadable';
  throw new SendError(`[teammate-send] ${code}`, { code });
}

function bytesEntry(bytes: Uint8Array): StreamEntry {
  return {
    sizeBytes: bytes.length,
    async *pieces() {
      yield bytes;
    },
  };
}

/** The system's own SHA-256, several times as fast as a script's. */
export function systemHasher(): Hasher {
  const hash = createHash('sha256');
  return {
    update: (bytes) => void hash.update(bytes),
    digest: () => new Uint8Array(hash.digest()),
  };
}
