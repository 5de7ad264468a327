/*
 * Runs the sealing against keychains made of plain closures, so the system's own is not needed.
 * Sealed bytes pass from one `keychainSecrets` instance to another, which shows what opening
 * depends on: an equal key, whether kept or given, and unchanged bytes.
 */
import { expect, test } from 'vitest';
import { keychainSecrets, takeGivenKey } from './secrets.ts';

test('a secret is opened by the same keychain only, and only as it was sealed', async () => {
  let kept: string | null = null;
  const keychain = { read: async () => kept, write: async (key: string) => void (kept = key) };
  const sealed = await keychainSecrets(async () => keychain).seal('sk-ü😀');
  expect(Buffer.from(sealed).includes('sk-')).toBe(false);
  // This instance has no key in memory yet, so it must read back the base64 text that the first
  // `seal` wrote into `kept`.
  const later = keychainSecrets(async () => keychain);
  expect(await later.open(sealed)).toBe('sk-ü😀');
  // The last byte belongs to the encrypted text, which starts after 1 + 12 + 16 = 29 bytes. One
  // flipped bit there makes the tag check fail.
  await expect(
    later.open(sealed.map((byte, at) => (at === sealed.length - 1 ? byte ^ 1 : byte))),
  ).rejects.toThrow();
  const other = keychainSecrets(async () => ({ read: async () => null, write: async () => {} }));
  await expect(other.open(sealed)).rejects.toThrow();
});

test('without a keychain there are no secrets, until there is one', async () => {
  let isLocked = true;
  const secrets = keychainSecrets(async () => {
    if (isLocked) throw new Error('locked');
    return { read: async () => null, write: async () => {} };
  });
  expect(await secrets.available()).toBe(false);
  await expect(secrets.seal('x')).rejects.toThrow('locked');
  // A failed key promise is dropped, so the same instance asks the keychain again.
  isLocked = false;
  expect(await secrets.available()).toBe(true);
});

test('a computer without a keychain can be given the key, which nobody else gets to see', async () => {
  const none = () => Promise.reject(new Error('no keychain'));
  const environment = { LX_KEYS_SECRET: Buffer.alloc(32, 7).toString('base64'), OTHER: 'stays' };
  const key = takeGivenKey(environment);
  expect(environment).toEqual({ OTHER: 'stays' });
  const sealed = await keychainSecrets(none, key).seal('words');
  expect(await keychainSecrets(none, Buffer.alloc(32, 7)).open(sealed)).toBe('words');
  expect(await keychainSecrets(none, key).isKeyGiven!()).toBe(true);
  const keychain = { read: async () => null, write: async () => {} };
  // An empty keychain that opens wins over the given key: a random one is made and written.
  expect(await keychainSecrets(async () => keychain, key).isKeyGiven!()).toBe(false);
  await expect(keychainSecrets(none, Buffer.alloc(32, 8)).open(sealed)).rejects.toThrow();
  expect(takeGivenKey({ LX_KEYS_SECRET: 'short' })).toBeNull();
});
