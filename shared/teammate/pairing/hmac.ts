/*
 * Tags a message under a key with two nested SHA-256 passes, each starting with a masked 64-byte
 * key block.
 */
import { sha256Js } from '../../crypto/digests.ts';

const BLOCK_BYTES = 64;

/** HMAC-SHA-256, without waiting. The key may have any length. */
export function pairHmacSha256(key: Uint8Array, message: Uint8Array): Uint8Array {
  const block = new Uint8Array(BLOCK_BYTES);
  // A 65-byte key would make set throw, so its 32-byte digest goes in; zeros fill the rest.
  block.set(key.length > BLOCK_BYTES ? digest(key) : key);
  const inner = digest(
    block.map((byte) => byte ^ 0x36),
    message,
  );
  return digest(
    block.map((byte) => byte ^ 0x5c),
    inner,
  );
}

function digest(...pieces: Uint8Array[]): Uint8Array {
  const hasher = sha256Js();
  for (const piece of pieces) hasher.update(piece);
  return hasher.digest();
}
