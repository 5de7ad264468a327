import { b64ToBytes } from '#shared/crypto/base64.ts';
import { sha256Bytes } from '#shared/crypto/digests.ts';

const GROUPS = 6;
const GROUP_BYTES = 5;

/** A key in a form that two people can read to each other: six groups of five digits. Empty for what is no key. */
export function safetyCode(publicKey: string): string {
  const key = b64ToBytes(publicKey);
  if (!key) return '';
  const digest = sha256Bytes(key);
  return Array.from({ length: GROUPS }, (_, group) => {
    const bytes = digest.subarray(group * GROUP_BYTES, (group + 1) * GROUP_BYTES);
    const number = bytes.reduce((sum, byte) => sum * 256 + byte, 0);
    return String(number % 100_000).padStart(5, '0');
  }).join(' ');
}
