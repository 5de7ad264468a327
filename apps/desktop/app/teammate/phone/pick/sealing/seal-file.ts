// Seals one file of a photo link. It takes seconds for a film, so the page has it done by a worker.
import { sha256Bytes } from '#shared/crypto/digests.ts';
import { sealLinkFile } from '#shared/crypto/link/link-file.ts';

export interface FileToSeal {
  key: Uint8Array;
  index: number;
  name: string;
  type: string;
  /** How many photos the link has; for previews. */
  of?: number;
  bytes: Uint8Array<ArrayBuffer> | Blob;
}

export interface SealedFile {
  body: Blob;
  /** Of exactly these bytes, in hexadecimal digits. */
  sha256: string;
}

export type SealFile = (file: FileToSeal) => Promise<SealedFile>;

export async function sealFile({ key, index, bytes, ...about }: FileToSeal): Promise<SealedFile> {
  const plain = bytes instanceof Blob ? new Uint8Array(await bytes.arrayBuffer()) : bytes;
  const sealed = sealLinkFile(key, index, about, plain);
  return { body: new Blob([sealed]), sha256: await sha256Hex(sealed) };
}

/** Browsers compute it faster than we do, where they let the page. */
export async function sha256Hex(bytes: Uint8Array<ArrayBuffer>): Promise<string> {
  const digest = globalThis.crypto?.subtle
    ? new Uint8Array(await crypto.subtle.digest('SHA-256', bytes))
    : sha256Bytes(bytes);
  return Array.from(digest, (byte) => byte.toString(16).padStart(2, '0')).join('');
}
