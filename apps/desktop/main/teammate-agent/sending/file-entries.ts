// Files of this computer, read piece by piece while they are sealed.
import { createHash } from 'node:crypto';
import { open } from 'node:fs/promises';
import { setImmediate } from 'node:timers/promises';
import type { Hasher } from '#shared/crypto/digests.ts';
import { changed, type StreamEntry } from '#shared/teammate/transfer/sealed-stream.ts';
import { SendError } from '#shared/teammate/transfer/send-error.ts';

const PIECE_BYTES = 1024 * 1024;

/** A file as it was chosen, its digest empty where it was chosen without one, or a few bytes. */
export type ToSeal =
  { path: string; sizeBytes: number; sha256: string } | { bytes: Uint8Array; sizeBytes: number };

export function entryOf(given: ToSeal): StreamEntry {
  return 'bytes' in given ? bytesEntry(given.bytes) : fileEntry(given.path, given.sizeBytes, given.sha256);
}

/** `sha256` is that of the file as it was chosen; empty where it was chosen without one. */
function fileEntry(path: string, sizeBytes: number, sha256: string): StreamEntry {
  return {
    sizeBytes,
    sha256,
    async *pieces() {
      const file = await open(path).catch(refuse);
      const { mtimeMs } = await file.stat();
      const newPiece = () => new Uint8Array(Math.min(PIECE_BYTES, sizeBytes + 1));
      // While one piece is sealed, the next is read into the other's place.
      let [piece, other] = [newPiece(), newPiece()];
      const readInto = (place: Uint8Array) => {
        const reading = file.read(place);
        reading.catch(() => {});
        return reading;
      };
      let reading = readInto(piece);
      try {
        for (;;) {
          const { bytesRead } = await reading.catch(refuse);
          if (!bytesRead) {
            // Without a digest nothing else tells that its halves belong together.
            if (!sha256 && (await file.stat()).mtimeMs !== mtimeMs) throw changed();
            break;
          }
          reading = readInto(other);
          yield piece.subarray(0, bytesRead);
          [piece, other] = [other, piece];
          // Whatever else the program does comes in between.
          await setImmediate();
        }
      } finally {
        await reading.catch(() => {});
        piece.fill(0);
        other.fill(0);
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
