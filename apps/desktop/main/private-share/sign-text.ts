import { bytesToB64 } from '#shared/crypto/base64.ts';
import { signBytes } from '#shared/crypto/signatures.ts';

/** Signatures as text, the form in which comments carry them. */
export function signText(secretKey: string): (bytes: Uint8Array) => string {
  return (bytes) => bytesToB64(signBytes(secretKey, bytes));
}
