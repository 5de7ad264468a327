// A device's key in a form that fits into a link.
import { b64ToBytes, toBase64Url } from '../../crypto/base64.ts';
import { sha256Bytes } from '../../crypto/digests.ts';

/** Empty for what is no key. */
export function keyFingerprint(publicKey: string): string {
  const key = b64ToBytes(publicKey);
  return key ? toBase64Url(sha256Bytes(key)) : '';
}

export function fingerprintMatches(fingerprint: string, publicKey: string): boolean {
  const real = keyFingerprint(publicKey);
  return real !== '' && real === fingerprint;
}
