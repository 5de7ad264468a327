// Ed25519 signatures, with keys as base64 text.
import { b64ToBytes, bytesToB64 } from './base64.ts';
import { sodium } from './sodium.ts';

/** Fails when the key is none. */
export function signBytes(secretKey: string, bytes: Uint8Array): Uint8Array {
  // Decoding makes an array of its own, which is what lets it be wiped below.
  const key = b64ToBytes(secretKey);
  // When decoding gives no array, `key?.length` is undefined and equals no number, so unreadable
  // text and a wrong length fail alike.
  if (key?.length !== sodium.crypto_sign_SECRETKEYBYTES) throw new Error('teammate-crypto: bad signing key');
  try {
    return sodium.crypto_sign_detached(bytes, key);
  } finally {
    key.fill(0);
  }
}

/** Never fails: whatever is malformed doesn't verify. */
export function verifySignature(
  publicKey: unknown,
  bytes: Uint8Array,
  signature: string | Uint8Array,
): boolean {
  const key = b64ToBytes(publicKey);
  const signed = typeof signature === 'string' ? b64ToBytes(signature) : signature;
  // libsodium throws on a key or signature of the wrong length, so both lengths are tested before
  // it is called.
  if (key?.length !== sodium.crypto_sign_PUBLICKEYBYTES || signed?.length !== sodium.crypto_sign_BYTES)
    return false;
  return sodium.crypto_sign_verify_detached(signed, bytes, key);
}

export interface KeyPair {
  publicKey: string;
  secretKey: string;
}

export function newSigningKeys(): KeyPair {
  return asText(sodium.crypto_sign_keypair());
}

/** X25519, for sealing values to a device. */
export function newBoxKeys(): KeyPair {
  return asText(sodium.crypto_box_keypair());
}

/**
 * The private key is encoded before its raw bytes are zeroed; in the other order the text would
 * hold only zeros.
 */
function asText(pair: { publicKey: Uint8Array; privateKey: Uint8Array }): KeyPair {
  const keys = { publicKey: bytesToB64(pair.publicKey), secretKey: bytesToB64(pair.privateKey) };
  pair.privateKey.fill(0);
  return keys;
}
