// The devices that this browser has met, and what the person has to know of them: a known device with another key, a new one
// of somebody who was known before.
import { errCode } from '#shared/crypto/err-code.ts';
import { safetyCode } from '#shared/teammate/chain/safety-code.ts';
import {
  acknowledged,
  keyWarningsOf,
  type Pins,
  pinOf,
  reconcilePins,
  type SeenDevice,
  trustPending,
} from '#shared/teammate/devices/pins.ts';
import type { TeammateHostEvent } from '#shared/teammate/records/host-event.ts';
import type { DeviceNotice, KeyWarning } from '#shared/teammate/records/people.ts';
import type { KeyValueStore } from '../../core/asks/key-value-store.ts';
import { createLogger } from '../../core/log/logger.ts';
import { withLock } from '../devices/device-lock.ts';
import { KeyChangedAgainError } from './host-errors.ts';

export interface WebPinsOptions {
  userId: string;
  store: KeyValueStore;
  tell(event: TeammateHostEvent): void;
  /** This device, which is no news to itself. */
  here(): Promise<string | null>;
  /** Signs one of the person's own devices out. */
  signOut(deviceId: string): Promise<void>;
}

export type WebPins = ReturnType<typeof webPins>;

const log = createLogger('teammate');

/**
 * Pins, warnings and notices live in this closure and follow the stored record of one person. Each
 * change goes through inTurn, which rereads the record first, so work is done on what the store
 * holds and not on what this tab remembers.
 */
export function webPins({ userId, store, tell, here, signOut }: WebPinsOptions) {
  const recordName = `pins:${userId}`;
  const names = new Map<string, string>();
  let pins: Pins | null = null;
  let warnings: KeyWarning[] = [];
  let notices: DeviceNotice[] = [];
  // The tail of the queue. It has its failures caught before it is stored, so waiting for it never
  // throws.
  let chain: Promise<unknown> = Promise.resolve();
  /** What can't be read may still be there: nothing is written in its place. */
  let isRead = true;

  async function readKept(): Promise<Pins | null> {
    try {
      const kept = (await store.get(recordName)) as Pins | null | undefined;
      // Each read sets this anew: one failure stops the writing only until a later read succeeds.
      isRead = true;
      return kept ?? null;
    } catch (error) {
      isRead = false;
      log.warn('[teammate-pins] not read', { code: errCode(error) });
      return null;
    }
  }

  /** One change after another, of all tabs. What another tab has learned counts here, too. */
  function inTurn<T>(work: (kept: Pins) => Promise<T>): Promise<T> {
    // The chain orders the changes of this tab, the lock those of all tabs. Where the record is
    // empty or not readable, the pins in memory stand in for it. Work that awaits another inTurn
    // would wait for itself forever.
    const turn = chain.then(() =>
      withLock(`lx-tm-pins:${userId}`, async () => work((await readKept()) ?? pins ?? {})),
    );
    // The caller gets the failure through the returned turn; the queue gets a caught copy, or one
    // failed change would stop all later ones.
    chain = turn.catch(() => {});
    return turn;
  }

  // Memory changes first and keeps the change even when nothing can be written. A failed save is
  // logged and not thrown, so the steps after it still run.
  async function keep(next: Pins): Promise<void> {
    pins = next;
    if (!isRead) return;
    await store
      .set(recordName, next)
      .catch((error) => log.warn('[teammate-pins] save failed', { code: errCode(error) }));
  }

  function noticesFrom(all: Pins, seen: readonly SeenDevice[]): DeviceNotice[] {
    // Names are gathered over all listings, so a device that is missing from this one keeps the
    // name it had. An empty name replaces nothing.
    for (const { id, name } of seen) if (name) names.set(id, name);
    return Object.entries(all).flatMap(([deviceId, { userId: owner, publicKey, unseen, pending }]) => {
      // A device with a pending key gives no notice, even if it is unseen.
      if (!unseen || pending) return [];
      const name = names.get(deviceId);
      const own = owner === userId;
      const code = safetyCode(publicKey);
      return [{ userId: owner, deviceId, own, needsConfirm: false, ...(name && { name }), safetyCode: code }];
    });
  }

  /** Ends when what was seen counts. Never fails. */
  async function notePins(listed: readonly SeenDevice[]): Promise<void> {
    try {
      await inTurn(async (kept) => {
        const own = await here();
        const seen = listed.filter(({ id }) => id !== own);
        const { pins: next, dirty, added } = reconcilePins(kept, seen);
        // Set even when nothing is dirty: the record may hold what another tab has changed.
        pins = next;
        if (dirty) await keep(next);
        // Taken before the warnings are replaced, so that an event goes out once while a warning
        // stands. With d1 warned of already and d1 and d2 warned of now, only d2 is told.
        const known = new Set(warnings.map(({ deviceId }) => deviceId));
        warnings = keyWarningsOf(next);
        notices = noticesFrom(next, seen);
        for (const { userId: owner, deviceId } of warnings) {
          if (known.has(deviceId)) continue;
          log.warn('[teammate-pins] a device key changed', { device: deviceId.slice(0, 8) });
          tell({ type: 'key-changed', userId: owner, deviceId });
        }
        for (const { userId: owner, deviceId } of added) {
          const own = owner === userId;
          log.info('[teammate-pins] a new device was pinned', { device: deviceId.slice(0, 8), own });
          tell({ type: 'device-added', userId: owner, deviceId });
        }
      });
    } catch (error) {
      log.warn('[teammate-pins] reconcile failed', { code: errCode(error) });
    }
  }

  function drop(deviceId: string): void {
    warnings = warnings.filter((warning) => warning.deviceId !== deviceId);
    notices = notices.filter((notice) => notice.deviceId !== deviceId);
  }

  return {
    notePins,

    async load(): Promise<Pins> {
      // Changes that were queued before this call count in its answer. The store is read only
      // while memory holds nothing, and again at the next call if that gave nothing.
      await chain;
      pins ??= await readKept();
      return pins ?? {};
    },

    // The lists are replaced and not changed in place, so one that was fetched earlier stays as it
    // was.
    keyWarnings: (): KeyWarning[] => warnings,
    deviceNotices: (): DeviceNotice[] => notices,

    /** Fails with a `KeyChangedAgainError` when it isn't the key any more whose code was shown. */
    trustKey: (deviceId: string, shownCode: string): Promise<void> =>
      inTurn(async (kept) => {
        const next = trustPending(kept, deviceId, shownCode);
        const pending = pinOf(next, deviceId)?.pending;
        // The same object with a key still pending means that the shown code was not accepted.
        // Without a pending key the turn goes on and clears the warning, so trusting twice doesn't
        // fail.
        if (next === kept && pending) {
          log.warn('[teammate-pins] key not trusted: it changed again', { device: deviceId.slice(0, 8) });
          const currentCode = safetyCode(pending);
          // Done before the throw, so that whoever reads the warnings after the failure finds the
          // code of the key that is pending now.
          warnings = warnings.map((one) => (one.deviceId === deviceId ? { ...one, currentCode } : one));
          throw new KeyChangedAgainError(deviceId);
        }
        await keep(next);
        drop(deviceId);
        log.info('[teammate-pins] trusted a new key', { device: deviceId.slice(0, 8) });
      }),

    /** The person has taken note of it. */
    acknowledge: (deviceId: string): Promise<void> =>
      inTurn(async (kept) => {
        await keep(acknowledged(kept, deviceId));
        // Only the notice goes. A key warning of the same device stays.
        notices = notices.filter((notice) => notice.deviceId !== deviceId);
      }),

    /** The person doesn't know this device of theirs. */
    async rejectDevice(deviceId: string): Promise<void> {
      if (!notices.some((notice) => notice.deviceId === deviceId && notice.own)) {
        throw new Error('[teammate-device] only a device of mine can be signed out');
      }
      // Signed out before the turn, so the lock isn't held meanwhile. If it fails, pin and notice
      // are still there and the person can try again.
      await signOut(deviceId);
      await inTurn(async (kept) => {
        const { [deviceId]: _, ...others } = kept;
        await keep(others);
        drop(deviceId);
      });
      log.warn('[teammate-device] a device the person did not recognise was signed out', {
        device: deviceId.slice(0, 8),
      });
    },
  };
}
