// Opens a sealed stream as it comes from the service, into files of the agent's own: their names are their numbers, in a folder
// that is there.
import { createHash, type Hash } from 'node:crypto';
import { type FileHandle, open } from 'node:fs/promises';
import { join } from 'node:path';
import { setImmediate } from 'node:timers/promises';
import { createFrameReader, type FrameReadResult } from '#shared/crypto/stream/frame-reader.ts';
import { giveBack, keepSpare } from '#shared/crypto/stream/give-back.ts';
import type { FetchBytes } from '../service-access.ts';
import { fetchParts, type WantedParts } from './fetch-parts.ts';

const PAUSE_BYTES = 512 * 1024;

export interface Incoming {
  key: Uint8Array;
  place: string;
  wanted: WantedParts;
}

/** Fails unless the whole stream is proven. */
export async function takeIn(
  { key, place, wanted }: Incoming,
  fetchBytes: FetchBytes,
  signal?: AbortSignal,
): Promise<FrameReadResult> {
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
  try {
    for await (const part of fetchParts(fetchBytes, wanted, signal)) {
      for (const piece of part) {
        const chunks = reader.push(piece);
        for (const { entry, offset, data } of chunks) {
          const { file, digest } = await fileOf(entry);
          await file.write(data, 0, data.length, offset);
          digest.update(data);
        }
        for (const { data } of chunks) keepSpare(data, spare);
        // Much may have come at once: whatever else the program does comes in between.
        since += piece.length;
        if (since < PAUSE_BYTES) continue;
        since = 0;
        await setImmediate();
      }
    }
    const { claims, verify } = reader.doneDeferred();
    if (claims.length) await fileOf(claims.length - 1);
    const result = verify(files.map(({ digest }) => digest.digest('hex')));
    for (const { file } of files) await file.close();
    files.length = 0;
    return result;
  } finally {
    for (const { file } of files) await file.close().catch(() => {});
  }
}
