// The key of a sealed stream. One key seals one stream: a second stream under it would repeat its nonces.
import { hmacSha512, sha256Hex } from '../digests.ts';
import { SECRETBOX_NONCE_BYTES } from '../secretbox.ts';
import { COMMITMENT_LEN, PREFIX_LEN } from './format.ts';
import { FrameError } from './frame-error.ts';

export const STREAM_KEY_BYTES = 32;

export function newFileKey(): Uint8Array<ArrayBuffer> {
  return crypto.getRandomValues(new Uint8Array(STREAM_KEY_BYTES));
}

export function newPrefix(): Uint8Array<ArrayBuffer> {
  return crypto.getRandomValues(new Uint8Array(PREFIX_LEN));
}

/** Fails when a stream of this process has had the key before. */
export function claimKey(key: Uint8Array): void {
  const id = sha256Hex(key);
  if (usedKeys.has(id)) {
    throw new FrameError(
      'key-reuse',
      'a stream key seals one stream; take a fresh key (newFileKey) to resend or resume',
    );
  }
  const [oldest] = usedKeys;
  if (usedKeys.size >= USED_MAX && oldest) usedKeys.delete(oldest);
  usedKeys.add(id);
}

/** Ties a stream to its key, so that a wrong key is known before any frame is opened. */
export function keyCommitment(key: Uint8Array, prefix: Uint8Array): Uint8Array {
  const message = new Uint8Array(COMMITMENT_LABEL.length + prefix.length);
  message.set(COMMITMENT_LABEL);
  message.set(prefix, COMMITMENT_LABEL.length);
  return hmacSha512(key, message).slice(0, COMMITMENT_LEN);
}

export function frameNonce(prefix: Uint8Array, index: number): Uint8Array<ArrayBuffer> {
  const nonce = new Uint8Array(SECRETBOX_NONCE_BYTES);
  nonce.set(prefix);
  new DataView(nonce.buffer).setBigUint64(PREFIX_LEN, BigInt(index));
  return nonce;
}

const USED_MAX = 4096;
const usedKeys = new Set<string>();
const COMMITMENT_LABEL = new TextEncoder().encode('lx-frames-commit');
