// The phone's program is played here: it holds the private keys and gives out none.
import { expect, test, vi } from 'vitest';
import { b64ToBytes, bytesToB64 } from '#shared/crypto/base64.ts';
import { openWithKey, sealFrom } from '#shared/crypto/envelope.ts';
import { newBoxKeys, newSigningKeys, signBytes, verifySignature } from '#shared/crypto/signatures.ts';
import { sodium } from '#shared/crypto/sodium.ts';
import { claimNativeBridge, disableNativeCaps } from '../../core/phone/bridge.ts';
import { canHoldKeys, loadPhoneKeys, NATIVE } from './phone-keys.ts';

test('a phone’s program signs and opens without giving out a key; an iPhone without that can’t hold keys', async () => {
  vi.spyOn(console, 'info').mockImplementation(() => {});
  // No bridge is claimed yet, so this answer comes from the browser's own WebCrypto.
  expect(await canHoldKeys()).toBe(true);

  const held = new Map<
    string,
    { box: ReturnType<typeof newBoxKeys>; sign: ReturnType<typeof newSigningKeys> }
  >();
  // Passes on the public halves alone, and undefined for a person without keys, which
  // `privateKey.get` turns into null.
  const record = (userId: string) => {
    const keys = held.get(userId);
    return keys && { boxKey: keys.box.publicKey, signKey: keys.sign.publicKey };
  };
  const view = {
    top: null as unknown,
    LXNative: {
      info: { platform: 'ios', caps: NATIVE },
      claim: () => ({
        // Plays the four calls named in `NATIVE`. What is none of the first three counts as
        // `privateKey.agree` and gets the shared secret of the held box key and `peer`.
        async call(name: string, { userId, peer, data }: Record<string, string>) {
          const keys = held.get(userId!);
          if (name === 'privateKey.get') return { key: record(userId!) ?? null };
          if (name === 'privateKey.create') {
            held.set(userId!, { box: newBoxKeys(), sign: newSigningKeys() });
            return record(userId!);
          }
          if (name === 'privateKey.sign')
            return { sigBase64: bytesToB64(signBytes(keys!.sign.secretKey, b64ToBytes(data)!)) };
          const secret = sodium.crypto_scalarmult(b64ToBytes(keys!.box.secretKey)!, b64ToBytes(peer)!);
          return { sharedBase64: bytesToB64(secret) };
        },
      }),
    },
  };
  // The object can only point to itself once it exists.
  view.top = view;
  claimNativeBridge(view as unknown as Window);

  const keys = await loadPhoneKeys('chiara');
  // The second call must find the first one's keys through `privateKey.get`; making new ones would
  // change `boxKey`.
  expect(await loadPhoneKeys('chiara')).toMatchObject({ kind: 'native', boxKey: keys.boxKey });
  const words = new TextEncoder().encode('Words');
  const sealed = sealFrom(newBoxKeys().secretKey, keys.boxKey, words);
  // Opening goes through `privateKey.agree`, so it proves that both sides reach the same secret.
  expect(await openWithKey(sealed, keys.deviceKey)).toEqual(words);
  expect(verifySignature(keys.signKey, words, await keys.sign(words))).toBe(true);

  // One missing capability is enough: `hasNativeKeys` asks for all four, and on iOS `canHoldKeys`
  // then says no without trying WebCrypto, which worked at the start of this test.
  disableNativeCaps(['privateKey.agree']);
  expect(await canHoldKeys()).toBe(false);
});
