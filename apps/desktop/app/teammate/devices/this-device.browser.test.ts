/*
 * Runs the browser device against real IndexedDB and WebCrypto, where a private key can be stored
 * as a key object. Two pages opened together must settle on one device, the stored key must stay
 * unextractable, and signing out must remove the record so that the next page makes another.
 */
import { expect, test } from 'vitest';
import { newBoxKeys } from '#shared/crypto/signatures.ts';
import { teammateAsker } from '#shared/teammate/ask-service.ts';
import { idbStore } from '../../core/asks/idb-store.ts';
import { canKeepX25519 } from './device-key.ts';
import { browserDevice } from './this-device.ts';

test('this browser keeps its key where its pages can use it and never read it', async () => {
  const database = `device-test-${crypto.randomUUID()}`;
  // Echoes the posted body, because loading reads nothing from the answer but `device.name`.
  const ask = teammateAsker(async (_method, _path, body) => ({ device: body }));
  const page = () => browserDevice({ userId: database, store: idbStore(database), ask });
  const [first, second] = await Promise.all([page().get(), page().get()]);
  expect(second.id).toBe(first.id);
  expect(first.name).toMatch(/^Chrome on /);
  const peer = newBoxKeys().publicKey;
  expect(await second.key.deriveShared(peer)).toEqual(await first.key.deriveShared(peer));

  const store = idbStore(database);
  expect(await canKeepX25519(store)).toBe(true);
  const { privateKey } = (await store.get(`device:${database}`)) as { privateKey: CryptoKey };
  expect(privateKey.extractable).toBe(false);

  await page().signOut();
  expect(await store.get(`device:${database}`)).toBeUndefined();
  expect((await page().get()).id).not.toBe(first.id);
  indexedDB.deleteDatabase(database);
});
