// How much sealing and opening cost beside the cipher alone.
import { createHash } from 'node:crypto';
import type { Hasher } from '#shared/crypto/digests.ts';
import { sodium } from '#shared/crypto/sodium.ts';
import { createFrameReader } from '#shared/crypto/stream/frame-reader.ts';
import { createFrameWriter } from '#shared/crypto/stream/frame-writer.ts';
import { newFileKey } from '#shared/crypto/stream/stream-keys.ts';
import type { Figures, Measure } from '#shared/measure.ts';

const MIB = 1_048_576;
/**
 * 1024 pieces of 1 MiB make the 1 GiB of the names below.
 */
const PIECES = 1024;
const file = { f: 2, kind: 'file', name: 'film', type: '' } as const;
const piece = new Uint8Array(MIB).fill(7);

export const measures: Measure[] = [
  { name: 'Sealing 1 GiB, with its digest (ms)', run: sealing },
  { name: 'Opening 1 GiB, its digest left for later (ms)', run: opening },
  { name: 'Memory while 1 GiB is sealed and opened (MiB)', run: memory },
];

async function sealing(): Promise<Figures> {
  const writer = createFrameWriter(newFileKey(), file, { hasher: nodeHasher });
  return beside(
    () => writer.push(piece),
    () => writer.final(),
    () => sodium.crypto_secretbox_easy(piece, new Uint8Array(24), new Uint8Array(32)),
  );
}

/**
 * Each round seals a piece outside the measured time, then measures only how the reader takes its
 * parts. With the last piece come the writer's final parts, so the reader has the whole stream
 * before `doneDeferred` is called.
 */
async function opening(): Promise<Figures> {
  const [key, nonce] = [newFileKey(), new Uint8Array(24)];
  const writer = createFrameWriter(key, file, { hasher: nodeHasher });
  const reader = createFrameReader(key, { deferHash: true });
  // Sealed once and opened anew in each round, as the bare cipher's share.
  const sealed = sodium.crypto_secretbox_easy(piece, nonce, key);
  let parts: Uint8Array[] = [];
  return beside(
    () => {
      for (const part of parts) reader.push(part);
    },
    () => reader.doneDeferred(),
    () => sodium.crypto_secretbox_open_easy(sealed, nonce, key),
    (isLast) => {
      parts = [...writer.push(piece), ...(isLast ? writer.final() : [])];
    },
  );
}

/**
 * Each sealed part goes straight to the reader and is not collected here, so the peak shows what
 * writer and reader hold. From 300 MiB before to a peak of 340, `ours` is 40.
 */
async function memory(): Promise<Figures> {
  const key = newFileKey();
  const writer = createFrameWriter(key, file, { hasher: nodeHasher });
  const reader = createFrameReader(key, { deferHash: true });
  globalThis.gc?.();
  const before = process.memoryUsage().rss;
  let most = before;
  for (let index = 0; index < PIECES; index++) {
    for (const part of writer.push(piece)) reader.push(part);
    most = Math.max(most, process.memoryUsage().rss);
  }
  return { ours: (most - before) / MIB, reference: 1, aim: { under: 128 } };
}

/** Both in turns, so that whatever else the machine does meets them alike. */
function beside(
  ours: () => unknown,
  end: () => unknown,
  bare: () => unknown,
  prepare: (isLast: boolean) => void = () => {},
): Figures {
  const spent = { ours: 0, reference: 0 };
  const time = (whose: keyof typeof spent, work: () => unknown) => {
    const started = performance.now();
    work();
    spent[whose] += performance.now() - started;
  };
  for (let index = 0; index < PIECES; index++) {
    // Runs outside `time`, so its work counts for neither side. It hears of the last piece at
    // index 1023.
    prepare(index === PIECES - 1);
    time('ours', ours);
    time('reference', bare);
  }
  // Finishing counts for `ours` alone, as the bare cipher has nothing to finish.
  time('ours', end);
  return { ...spent, aim: { times: 1.25 }, note: 'the cipher alone is the reference' };
}

/**
 * Passed on as a function, not as a hasher: a Node hash can't be used again after its digest, so
 * each stream needs a fresh one.
 */
function nodeHasher(): Hasher {
  const hash = createHash('sha256');
  return { update: (bytes) => void hash.update(bytes), digest: () => hash.digest() };
}
