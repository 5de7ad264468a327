// One sealed stream on its way to the service. What it is made of is plain, so that any thread can seal it and another one
// send it: no cipher is loaded here.
import type { FrameHeader } from '#shared/crypto/stream/format.ts';
import type { SealedStream } from '#shared/teammate/transfer/sealed-stream.ts';
import { type Upload, type UploadLine, uploadParts } from '#shared/teammate/transfer/upload-parts.ts';
import type { ToSeal } from './file-entries.ts';

export interface Unsealed {
  key: Uint8Array;
  header: FrameHeader;
  toSeal: readonly ToSeal[];
}

export type Sealing = Pick<SealedStream, 'read' | 'reuse' | 'digests'>;

export type Outgoing = Unsealed & Omit<Upload, 'parts' | 'reuse'>;

/** Answers the digests of what was sealed. */
export async function sendOut(
  { key, header, toSeal, ...upload }: Outgoing,
  line: UploadLine,
  seal: (stream: Unsealed) => Sealing,
): Promise<string[]> {
  const { read, reuse, digests } = seal({ key, header, toSeal });
  await uploadParts({ ...upload, parts: read(), reuse }, line);
  return digests;
}
