/*
 * Checks that stores opened at the same moment over the same records settle on one key, and that a
 * later store reads that key back instead of making another.
 */
import { expect, test } from 'vitest';
import { type HostStore, signingKeyStore } from './signing-key.ts';

test('two tabs that start at once have one key, also after the next start', async () => {
  const records = new Map<string, unknown>();
  // The delay lets both tabs read before either has written, which would give two keys if nothing
  // kept them apart.
  const pause = () => new Promise((resolve) => setTimeout(resolve, 5));
  const store: HostStore = {
    get: async (key) => pause().then(() => records.get(key)),
    set: async (key, record) => pause().then(() => void records.set(key, record)),
  };
  const made: string[] = [];
  // Each call gives a separate store with no promise in common, as real tabs would have.
  const tab = () => signingKeyStore(store, 'ada', () => made.push('key'));
  const [one, other] = await Promise.all([tab().load(), tab().load()]);
  expect([one.publicKey, made]).toEqual([other.publicKey, ['key']]);
  // A third store has to decrypt the kept record, so this also covers the way through wrapping and
  // opening.
  expect((await tab().load()).secretKey).toBe(one.secretKey);
});
