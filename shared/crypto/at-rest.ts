// Small values sealed for keeping on a device: a nonce, then the sealed JSON of the value.
import { b64ToBytes, bytesToB64 } from './base64.ts';
import { naclSecretbox, SECRETBOX_KEY_BYTES, SECRETBOX_NONCE_BYTES } from './secretbox.ts';

export const AT_REST_KEY_BYTES = SECRETBOX_KEY_BYTES;

export function newAtRestKey(): string {
  return bytesToB64(crypto.getRandomValues(new Uint8Array(AT_REST_KEY_BYTES)));
}

/** Fails with "BAD_KEY" when the key has another length. */
export function sealAtRest(key: string, value: unknown): Uint8Array<ArrayBuffer> {
  const secret = b64ToBytes(key);
  if (secret?.length !== AT_REST_KEY_BYTES) throw new Error('BAD_KEY');
  const nonce = crypto.getRandomValues(new Uint8Array(SECRETBOX_NONCE_BYTES));
  const plain = new TextEncoder().encode(JSON.stringify(value));
  const sealed = naclSecretbox.seal(plain, nonce, secret);
  secret.fill(0);
  plain.fill(0);
  const bytes = new Uint8Array(nonce.length + sealed.length);
  bytes.set(nonce);
  bytes.set(sealed, nonce.length);
  return bytes;
}

/** Null for what doesn't open under the key or holds no JSON. */
export function openAtRest(key: string, bytes: Uint8Array | null | undefined): unknown {
  const secret = b64ToBytes(key);
  if (!secret || !bytes || bytes.length <= SECRETBOX_NONCE_BYTES) return null;
  const nonce = bytes.subarray(0, SECRETBOX_NONCE_BYTES);
  const plain = naclSecretbox.open(bytes.subarray(SECRETBOX_NONCE_BYTES), nonce, secret);
  secret.fill(0);
  if (!plain) return null;
  try {
    return JSON.parse(new TextDecoder().decode(plain));
  } catch {
    return null;
  } finally {
    plain.fill(0);
  }
}
