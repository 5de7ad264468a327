// What two devices of one person know by their keys alone. Whoever listens in the network learns neither who they are nor
// that two of them belong together.
import { createHmac, timingSafeEqual } from 'node:crypto';
import { b64ToBytes } from '#shared/crypto/base64.ts';
import type { SealTarget } from '#shared/crypto/envelope.ts';
import { sodium } from '#shared/crypto/sodium.ts';

export interface Pair extends SealTarget {
  secret: Uint8Array;
}

/** A device whose key is none is left out. */
export function pairsWith(devices: readonly SealTarget[], ownSecretKey: string): Pair[] {
  const own = b64ToBytes(ownSecretKey)!;
  return devices.flatMap((device) => {
    try {
      return [{ ...device, secret: sodium.crypto_box_beforenm(b64ToBytes(device.publicKey)!, own) }];
    } catch {
      return [];
    }
  });
}

/** Only the two can make it. `by` is the public key of the one that does: nobody can send it back to them. */
export function proof({ secret }: Pair, what: string, by: string, ...said: (string | number)[]): Buffer {
  return createHmac('sha256', secret)
    .update(['lx-nearby', what, by, ...said].join('\n'))
    .digest();
}

export function isProof(given: unknown, expected: Buffer): boolean {
  const bytes = typeof given === 'string' ? Buffer.from(given, 'base64') : Buffer.alloc(0);
  return bytes.length === expected.length && timingSafeEqual(bytes, expected);
}
