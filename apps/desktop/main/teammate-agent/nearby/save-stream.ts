// Takes in a sealed file as it comes over a line. It gets its name among the downloads once all of it is proven.
import { createHash, randomUUID } from 'node:crypto';
import { mkdir, open, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { createFrameReader } from '#shared/crypto/stream/frame-reader.ts';
import { sanitizeFileName } from '#shared/crypto/stream/safe-file-name.ts';
import { freeName } from '../../workspace/free-name.ts';
import { landsAt } from '../receiving/into-downloads.ts';

/** Answers where it lies. */
export async function saveStream(
  bytes: AsyncIterable<Uint8Array>,
  key: Uint8Array,
  { place, downloads }: { place: string; downloads: string },
): Promise<string> {
  const arriving = join(place, randomUUID());
  const file = await open(arriving, 'wx');
  try {
    const reader = createFrameReader(key, { deferHash: true });
    const digest = createHash('sha256');
    for await (const piece of bytes) {
      // The reader keeps what it is given, and the socket may use its memory again.
      for (const { data, offset } of reader.push(Uint8Array.from(piece))) {
        await file.write(data, 0, data.length, offset);
        digest.update(data);
      }
    }
    const { manifest } = reader.doneDeferred().verify([digest.digest('hex')]);
    await file.close();
    await mkdir(downloads, { recursive: true });
    const wanted = sanitizeFileName(manifest.entries[0]!.name);
    const name = await freeName(
      wanted,
      'paren',
      Date.now,
      async (one) => !(await landsAt(arriving, join(downloads, one))),
    );
    return join(downloads, name);
  } finally {
    await file.close().catch(() => {});
    await rm(arriving, { force: true });
  }
}
