// This browser or phone as one of its person's devices: made once, known to the service, and used from then on.
import { type DeviceKey, nativeDeviceKey, webCryptoDeviceKey } from '#shared/crypto/device-key.ts';
import { errCode } from '#shared/crypto/err-code.ts';
import type { AskTeammate } from '#shared/teammate/ask-service.ts';
import { isId } from '#shared/teammate/patterns.ts';
import type { KeyValueStore } from '../../core/asks/key-value-store.ts';
import { createLogger } from '../../core/log/logger.ts';
import { canKeepX25519, generateWrappedDeviceKey, unwrapDeviceKey, type WrappedKey } from './device-key.ts';
import { withDeviceLock } from './device-lock.ts';
import { type DeviceMarker, localDeviceMarker } from './device-marker.ts';
import { webDeviceName } from './device-name.ts';
import type { PhoneKeyStore } from './phone-key-store.ts';

export interface ThisDevice {
  id: string;
  name: string;
  platform: string;
  publicKey: string;
  key: DeviceKey;
}

/**
 * `DEVICE_WIPED` needs `setUpAgain` before the next try can succeed; the other two can be tried
 * again as they are.
 */
export type DeviceFailure = 'DEVICE_WIPED' | 'DEVICE_STORAGE_UNAVAILABLE' | 'TOO_MANY_DEVICES';

/** Why this browser can't take part. */
export class DeviceError extends Error {
  override name = 'DeviceError';
  readonly code: DeviceFailure;

  constructor(code: DeviceFailure, cause?: unknown) {
    super(`[teammate-device] ${code}`, { cause });
    this.code = code;
  }
}

export interface DeviceOptions {
  userId: string;
  store: KeyValueStore;
  native?: PhoneKeyStore | null;
  ask: AskTeammate;
  marker?: DeviceMarker;
}

/**
 * Holds either `privateKey` as a key object or the wrapped fields, and `inBrowser` takes whichever
 * it finds. `publicKey` is needed in both cases, as unwrapping depends on it.
 */
interface DeviceRecord extends Partial<WrappedKey> {
  deviceId: string;
  name: string;
  platform: string;
  publicKey: string;
  /** Where the browser keeps key objects; otherwise the key is wrapped. */
  privateKey?: CryptoKey;
}

const WEB = 'web';
const log = createLogger('teammate');

/**
 * Gives one page's view of the device. The stored key and the marker are shared with the person's
 * other tabs, while `device` belongs to this object alone, so loading and signing out take the
 * person's lock before they touch what is shared.
 */
export function browserDevice({ userId, store, native, ask, marker = localDeviceMarker() }: DeviceOptions) {
  const recordName = `device:${userId}`;
  // Names the device being signed out, beside the marker under the plain user id that says a
  // device was once set up here.
  const leaving = `leaving:${userId}`;
  let device: Promise<ThisDevice> | null = null;

  // Finishes an interrupted sign-out, finds or makes the key, then registers it with the service.
  // It runs under the lock and must not await `get`, which would wait for that same lock.
  async function load(): Promise<ThisDevice> {
    const left = marker.get(leaving);
    if (left) {
      // Signing out was cut short: its key must not be used again.
      await ask('DELETE /teammate/devices/:device', { device: left }).catch(() => {});
      await forget();
    }
    const found = await (native ? onPhone(native) : inBrowser());
    const { id: deviceId, name, platform, publicKey } = found;
    const kind = 'client' as const;
    try {
      // Sent on every load, also for a device the service knows already, so the answer can bring a
      // name changed elsewhere or a refusal.
      const answer = await ask(
        'POST /teammate/devices',
        {},
        { body: { deviceId, name, platform, publicKey, kind } },
      );
      // Set only after the service accepted the device. From here on a missing record means wiped,
      // not new.
      marker.set(userId, deviceId);
      return { ...found, name: answer.device.name };
    } catch (error) {
      const { status, data } = Object(error) as { status?: number; data?: { error?: string } };
      if (data?.error === 'TooManyDevices') throw new DeviceError('TOO_MANY_DEVICES', error);
      // Other errors, such as being offline, leave the key and marker alone so that a later call
      // can go on with the same device.
      if (status !== 410) throw error;
      // The person has removed it elsewhere.
      await forget();
      // `forget` has just cleared this marker. Without setting it again, the next load would
      // quietly make a new device instead of failing until `setUpAgain`.
      marker.set(userId, deviceId);
      throw new DeviceError('DEVICE_WIPED', error);
    }
  }

  async function inBrowser(): Promise<ThisDevice> {
    let record = (await kept(() => store.get(recordName))) as DeviceRecord | null | undefined;
    // No record but a marker: the browser's data was cleared. With neither, this is a first visit
    // and a device is made.
    if (!record && marker.get(userId)) throw new DeviceError('DEVICE_WIPED');
    if (!record) record = await kept(make);
    const { deviceId: id, name, platform, publicKey } = record;
    const privateKey = record.privateKey ?? (await unwrapDeviceKey(record as WrappedKey, publicKey));
    const key = webCryptoDeviceKey(privateKey, publicKey, crypto.subtle);
    return { id, name, platform, publicKey, key };
  }

  /** Kept before the service hears of it: an answer that is lost makes no second device. */
  async function make(): Promise<DeviceRecord> {
    const { privateKey, publicKey, ...wrapped } = await generateWrappedDeviceKey();
    const name = webDeviceName(globalThis.navigator?.userAgent);
    const about = { deviceId: crypto.randomUUID() as string, name, platform: WEB, publicKey };
    const record = { ...about, privateKey };
    // A browser may accept a key object and give back nothing, so the record is read again before
    // it is relied on. A refused write falls through to the wrapped form, but a failing read
    // rejects here and ends as `DEVICE_STORAGE_UNAVAILABLE`.
    const isKept =
      (await canKeepX25519(store)) &&
      (await store.set(recordName, record).then(
        async () => Boolean(((await store.get(recordName)) as DeviceRecord | null)?.privateKey),
        () => false,
      ));
    // Replaces the record that lost its key object, under the same device id and public key.
    if (!isKept) await store.set(recordName, { ...about, ...wrapped });
    log.info('[teammate-device] made', { device: about.deviceId.slice(0, 8), wrapped: !isKept });
    // Carries the live key even when the stored copy is wrapped, so the first load needs no
    // unwrapping.
    return record;
  }

  async function onPhone(phone: PhoneKeyStore): Promise<ThisDevice> {
    let known = await phone.get(userId);
    // A key without a valid device id means set-up stopped before saving. The key is used again
    // and gets a new id; only a missing public key leads to `create`.
    if (!known?.publicKey || !isId(known.deviceId)) {
      if (!known && marker.get(userId)) throw new DeviceError('DEVICE_WIPED');
      const made = known?.publicKey ? known : await phone.create(userId);
      const { userAgent = '' } = globalThis.navigator ?? {};
      const platform = /iPhone|iPad/.test(userAgent) ? 'ios' : 'android';
      known = { ...made, deviceId: crypto.randomUUID(), name: webDeviceName(userAgent), platform };
      await phone.save(userId, known);
    }
    const { deviceId = '', name = '', platform = '', publicKey = '' } = known;
    // The private key stays behind the phone's store: each derivation is a call to `agree` with
    // the peer's public key.
    const key = nativeDeviceKey(publicKey, (peer) => phone.agree(userId, peer));
    return { id: deviceId, name, platform, publicKey, key };
  }

  /** A key that may still be there is deleted when the device is needed next. */
  async function forget(): Promise<void> {
    let isGone = true;
    // Notes the failure and lets the other deletion go ahead.
    const stays = (what: string) => (error: unknown) => {
      isGone = false;
      log.warn(`[teammate-device] ${what} not deleted`, { code: errCode(error) });
    };
    await store.delete(recordName).catch(stays('record'));
    await native?.delete(userId).catch(stays('native key'));
    marker.clear(userId);
    // Kept if a deletion failed, so that the next load, finding it, deletes again before using any
    // key.
    if (isGone) marker.clear(leaving);
  }

  /** Its id, without making one. */
  async function knownId(): Promise<string | null> {
    // The phone's store is asked first, then the browser's. A read that fails counts as nothing
    // found, so signing out can still go on to `forget`.
    for (const read of [() => native?.get(userId), () => store.get(recordName)]) {
      const { deviceId } = Object(await read()?.catch(() => null)) as { deviceId?: unknown };
      if (isId(deviceId)) return deviceId;
    }
    return null;
  }

  function get(): Promise<ThisDevice> {
    // Calls made while loading share one promise, so they make one device and ask the service
    // once.
    if (device) return device;
    const loading = withDeviceLock(userId, load);
    device = loading;
    loading.catch(() => {
      // By now `recheck` or `setUpAgain` may have let a newer load begin, and an old failure must
      // not throw that one away.
      if (device === loading) device = null;
    });
    return loading;
  }

  return {
    /** Fails with a `DeviceError`, or as the service does; the next call tries again. */
    get,

    /** Only if it was needed before. */
    async atHand(): Promise<ThisDevice | null> {
      return (await device?.catch(() => null)) ?? null;
    },

    /** The service doesn't know it any more: the next call finds out why. */
    recheck(): void {
      device = null;
    },

    /** After "DEVICE_WIPED": the next call makes a new one. */
    setUpAgain(): void {
      marker.clear(userId);
      device = null;
    },

    async rename(name: string): Promise<void> {
      if (!name) return;
      const current = await get();
      if (name === current.name) return;
      await ask('PATCH /teammate/devices/:device', { device: current.id }, { body: { name } });
      if (native) await native.save(userId, { deviceId: current.id, name, platform: current.platform });
      else {
        const record = (await store.get(recordName)) as DeviceRecord | null | undefined;
        // Another tab may have signed out and made a new device since this one loaded, and its
        // record must not get this name.
        if (record?.deviceId === current.id) await store.set(recordName, { ...record, name });
      }
      // Later calls get the new name without loading again.
      device = Promise.resolve({ ...current, name });
      log.info('[teammate-device] renamed', { device: current.id.slice(0, 8), length: name.length });
    },

    /** Nothing of it stays usable here, also when the service can't be reached. */
    async signOut(): Promise<void> {
      await withDeviceLock(userId, async () => {
        // Reads the stores directly, since `get` could make a device just to sign it out, and
        // would wait for the lock held here.
        const id = await knownId();
        if (id) {
          // Written before the service is asked: if the page closes in between, the next load
          // finishes the job.
          marker.set(leaving, id);
          await ask('DELETE /teammate/devices/:device', { device: id }).catch((error) =>
            log.warn('[teammate-device] revoke failed — forgetting the key anyway', { code: errCode(error) }),
          );
        }
        await forget();
        device = null;
      });
    },
  };
}

export type BrowserDevice = ReturnType<typeof browserDevice>;

/**
 * Gives storage failures one code, so callers can tell them from the service's errors, which pass
 * through `load` unchanged.
 */
async function kept<T>(work: () => Promise<T>): Promise<T> {
  try {
    return await work();
  } catch (error) {
    throw new DeviceError('DEVICE_STORAGE_UNAVAILABLE', error);
  }
}
