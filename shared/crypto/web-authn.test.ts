/*
 * Builds passkey registrations and signed unlocks by hand and checks what the parsers and the
 * unlock check accept or refuse. One P-256 key pair, made anew for each run, serves throughout:
 * its public half appears both as `spki` and inside the hex of `COSE`, and its private half signs
 * the unlocks. Refused cases are mostly small changes to an input that is accepted elsewhere in
 * the same test, so the change itself must be the cause.
 */
import { createHash, generateKeyPairSync, sign } from 'node:crypto';
import { expect, test } from 'vitest';
import { isUnlockedFor, uvMessage, uvRef } from '../teammate/chain/unlock.ts';
import type { UvProof } from '../teammate/records/offers.ts';
import { bytesToB64 } from './base64.ts';
import { Reader, spkiFromCose } from './cose-key.ts';
import { credentialIn, spkiFromAttestationObject } from './web-authn.ts';

const sha256 = (data: string | Uint8Array) => createHash('sha256').update(data).digest();
/**
 * The spaces have to go first, because Node stops reading hex at the first character that isn't a
 * digit of it.
 */
const bytes = (hex: string) => Uint8Array.from(Buffer.from(hex.replaceAll(' ', ''), 'hex'));
const cbor = (hex: string) => new Reader(bytes(hex)).item();

const { publicKey, privateKey } = generateKeyPairSync('ec', { namedCurve: 'P-256' });
const { x, y } = publicKey.export({ format: 'jwk' });
const spki = Uint8Array.from(publicKey.export({ format: 'der', type: 'spki' }));
const hexOf = (number: string) => Buffer.from(number, 'base64url').toString('hex');
const COSE = `a5 01 02 03 26 20 01 21 58 20 ${hexOf(x!)} 22 58 20 ${hexOf(y!)}`;

/**
 * The fields before the id add up to the offsets the parser uses: 32 bytes of hash, 1 of flags, 4
 * of counter and 16 more make 53, where the id's length stands, and the id starts at 55. The id is
 * four bytes whatever `idLength` claims.
 */
function attestation({ flags = '45', idLength = '0004', key = COSE } = {}): Uint8Array {
  const data = bytes(
    `${sha256('app.test').toString('hex')} ${flags} 00000000 ${'00'.repeat(16)} ${idLength} 01020304 ${key}`,
  );
  // Worked out anew each time, so a changed key still sits in a well-formed object and the refusal
  // comes from the key, not from the wrapping.
  const length = data.length.toString(16).padStart(4, '0');
  return bytes(
    `a3 63 666d74 64 6e6f6e65 67 61747453746d74 a0 68 6175746844617461 59 ${length} ${Buffer.from(data).toString('hex')}`,
  );
}

test('a new passkey’s public key is read, and nothing that isn’t one', () => {
  expect(spkiFromAttestationObject(attestation())).toEqual(spki);
  const made = credentialIn(attestation())!;
  expect([[...made.id], made.isFor('app.test'), made.isFor('other.test')]).toEqual([[1, 2, 3, 4], true, false]);
  // 0x41 lacks the bit 0x04 for a verified person. The credential can still be read, but it holds
  // for nobody.
  expect(credentialIn(attestation({ flags: '41' }))!.isFor('app.test')).toBe(false);
  // Flags 05 lack the credential bit 0x40. A length of 0fff puts the key at 55 + 4095 = 4150, past
  // the end, and with no key at all it would start at 59, exactly where the data ends.
  for (const bad of [
    { flags: '05' },
    { idLength: '0fff' },
    { key: COSE.replace('03 26', '03 27') },
    { key: '' },
  ]) {
    expect(spkiFromAttestationObject(attestation(bad)), JSON.stringify(bad)).toBeNull();
  }
  // A coordinate with an extra zero in front is the same number, but is refused for its 33 bytes.
  expect(spkiFromCose(bytes(COSE.replace('21 58 20', '21 58 21 00')))).toBeNull();
  expect(spkiFromAttestationObject(bytes('ff'))).toBeNull();
});

test('CBOR is read within limits', () => {
  expect(cbor('83 01 38 63 f6')).toEqual([1, -100, null]);
  expect(cbor('a1 61 61 1a ffffffff')).toEqual(new Map([['a', 4294967295]]));
  expect(cbor(`${'81'.repeat(16)} 01`)).toBeDefined();
  expect(cbor(`99 0100 ${'00'.repeat(256)}`)).toHaveLength(256);
  // All keys here are the same zero, so 64 pairs also show that a repeated key isn't refused.
  const pairs = (count: number) => `b8 ${count.toString(16)} ${'00'.repeat(count * 2)}`;
  expect(cbor(pairs(64))).toBeDefined();
  for (const [hex, message] of [
    [`${'81'.repeat(17)} 01`, 'deep'],
    [`99 0101 ${'00'.repeat(257)}`, 'big'],
    [pairs(65), 'big'],
    ['1b 0000000000000001', 'length'],
    ['5f', 'length'],
    ['44 0102', 'short'],
    ['', 'short'],
    ['c0 01', 'type'],
    ['f7', 'simple'],
    ['f9 0000', 'simple'],
  ] as const) {
    expect(() => cbor(hex), hex).toThrow(`cbor: ${message}`);
  }
});

test('an unlock is good for its choice on its device, and for nothing else', async () => {
  // The refs stand in the other order than in the claim below and are still accepted, so their
  // order doesn't matter.
  const chosen = { askId: 'ask', targetId: 'target', refs: ['b', 'a'] };
  const unlocked = (change: { origin?: string; flags?: string; at?: string } = {}): UvProof => {
    const at = change.at ?? new Date().toISOString();
    const claim = { askId: 'ask', targetId: 'target', ref: uvRef(['a', 'b']), nonce: 'n', at };
    // The challenge is the hash of the claim, which ties the signature to each of its values:
    // changing the nonce afterwards breaks the proof.
    const challenge = sha256(uvMessage(claim)).toString('base64url');
    const origin = change.origin ?? 'https://app.test';
    const said = Buffer.from(JSON.stringify({ type: 'webauthn.get', challenge, origin, crossOrigin: false }));
    const data = bytes(`${sha256('app.test').toString('hex')} ${change.flags ?? '05'} 00000001`);
    // Node gives DER, in which a number with its top bit set gets a zero byte in front.
    const sig = sign('sha256', Buffer.concat([data, sha256(said)]), privateKey);
    return {
      claim,
      sig: bytesToB64(sig),
      authenticatorData: bytesToB64(data),
      clientDataJSON: bytesToB64(said),
    };
  };
  const key = { alg: 'webauthn', pk: bytesToB64(spki), credId: 'c', rpId: 'app.test' } as const;
  // Signatures differ in length.
  for (let time = 0; time < 40; time++) expect(await isUnlockedFor(key, unlocked(), chosen)).toBe(true);
  const refused: [string, UvProof, object?][] = [
    ['another choice', unlocked(), { ...chosen, refs: ['a'] }],
    ['another site', unlocked({ origin: 'https://evil.test' })],
    ['nobody was recognised', unlocked({ flags: '01' })],
    ['long ago', unlocked({ at: '2020-01-01T00:00:00.000Z' })],
    ['another time', { ...unlocked(), claim: { ...unlocked().claim, nonce: 'm' } }],
    ['no signature', { ...unlocked(), sig: '' }],
  ];
  for (const [why, proof, choice] of refused) {
    expect(await isUnlockedFor(key, proof, { ...chosen, ...choice }), why).toBe(false);
  }
});
