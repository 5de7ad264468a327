// Opens a sealed stream into files of the agent's own: their names are their numbers, in a folder that is there.
import { createHash, type Hash } from 'node:crypto';
import { type FileHandle, open } from 'node:fs/promises';
import { join } from 'node:path';
import { setImmediate } from 'node:timers/promises';
import { createFrameReader } from '#shared/crypto/stream/frame-reader.ts';
import { giveBack, keepSpare } from '#shared/crypto/stream/give-back.ts';
import type { Opening, Sealed } from './take-in.ts';

const PAUSE_BYTES = 512 * 1024;

/** In the thread that calls it. */
export function openHere({ key, place }: Sealed): Opening {
  const files: { file: FileHandle; digest: Hash }[] = [];
  const fileOf = async (entry: number) => {
    for (let next = files.length; next <= entry; next++) {
      files.push({ file: await open(join(place, String(next)), 'wx+'), digest: createHash('sha256') });
    }
    return files[entry]!;
  };
  const spare: ArrayBuffer[] = [];
  const reader = createFrameReader(key, { deferHash: true, onRead: giveBack, spare });
  let since = 0;
  return {
    async take(pieces) {
      for (const piece of pieces) {
        since += piece.length;
        const chunks = reader.push(piece);
        for (const { entry, offset, data } of chunks) {
          const { file, digest } = await fileOf(entry);
          const writing = writeAll(file, data, offset);
          digest.update(data);
          await writing;
        }
        for (const { data } of chunks) keepSpare(data, spare);
        // Much may have come at once: whatever else the program does comes in between.
        if (since < PAUSE_BYTES) continue;
        since = 0;
        await setImmediate();
      }
    },
    async prove() {
      const { claims, verify } = reader.doneDeferred();
      if (claims.length) await fileOf(claims.length - 1);
      const result = verify(files.map(({ digest }) => digest.digest('hex')));
      for (const { file } of files.splice(0)) await file.close();
      return result;
    },
    async end() {
      for (const { file } of files.splice(0)) await file.close().catch(() => {});
    },
  };
}

/** A disk that is nearly full takes a part of it without a word, and refuses the rest only when it is given that, too. */
async function writeAll(file: FileHandle, data: Uint8Array, offset: number): Promise<void> {
  for (let at = 0; at < data.length; ) {
    const { bytesWritten } = await file.write(data, at, data.length - at, offset + at);
    at += bytesWritten;
  }
}
