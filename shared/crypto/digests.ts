// SHA-256 and HMAC over libsodium, for places that have no digest of their own which takes its bytes piece by piece.
import { sodium } from './sodium.ts';

export interface Hasher {
  update(bytes: Uint8Array): void;
  /** The 32 bytes; a hasher gives them once. */
  digest(): Uint8Array;
}

export function sha256Js(): Hasher {
  const state = sodium.crypto_hash_sha256_init();
  let finished = false;
  return {
    update(bytes) {
      if (finished) throw new Error('teammate-sha256: update after digest');
      sodium.crypto_hash_sha256_update(state, bytes);
    },
    digest() {
      if (finished) throw new Error('teammate-sha256: digest twice');
      finished = true;
      return sodium.crypto_hash_sha256_final(state);
    },
  };
}

export function sha256Bytes(bytes: Uint8Array): Uint8Array {
  return sodium.crypto_hash_sha256(bytes);
}

/** As 64 lower-case hexadecimal digits, the form in which digests are written and compared. */
export function sha256Hex(bytes: Uint8Array): string {
  return sodium.to_hex(sha256Bytes(bytes));
}

export function sha512Bytes(bytes: Uint8Array): Uint8Array {
  return sodium.crypto_hash_sha512(bytes);
}

/** 64 bytes; the key may have any length. */
export function hmacSha512(key: Uint8Array, message: Uint8Array): Uint8Array {
  const state = sodium.crypto_auth_hmacsha512_init(key);
  sodium.crypto_auth_hmacsha512_update(state, message);
  return sodium.crypto_auth_hmacsha512_final(state);
}
