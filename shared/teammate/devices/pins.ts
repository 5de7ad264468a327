// The devices that somebody has met, with the keys they were first seen with. The first key stays until the person accepts
// another one: whoever lists devices could otherwise put a key of their own in its place.
import { isPublicKey } from '#shared/crypto/envelope.ts';
import { TEAMMATE_LIMITS } from '#shared/crypto/teammate-limits.ts';
import { safetyCode } from '../chain/safety-code.ts';
import type { KeyWarning } from '../records/people.ts';

export interface Pin {
  userId: string;
  publicKey: string;
  firstSeenAt: string;
  /** A new device of somebody who was known before; until the person has taken note of it. */
  unseen?: true;
  name?: string;
  /** "web" for a browser. */
  platform?: string;
  /** Another key that is now said to be this device's. Nothing is sealed to it. */
  pending?: string;
}

/** By the device's id. */
export type Pins = Readonly<Record<string, Pin>>;

export interface SeenDevice {
  id: string;
  userId: string;
  publicKey: string;
  name?: string;
  platform?: string;
}

export interface Reconciled {
  pins: Pins;
  changed: { userId: string; deviceId: string; pinned: string; current: string }[];
  dirty: boolean;
  added: { userId: string; deviceId: string; publicKey: string }[];
}

const PLATFORM_MAX = 16;

export function reconcilePins(pins: Pins, seen: readonly SeenDevice[], now = new Date()): Reconciled {
  // A map, since an id may be any word, also "__proto__".
  const next = new Map(Object.entries(pins));
  const changed: Reconciled['changed'] = [];
  const added: Reconciled['added'] = [];
  let dirty = false;
  const put = (id: string, pin: Pin) => {
    next.set(id, pin);
    dirty = true;
  };

  for (const { id, publicKey, platform } of seen) {
    const pin = next.get(id);
    if (!pin || pin.platform || !platform || pin.publicKey !== publicKey) continue;
    const { unseen, ...rest } = pin;
    const named = { ...rest, platform: platform.slice(0, PLATFORM_MAX) };
    put(id, unseen && platform !== 'web' ? { ...named, unseen } : named);
  }
  const known = new Set(
    [...next.values()].filter(({ platform }) => platform !== 'web').map((pin) => pin.userId),
  );

  for (const { id, userId, publicKey, name, platform } of seen) {
    if (!id || !isPublicKey(publicKey)) continue;
    const pin = next.get(id);
    if (!pin) {
      const isNews = known.has(userId) && platform !== 'web';
      const shown = name?.trim().slice(0, TEAMMATE_LIMITS.deviceNameMax);
      put(id, {
        userId,
        publicKey,
        firstSeenAt: now.toISOString(),
        ...(isNews && { unseen: true }),
        ...(shown && { name: shown }),
        ...(platform && { platform: platform.slice(0, PLATFORM_MAX) }),
      });
      if (isNews) added.push({ userId, deviceId: id, publicKey });
    } else if (pin.publicKey === publicKey) {
      const { pending, ...rest } = pin;
      if (pending) put(id, rest);
    } else {
      if (pin.pending !== publicKey) put(id, { ...pin, pending: publicKey });
      changed.push({ userId: pin.userId, deviceId: id, pinned: pin.publicKey, current: publicKey });
    }
  }
  return { pins: Object.fromEntries(next), changed, dirty, added };
}

export function pinOf(pins: Pins, deviceId: string): Pin | undefined {
  return Object.hasOwn(pins, deviceId) ? pins[deviceId] : undefined;
}

/** The device belongs to this person and has the key with which it was first seen, and nobody says otherwise. */
export function keyIsTrusted(pins: Pins, userId: string, deviceId: string, publicKey: string): boolean {
  const pin = pinOf(pins, deviceId);
  return pin?.userId === userId && pin.publicKey === publicKey && !pin.pending;
}

/** Takes the new key, if it is still the one whose code was shown; otherwise the pins come back as they are. */
export function trustPending(pins: Pins, deviceId: string, shownCode: string): Pins {
  const pin = pinOf(pins, deviceId);
  if (!pin?.pending || safetyCode(pin.pending) !== shownCode) return pins;
  const { pending: publicKey, unseen: _, ...rest } = pin;
  return { ...pins, [deviceId]: { ...rest, publicKey } };
}

/** The person has taken note of a new device. */
export function acknowledged(pins: Pins, deviceId: string): Pins {
  const pin = pinOf(pins, deviceId);
  if (!pin?.unseen) return pins;
  const { unseen: _, ...rest } = pin;
  return { ...pins, [deviceId]: rest };
}

export function keyWarningsOf(pins: Pins): KeyWarning[] {
  return Object.entries(pins).flatMap(([deviceId, { userId, publicKey, pending }]) =>
    pending ? [{ userId, deviceId, pinnedCode: safetyCode(publicKey), currentCode: safetyCode(pending) }] : [],
  );
}
