// Whether an ask still waits on the person, and when things happened in it.
import {
  isUndecided,
  type ReceivedAsk,
  type TeammateAsk,
  type TeammateTarget,
} from '#shared/teammate/records/asks.ts';

/** An ask to oneself is decided on the device that asked. */
export function waitsOnMe(
  { scope, target, expiresAt, requesterDeviceId }: ReceivedAsk,
  deviceId: string | null,
  now: number,
): boolean {
  if (!isUndecided(target) || Date.parse(expiresAt) <= now) return false;
  return scope !== 'self' || requesterDeviceId === deviceId;
}

/** In milliseconds; 0 for a missing time. */
export function time(iso: string | null | undefined): number {
  return Date.parse(iso ?? '') || 0;
}

/** When an asked person's side was decided; without such a time, when it was asked. */
export function outcomeAt(ask: Pick<TeammateAsk, 'createdAt'>, decidedAt: string | null | undefined): number {
  return time(decidedAt) || time(ask.createdAt);
}

/** A file that came, and is still to be had. */
export function hasDelivery({ status, delivery }: TeammateTarget): boolean {
  return status === 'sent' && delivery !== null;
}
