// One sealed stream on its way to the service. What it is made of is plain, so that any thread can send it.
import type { FrameHeader } from '#shared/crypto/stream/format.ts';
import { sealedStream } from '#shared/teammate/transfer/sealed-stream.ts';
import { type Upload, type UploadLine, uploadParts } from '#shared/teammate/transfer/upload-parts.ts';
import { entryOf, systemHasher, type ToSeal } from './file-entries.ts';

export interface Outgoing extends Omit<Upload, 'parts' | 'reuse'> {
  key: Uint8Array;
  header: FrameHeader;
  toSeal: readonly ToSeal[];
}

/** Answers the digests of what was sealed. */
export async function sendOut(
  { key, header, toSeal, ...upload }: Outgoing,
  line: UploadLine,
): Promise<string[]> {
  const { read, reuse, digests } = sealedStream(key, header, toSeal.map(entryOf), systemHasher);
  await uploadParts({ ...upload, parts: read(), reuse }, line);
  return digests;
}
