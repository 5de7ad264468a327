// Which devices are trusted: the first keys seen for a device stay its keys. A service that lists other ones later
// gets neither a sealed key nor a comment under that person's name.
import type { ShareDevice } from './service-routes.ts';

export type DeviceKeys = Pick<ShareDevice, 'boxKey' | 'signKey'>;

/** Person to device to its keys. */
export type PinMap = Record<string, Record<string, DeviceKeys>>;

export type PinVerdict = 'known' | 'changed' | 'new-person' | 'new-device';

/** The verdict on a device, and the pins after it; they are the same object when nothing is new. */
export function checkPin(
  pins: PinMap,
  userId: string,
  device: ShareDevice,
): { verdict: PinVerdict; pins: PinMap } {
  const own = Object.hasOwn(pins, userId) ? (pins[userId] ?? {}) : {};
  const pinned = Object.hasOwn(own, device.id) ? own[device.id] : undefined;
  if (pinned) return { verdict: isSame(pinned, device) ? 'known' : 'changed', pins };
  const others = Object.values(own);
  if (others.some((other) => isSame(other, device))) return { verdict: 'known', pins };
  const { id, boxKey, signKey } = device;
  return {
    verdict: others.length ? 'new-device' : 'new-person',
    pins: { ...pins, [userId]: { ...own, [id]: { boxKey, signKey } } },
  };
}

function isSame(one: DeviceKeys, other: DeviceKeys): boolean {
  return one.boxKey === other.boxKey && one.signKey === other.signKey;
}
