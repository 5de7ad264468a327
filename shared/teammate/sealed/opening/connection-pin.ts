// Whoever accepts an invitation tells their own devices the inviter's key, so that no other one can be put in its place.
import {
  type DeviceSeals,
  isPublicKey,
  type SealTarget,
  sealForDevicesFromKey,
} from '../../../crypto/envelope.ts';
import { isId } from '../../patterns.ts';
import type { Sealer } from './seal-choice.ts';

export interface ConnectionPin {
  v: 1;
  kind: 'connection-pin';
  userId: string;
  /** The inviter's device. */
  deviceId: string;
  publicKey: string;
  from: string;
}

/** Null for anything else. */
export function parseConnectionPin(opened: unknown): ConnectionPin | null {
  const { v, kind, userId, deviceId, publicKey, from } = Object(opened) as Record<string, unknown>;
  const isPin = v === 1 && kind === 'connection-pin' && isPublicKey(publicKey);
  if (!isPin || !isId(userId) || !isId(deviceId) || !isId(from)) return null;
  return { v, kind, userId, deviceId, publicKey: String(publicKey), from };
}

/** A device that can't be sealed to is left out. */
export async function sealConnectionPinWithKey({
  pin: { userId, deviceId, publicKey },
  sender,
  devices,
}: {
  pin: Pick<ConnectionPin, 'userId' | 'deviceId' | 'publicKey'>;
  sender: Sealer;
  devices: readonly SealTarget[];
}): Promise<DeviceSeals> {
  if (!isPublicKey(publicKey)) throw new Error('teammate-pin: bad inviter key');
  const pin: ConnectionPin = {
    v: 1,
    kind: 'connection-pin',
    userId,
    deviceId,
    publicKey,
    from: sender.deviceId,
  };
  return sealForDevicesFromKey(sender.key, devices, pin);
}
