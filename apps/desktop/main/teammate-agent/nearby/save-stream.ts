// Takes in a sealed file as it comes over a line. It gets its name among the downloads once all of it is proven.
import { randomUUID } from 'node:crypto';
import { mkdir, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { alone } from '#shared/crypto/stream/give-back.ts';
import { sanitizeFileName } from '#shared/crypto/stream/safe-file-name.ts';
import { freeName } from '../../workspace/free-name.ts';
import { openApart } from '../carrying/apart.ts';
import { landsAt } from '../receiving/into-downloads.ts';
import { takeIn } from '../receiving/take-in.ts';

/** A line gives little at a time, and each message to a thread costs the same. */
const ENOUGH_BYTES = 1024 * 1024;

/** Answers where it lies. */
export async function saveStream(
  bytes: AsyncIterable<Uint8Array>,
  key: Uint8Array,
  { place, downloads }: { place: string; downloads: string },
): Promise<string> {
  const arriving = join(place, randomUUID());
  await mkdir(arriving);
  try {
    const { manifest } = await takeIn(gathered(bytes), openApart({ key, place: arriving }));
    await mkdir(downloads, { recursive: true });
    const wanted = sanitizeFileName(manifest.entries[0]!.name);
    const name = await freeName(
      wanted,
      'paren',
      Date.now,
      async (one) => !(await landsAt(join(arriving, '0'), join(downloads, one))),
    );
    return join(downloads, name);
  } finally {
    await rm(arriving, { recursive: true, force: true });
  }
}

async function* gathered(bytes: AsyncIterable<Uint8Array>): AsyncGenerator<Uint8Array[]> {
  let pieces: Uint8Array[] = [];
  let length = 0;
  for await (const piece of bytes) {
    length += piece.length;
    pieces.push(alone(piece));
    if (length < ENOUGH_BYTES) continue;
    yield pieces;
    pieces = [];
    length = 0;
  }
  yield pieces;
}
