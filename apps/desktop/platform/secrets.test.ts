import { expect, test } from 'vitest';
import { keychainSecrets } from './secrets.ts';

test('a secret is opened by the same keychain only, and only as it was sealed', async () => {
  let kept: string | null = null;
  const keychain = { read: async () => kept, write: async (key: string) => void (kept = key) };
  const sealed = await keychainSecrets(async () => keychain).seal('sk-ü😀');
  expect(Buffer.from(sealed).includes('sk-')).toBe(false);
  const later = keychainSecrets(async () => keychain);
  expect(await later.open(sealed)).toBe('sk-ü😀');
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
  isLocked = false;
  expect(await secrets.available()).toBe(true);
});
