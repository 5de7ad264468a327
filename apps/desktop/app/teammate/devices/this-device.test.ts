/*
 * Exercises the device code with an in-memory service, marker storage and key stores in place of
 * the real ones. Most tests build pages over shared fakes, so two pages act like two tabs or a
 * restart, and then change the store, the marker or the service's refusal between calls. The rest
 * check device names, wrapped keys and the lock by themselves. The fakes are made anew before each
 * test, but state carries over within one.
 */
import { beforeEach, expect, test } from 'vitest';
import { rawDeviceKey, webCryptoDeviceKey } from '#shared/crypto/device-key.ts';
import { openWithKey, sealFromKey } from '#shared/crypto/envelope.ts';
import { newBoxKeys } from '#shared/crypto/signatures.ts';
import { teammateAsker } from '#shared/teammate/ask-service.ts';
import { type KeyValueStore, structuredMemoryStore } from '../../core/asks/key-value-store.ts';
import { canKeepX25519, generateWrappedDeviceKey, unwrapDeviceKey } from './device-key.ts';
import { withDeviceLock } from './device-lock.ts';
import { localDeviceMarker } from './device-marker.ts';
import { webDeviceName } from './device-name.ts';
import { bridgeKeyStore, type PhoneKeyStore } from './phone-key-store.ts';
import { browserDevice } from './this-device.ts';

/** Knows devices by their ids, and may refuse the next question. */
function fakeService() {
  const service = {
    devices: new Map<string, { id: string; name: string }>(),
    asked: [] as string[],
    refusal: null as { status: number; data?: object } | null,
    // Records the question before it may refuse, so refused ones are in `asked` too.
    async api(method: string, path: string, body?: unknown): Promise<unknown> {
      service.asked.push(`${method} ${path}`);
      const { refusal } = service;
      // The refusal's fields are put on the error itself, where `load` looks for `status` and
      // `data`. It stays in force until the test sets it back to null.
      if (refusal) throw Object.assign(new Error(), refusal);
      // A DELETE has no body, and `Object(undefined)` is an empty object, so its id comes from the
      // last part of the path. A POST names the device in its body.
      const { deviceId = path.split('/').at(-1)!, name } = Object(body);
      if (method === 'DELETE') service.devices.delete(deviceId);
      else service.devices.set(deviceId, { id: deviceId, name });
      return { device: service.devices.get(deviceId) };
    },
  };
  return service;
}

function fakeStorage(): Storage {
  const kept = new Map<string, string>();
  return {
    getItem: (key: string) => kept.get(key) ?? null,
    setItem: (key: string, value: string) => void kept.set(key, value),
    removeItem: (key: string) => void kept.delete(key),
  } as Storage;
}

/** A database that gives key objects back as nothing, as some browsers' do. */
function forgetful(): KeyValueStore {
  const store = structuredMemoryStore();
  return {
    ...store,
    async get(key) {
      const record = await store.get(key);
      if (!record) return record;
      // The record itself survives and only its key objects are lost. Reading back after a write
      // is what shows this, since the write succeeds.
      return { ...record, k: undefined, privateKey: undefined };
    },
  };
}

let service: ReturnType<typeof fakeService>;
let storage: Storage;
let store: KeyValueStore;

beforeEach(() => {
  service = fakeService();
  storage = fakeStorage();
  store = structuredMemoryStore();
});

/**
 * Reads `store`, `storage` and `service` when called: a test that reassigns `store` changes the
 * pages made afterwards, while older pages keep what they were given.
 */
const page = (native?: PhoneKeyStore) =>
  browserDevice({
    userId: 'ada',
    store,
    native: native ?? null,
    ask: teammateAsker(service.api),
    marker: localDeviceMarker(storage),
  });

// The first agent names Chrome, Safari and Edge at once, so the order in which names are looked
// for matters. An agent with no known browser or system still gets a name.
test.each([
  ['Mozilla/5.0 (Windows NT 10.0) AppleWebKit Chrome/130.0 Safari/537.36 Edg/130.0', 'Edge on Windows'],
  ['Mozilla/5.0 (iPhone; CPU iPhone OS 18_0 like Mac OS X) CriOS/130.0 Safari/604', 'Chrome on iPhone'],
  ['Mozilla/5.0 (Linux; Android 15) Chrome/130.0 LumivexApp/2.1', 'Android phone'],
  ['Mozilla/5.0 (iPhone; CPU iPhone OS 18_0 like Mac OS X) LumivexApp/2.1', 'iPhone'],
  ['Mozilla/5.0 (X11; Linux x86_64; rv:130.0) Firefox/130.0', 'Firefox on Linux'],
  ['curl', 'Browser'],
  [undefined, 'Browser'],
])('%s is called %s', (userAgent, name) => {
  expect(webDeviceName(userAgent)).toBe(name);
});

test('a wrapped key opens with its own public key alone, and derives what the raw one does', async () => {
  const [one, other] = [await generateWrappedDeviceKey(), await generateWrappedDeviceKey()];
  // The public key is part of what opens the wrapping, so a record whose two halves don't belong
  // together fails instead of giving a wrong key.
  await expect(unwrapDeviceKey(one, other.publicKey)).rejects.toThrow();
  const key = await unwrapDeviceKey(one, one.publicKey);
  expect(key.extractable).toBe(false);

  const raw = rawDeviceKey(newBoxKeys().secretKey);
  // Sealed by the raw key to the wrapped one and opened the other way round: getting the 7 back
  // shows that both kinds of key derive the same secret.
  const sealed = await sealFromKey(raw, one.publicKey, new Uint8Array([7]));
  const there = webCryptoDeviceKey(key, one.publicKey, crypto.subtle);
  expect(await openWithKey(sealed, there, raw.publicKey)).toEqual(new Uint8Array([7]));
});

test('a browser is one device, in all its tabs and after a restart, whatever its database keeps', async () => {
  for (const database of [structuredMemoryStore(), forgetful()]) {
    store = database;
    // A new marker goes with each database. With the old one, the second, empty database would
    // look like a wiped device.
    storage = fakeStorage();
    // Both pages start before either has a record, so without the lock each could make its own
    // device.
    const [first, second] = await Promise.all([page().get(), page().get()]);
    expect(second.id).toBe(first.id);
    const again = await page().get();
    expect(again.publicKey).toBe(first.publicKey);
    const peer = newBoxKeys().publicKey;
    expect(await again.key.deriveShared(peer)).toEqual(await first.key.deriveShared(peer));
  }
  // `store` is still the forgetful database from the last round.
  expect(await canKeepX25519(store)).toBe(false);
});

test('a browser says why it takes no part, and can begin anew', async () => {
  const first = await page().get();
  // Status 0 is neither a 410 nor a full list, so the service's own error comes through and the
  // record stays.
  service.refusal = { status: 0 };
  const offline = page();
  await expect(offline.get()).rejects.toMatchObject({ status: 0 });
  service.refusal = null;
  // The same page object succeeds now, because a failed load isn't remembered.
  expect((await offline.get()).id).toBe(first.id);

  // The database is empty but the marker still names a device, which is how a wiped browser
  // differs from a new one.
  store = structuredMemoryStore();
  const emptied = page();
  await expect(emptied.get()).rejects.toMatchObject({ code: 'DEVICE_WIPED' });
  emptied.setUpAgain();
  expect((await emptied.get()).id).not.toBe(first.id);

  service.refusal = { status: 410, data: { error: 'DeviceRevoked' } };
  await expect(page().get()).rejects.toMatchObject({ code: 'DEVICE_WIPED' });
  // The 410 before this deleted the record and set the marker again, so this page has to be set up
  // again before it gets as far as asking the service.
  service.refusal = { status: 409, data: { error: 'TooManyDevices' } };
  const full = page();
  full.setUpAgain();
  await expect(full.get()).rejects.toMatchObject({ code: 'TOO_MANY_DEVICES' });
  // The refusal still stands, but reading the store fails first and the service isn't asked.
  store = { ...store, get: () => Promise.reject(new Error()) };
  await expect(page().get()).rejects.toMatchObject({ code: 'DEVICE_STORAGE_UNAVAILABLE' });
});

test('a device that is signed out keeps no key, also when the service or the phone refuses', async () => {
  const old = await page().get();
  // The service's failure is only logged, and the local record goes regardless.
  service.refusal = { status: 500 };
  await page().signOut();
  service.refusal = null;
  expect((await page().get()).id).not.toBe(old.id);

  let isStuck = true;
  const keys = new Map<string, object>();
  const phone = bridgeKeyStore({
    has: () => true,
    async call(capability, { userId, ...given }: { userId: string }) {
      const [, verb] = capability.split('.');
      if (verb === 'get') return { key: keys.get(userId) ?? null };
      if (verb === 'create') return { publicKey: newBoxKeys().publicKey };
      if (verb === 'save') keys.set(userId, { ...keys.get(userId), ...given });
      if (verb === 'delete' && isStuck) throw new Error();
      if (verb === 'delete') keys.delete(userId);
      return null;
    },
  } as Parameters<typeof bridgeKeyStore>[0])!;
  // The browser part left a marker for this person, and with it the empty phone would count as
  // wiped.
  storage = fakeStorage();
  const onPhone = await page(phone).get();
  await page(phone).signOut();
  // The phone refused to delete, so its key is still there and the mark of an unfinished sign-out
  // stays with it.
  expect(keys.size).toBe(1);
  isStuck = false;
  // The next start ends what this one couldn't.
  expect((await page(phone).get()).publicKey).not.toBe(onPhone.publicKey);
  // A phone program that lacks one of the capabilities gives no key store at all.
  expect(bridgeKeyStore({ has: (name) => name !== 'deviceKey.agree', call: async () => null })).toBeNull();
});

test('without locks, work on one device waits for its turn, and a failure is its own', async () => {
  const order: string[] = [];
  // Null stands for a browser without locks. The first work ends after 5 ms and fails; the second
  // is queued meanwhile and must run after it, untouched by its error.
  const failing = withDeviceLock(
    'ada',
    async () => {
      await new Promise((resolve) => setTimeout(resolve, 5));
      order.push('first');
      throw new Error('mine');
    },
    null,
  );
  const next = withDeviceLock('ada', async () => order.push('second'), null);
  await expect(failing).rejects.toThrow('mine');
  await next;
  expect(order).toEqual(['first', 'second']);
});
