// Opens a sealed stream as it comes, into files of the agent's own: their names are their numbers, in a folder that is there.
import { createHash, type Hash } from 'node:crypto';
import { type FileHandle, open } from 'node:fs/promises';
import { join } from 'node:path';
import { setImmediate } from 'node:timers/promises';
import { createFrameReader, type FrameReadResult } from '#shared/crypto/stream/frame-reader.ts';
import { giveBack, keepSpare } from '#shared/crypto/stream/give-back.ts';

const PAUSE_BYTES = 512 * 1024;

export interface Sealed {
  key: Uint8Array;
  /** The folder. */
  place: string;
}

export interface Opening {
  /** What comes next, in arrays with their memory to themselves. It is done with one before it gets another. */
  take(pieces: readonly Uint8Array[]): Promise<void>;
  /** Fails unless the whole stream has come. */
  prove(): Promise<FrameReadResult>;
  end(): Promise<void>;
}

/** Fails unless the whole stream is proven. */
export async function takeIn(
  parts: AsyncIterable<readonly Uint8Array[]>,
  opening: Opening,
): Promise<FrameReadResult> {
  let taking = Promise.resolve();
  try {
    for await (const part of parts) {
      await taking;
      taking = opening.take(part);
      // Heard when the next one is here.
      taking.catch(() => {});
    }
    await taking;
    return await opening.prove();
  } finally {
    await taking.catch(() => {});
    await opening.end();
  }
}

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
          const writing = file.write(data, 0, data.length, offset);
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
