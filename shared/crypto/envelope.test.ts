/*
 * Seals values between two key pairs in bytes and a device whose key sits in a key store. Changed
 * envelopes, wrong keys and wrong senders have to open to null, while sealing to a bad key throws.
 * The last test shows where the functions for several devices differ: one bad key either fails the
 * whole call or only drops its device.
 */
import { webcrypto } from 'node:crypto';
import { expect, test } from 'vitest';
import { bytesToB64 } from './base64.ts';
import { generateWebCryptoDeviceKey, webCryptoDeviceKey } from './device-key.ts';
import {
  open,
  openJson,
  openWithKey,
  sealedBy,
  sealFileKey,
  sealForDevicesFrom,
  sealForDevicesFromKey,
  sealFrom,
  sealFromKey,
} from './envelope.ts';
import { newBoxKeys } from './signatures.ts';

const words = new TextEncoder().encode('for you alone');
const [ada, ben] = [newBoxKeys(), newBoxKeys()];
/**
 * Has the length of a key, so isPublicKey accepts it, but it is a point of low order.
 */
const zeros = bytesToB64(new Uint8Array(32));

async function phone() {
  const subtle = webcrypto.subtle as SubtleCrypto;
  const { privateKey, publicKey } = await generateWebCryptoDeviceKey(subtle);
  return webCryptoDeviceKey(privateKey, publicKey, subtle);
}

test('a value opens for its recipient, and for nobody once anything has changed', () => {
  const sealed = sealFrom(ada.secretKey, ben.publicKey, words);
  expect(open(sealed, ben.secretKey)).toEqual(words);
  expect(sealedBy(sealed, ada.publicKey)).toBe(true);
  // Each change is laid over the good envelope, so one field at a time is wrong. A `ct` of 3 bytes
  // is shorter than the box's tag, which makes libsodium throw; `open` turns that into null.
  const changes = [
    { v: 2 },
    { v: undefined },
    { epk: ben.publicKey },
    { epk: bytesToB64(new Uint8Array(31)) },
    { epk: zeros },
    { nonce: bytesToB64(new Uint8Array(23)) },
    { ct: 'AAAA' },
    { ct: 5 },
  ];
  for (const change of changes) expect(open({ ...sealed, ...change }, ben.secretKey)).toBeNull();
  expect(open(sealed, newBoxKeys().secretKey)).toBeNull();
  expect(open(null, ben.secretKey)).toBeNull();
});

test('a key in a key store and one in bytes seal for each other', async () => {
  const key = await phone();
  const toPhone = sealFrom(ada.secretKey, key.publicKey, words);
  expect(await openWithKey(toPhone, key, ada.publicKey)).toEqual(words);
  // The same envelope, refused by its `epk` before any shared key is derived.
  expect(await openWithKey(toPhone, key, ben.publicKey)).toBeNull();
  const fromPhone = await sealFromKey(key, ben.publicKey, words);
  expect(open(fromPhone, ben.secretKey)).toEqual(words);
  expect(sealedBy(fromPhone, key.publicKey)).toBe(true);
  await expect(sealFromKey(key, ben.publicKey, words, new Uint8Array(23))).rejects.toThrow('bad nonce');
  await expect(sealFromKey(key, 'AAAA', words)).rejects.toThrow('bad recipient key');
});

test('devices without a usable key are left out, or refused', async () => {
  const devices = [
    { id: 'ben', publicKey: ben.publicKey },
    { id: 'none', publicKey: 'not a key' },
  ];
  const weak = { id: 'weak', publicKey: zeros };
  const seals = sealForDevicesFrom(ada.secretKey, devices, { a: 1 });
  expect(Object.keys(seals)).toEqual(['ben']);
  expect(openJson(seals.ben, ben.secretKey)).toEqual({ a: 1 });
  // The filter drops "not a key" but lets the zeros through, and sealFrom then throws for all
  // devices.
  expect(() => sealForDevicesFrom(ada.secretKey, [...devices, weak], words)).toThrow('bad recipient key');
  expect(Object.keys(sealFileKey(ada.secretKey, [...devices, weak], words))).toEqual(['ben']);
  // The weak device comes first to show that its rejected promise doesn't keep the later ones from
  // being sealed.
  expect(Object.keys(await sealForDevicesFromKey(await phone(), [weak, ...devices], words))).toEqual(['ben']);
});
