// Whom the person has asked for what is on its way, and what has landed while they were here.
import type { TeammateAsk } from '#shared/teammate/records/asks.ts';
import { firstOf } from '../../thread/people/names.ts';

export interface ArrivalInfo {
  /** The first name of whoever was asked. */
  who: string;
  askedAt: string;
  decidedAt: string | null;
  /** They have asked their own computers. */
  isOwn: boolean;
}

const MAX = 200;

/** By target, the newest last. */
const asked = new Map<string, ArrivalInfo>();
let landed: Readonly<Record<string, true>> = {};

export function rememberAsks(asks: readonly TeammateAsk[]): void {
  // The lists begin with the newest.
  for (const { targets, createdAt, scope } of asks.toReversed()) {
    for (const { id, ownerName, decidedAt } of targets) {
      const info = { who: firstOf(ownerName), askedAt: createdAt, decidedAt, isOwn: scope === 'self' };
      asked.delete(id);
      asked.set(id, info);
    }
  }
  for (const id of [...asked.keys()].slice(0, Math.max(0, asked.size - MAX))) asked.delete(id);
}

export function arrivalInfo(targetId: string): ArrivalInfo | null {
  return asked.get(targetId) ?? null;
}

export function rememberLanded(targets: Readonly<Record<string, true>>): void {
  landed = targets;
}

/** It has come to this device while the person was here. */
export function landedHere(targetId: string): boolean {
  return Object.hasOwn(landed, targetId);
}

export function forgetArrivals(): void {
  asked.clear();
  landed = {};
}
