/*
 * Turns each thing to seal into an entry and hands the entries to `sealedStream` with the system's
 * hasher.
 */
import { sealedStream } from '#shared/teammate/transfer/sealed-stream.ts';
import { entryOf, systemHasher } from './file-entries.ts';
import type { Sealing, Unsealed } from './send-out.ts';

/** In the thread that calls it. */
export function sealHere({ key, header, toSeal }: Unsealed): Sealing {
  return sealedStream(key, header, toSeal.map(entryOf), systemHasher);
}
