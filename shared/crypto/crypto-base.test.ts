// The primitives against Node's own, so that what is sealed here opens anywhere.
import { createHash, createHmac, webcrypto } from 'node:crypto';
import { expect, test } from 'vitest';
import { newAtRestKey, openAtRest, sealAtRest } from './at-rest.ts';
import { b64ToBytes } from './base64.ts';
import { generateWebCryptoDeviceKey, webCryptoDeviceKey } from './device-key.ts';
import { hmacSha512, sha256Js } from './digests.ts';
import { naclSecretbox } from './secretbox.ts';
import { newBoxKeys, newSigningKeys, signBytes, verifySignature } from './signatures.ts';
import { sodium } from './sodium.ts';

/**
 * The values don't depend on the length, so a longer array begins with the shorter one and the
 * same call rebuilds the same key or message.
 */
const bytes = (length: number) => Uint8Array.from({ length }, (_, at) => (at * 31 + 7) % 251);

test('a digest is the same however its bytes arrive, and is given once', () => {
  // SHA-256 pads by at least 9 bytes to blocks of 64: 55 still fits in one block, 56 needs a
  // second, and 119 and 120 are the same edge one block later.
  for (const length of [0, 1, 55, 56, 63, 64, 119, 120, 5000]) {
    const hasher = sha256Js();
    const all = bytes(length);
    // Pieces of 13 bytes rarely end on a block's edge, so the state has to carry part of a block
    // over. With length 0 there is no update at all.
    for (let at = 0; at < length; at += 13) hasher.update(all.subarray(at, at + 13));
    expect(Buffer.from(hasher.digest()).toString('hex')).toBe(createHash('sha256').update(all).digest('hex'));
    expect(() => hasher.update(all)).toThrow('teammate-sha256: update after digest');
    expect(() => hasher.digest()).toThrow('teammate-sha256: digest twice');
  }
});

test('a keyed digest takes a key of any length', () => {
  // Blocks of HMAC-SHA-512 have 128 bytes: shorter keys are filled up with zeros, one of 128 is
  // used as it is, and one of 131 is hashed first.
  for (const length of [0, 4, 128, 131]) {
    const expected = createHmac('sha512', bytes(length)).update('What do ya want?').digest();
    expect(Buffer.from(hmacSha512(bytes(length), Buffer.from('What do ya want?')))).toEqual(expected);
  }
});

test('a box agrees with the library, refuses every change and leaves no plaintext in its memory', () => {
  const [key, nonce] = [bytes(32), bytes(24)];
  for (const length of [0, 1, 16, 100_000, 3_000_000, 50]) {
    const plain = bytes(length);
    const sealed = naclSecretbox.seal(plain, nonce, key);
    expect(Buffer.compare(sealed, sodium.crypto_secretbox_easy(plain, nonce, key))).toBe(0);
    // No length here is 3, so a box that fails to open compares as unequal.
    expect(Buffer.compare(naclSecretbox.open(sealed, nonce, key) ?? bytes(3), plain)).toBe(0);
    // A sealed box is 16 bytes longer than its plaintext, so even length 0 leaves a byte to flip,
    // at index 8.
    sealed[length >> 1] = (sealed[length >> 1] ?? 0) ^ 1;
    expect(naclSecretbox.open(sealed, nonce, key)).toBeNull();
  }
  const secret = Buffer.from('a very particular sentence that nobody else writes');
  naclSecretbox.open(naclSecretbox.seal(secret, nonce, key), nonce, key);
  // This is the whole memory in which libsodium works, so a copy left anywhere in it would be
  // found.
  const { HEAPU8 } = (sodium as unknown as { libsodium: { HEAPU8: Uint8Array } }).libsodium;
  expect(Buffer.from(HEAPU8.buffer).indexOf(secret)).toBe(-1);
});

test('a key that never leaves the key store agrees with one in bytes', async () => {
  const kept = await generateWebCryptoDeviceKey(webcrypto.subtle as SubtleCrypto);
  const other = newBoxKeys();
  const device = webCryptoDeviceKey(kept.privateKey, kept.publicKey, webcrypto.subtle as SubtleCrypto);
  // The library does X25519 and HSalsa20 in one call; the device key takes the first step in
  // WebCrypto and the second in nativeDeviceKey.
  const theirs = sodium.crypto_box_beforenm(
    b64ToBytes(kept.publicKey) as Uint8Array,
    b64ToBytes(other.secretKey) as Uint8Array,
  );
  expect(await device.deriveShared(other.publicKey)).toEqual(theirs);
});

test('a value at rest opens under its key alone', () => {
  const key = newAtRestKey();
  const sealed = sealAtRest(key, { name: 'Zoë', list: [1, null] });
  expect(openAtRest(key, sealed)).toEqual({ name: 'Zoë', list: [1, null] });
  expect(openAtRest(newAtRestKey(), sealed)).toBeNull();
  // 24 bytes are the nonce alone, with nothing sealed after it.
  expect(openAtRest(key, sealed.subarray(0, 24))).toBeNull();
  // Good base64, but of 3 bytes only, so the length check is what refuses it.
  expect(() => sealAtRest('AAAA', 1)).toThrow('BAD_KEY');
});

test('a signature holds for its key and its bytes', () => {
  const keys = newSigningKeys();
  const signature = signBytes(keys.secretKey, bytes(10));
  expect(verifySignature(keys.publicKey, bytes(10), signature)).toBe(true);
  expect(verifySignature(keys.publicKey, bytes(11), signature)).toBe(false);
  expect(verifySignature(newSigningKeys().publicKey, bytes(10), signature)).toBe(false);
  expect(verifySignature('?', bytes(10), 'AAAA')).toBe(false);
});
