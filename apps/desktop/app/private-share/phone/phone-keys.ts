// This phone's two key pairs. Their private halves never come into the page: the phone's program holds them, or the key
// store of the browser does.
import { b64ToBytes, bytesToB64 } from '#shared/crypto/base64.ts';
import {
  type DeviceKey,
  generateWebCryptoDeviceKey,
  hasX25519WebCrypto,
  nativeDeviceKey,
  webCryptoDeviceKey,
} from '#shared/crypto/device-key.ts';
import { hasNativeCap, nativeCall } from '../../core/phone/bridge.ts';
import { shellPlatform } from '../../core/phone/share-and-touch.ts';
import { changeRecord, readRecord } from './database.ts';

/**
 * Callers use `deviceKey` and `sign` alike for both kinds and needn't know where the private
 * halves lie.
 */
export interface PhoneKeys {
  kind: 'native' | 'webcrypto';
  /** X25519, in base64. */
  boxKey: string;
  /** Ed25519, in base64. */
  signKey: string;
  deviceKey: DeviceKey;
  sign(bytes: Uint8Array<ArrayBuffer>): Promise<Uint8Array>;
}

/**
 * `box` and `sign` are the private halves, kept as `CryptoKey` objects: IndexedDB can store these
 * as they are, without their bytes being exported.
 */
export interface StoredWebKeys {
  box: CryptoKey;
  boxKey: string;
  sign: CryptoKey;
  signKey: string;
}

/** What the phone's program must offer to hold the keys. */
export const NATIVE = ['privateKey.get', 'privateKey.create', 'privateKey.agree', 'privateKey.sign'] as const;

type KeyRecord = Pick<PhoneKeys, 'boxKey' | 'signKey'>;

export async function canHoldKeys(): Promise<boolean> {
  if (hasNativeKeys()) return true;
  // In the iOS program the browser's key store is no substitute, even if it knows both algorithms.
  if (shellPlatform() === 'ios') return false;
  if (!(await hasX25519WebCrypto(globalThis.crypto?.subtle))) return false;
  try {
    // Making a pair is the test for Ed25519: a browser without it throws. The pair is dropped.
    await newSigningPair();
    return true;
  } catch {
    return false;
  }
}

/** Makes keys for a person whom this phone meets for the first time. */
export async function loadPhoneKeys(userId: string): Promise<PhoneKeys> {
  // Keys held by the phone's program never touch the database. A null from `privateKey.get` means
  // that this person has none yet.
  if (hasNativeKeys()) {
    const { key } = await nativeCall<{ key: KeyRecord | null }>('privateKey.get', { userId });
    return nativeKeys(userId, key ?? (await nativeCall<KeyRecord>('privateKey.create', { userId })));
  }
  const place = `keys:${userId}`;
  const known = await readRecord<StoredWebKeys>('keys', place);
  if (known) return webKeys(known);
  // The keys are made before the transaction begins, because an IndexedDB transaction closes by
  // itself while other work is awaited. If another window has stored keys meanwhile, `made` is
  // dropped and theirs are used.
  const made = await createWebKeys();
  // Another window may have been faster: all use the same keys.
  return webKeys((await changeRecord<StoredWebKeys>('keys', place, (now) => (now ? undefined : made)))!);
}

export function nativeKeys(userId: string, { boxKey, signKey }: KeyRecord): PhoneKeys {
  return {
    kind: 'native',
    boxKey,
    signKey,
    deviceKey: nativeDeviceKey(boxKey, async (peer) => {
      // The page sends the other side's public key and gets the shared secret, not the private key
      // that it was computed with.
      const answer = await nativeCall<{ sharedBase64: string }>('privateKey.agree', { userId, peer });
      return decoded(answer.sharedBase64);
    }),
    async sign(bytes) {
      const data = bytesToB64(bytes);
      return decoded((await nativeCall<{ sigBase64: string }>('privateKey.sign', { userId, data })).sigBase64);
    },
  };
}

export function webKeys({ box, boxKey, sign, signKey }: StoredWebKeys): PhoneKeys {
  const { subtle } = crypto;
  return {
    kind: 'webcrypto',
    boxKey,
    signKey,
    deviceKey: webCryptoDeviceKey(box, boxKey, subtle),
    sign: async (bytes) => new Uint8Array(await subtle.sign('Ed25519', sign, bytes)),
  };
}

export async function createWebKeys(): Promise<StoredWebKeys> {
  const box = await generateWebCryptoDeviceKey(crypto.subtle);
  const sign = await newSigningPair();
  // Only the public half is exported; for the private one this call would fail.
  const signKey = new Uint8Array(await crypto.subtle.exportKey('raw', sign.publicKey));
  return { box: box.privateKey, boxKey: box.publicKey, sign: sign.privateKey, signKey: bytesToB64(signKey) };
}

/**
 * All four or none: with three of them, keys could be made that later can't sign or open.
 */
function hasNativeKeys(): boolean {
  return NATIVE.every(hasNativeCap);
}

async function newSigningPair(): Promise<CryptoKeyPair> {
  // `false` makes the private half unexportable. The public half can be exported regardless, which
  // `createWebKeys` relies on.
  return (await crypto.subtle.generateKey('Ed25519', false, ['sign', 'verify'])) as CryptoKeyPair;
}

/**
 * Turns an answer that isn't base64 into an error here, before it can pass for a secret or a
 * signature.
 */
function decoded(text: string): Uint8Array {
  const bytes = b64ToBytes(text);
  if (!bytes) throw new Error('The phone answered no key material.');
  return bytes;
}
