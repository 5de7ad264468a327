// What this device has told each person already: their account may not know it yet.
import { readOfPerson, writeOfPerson } from '../per-person.ts';
import { type CoachKey, isCoachKey } from './coach-ids.ts';

export const DEVICE_SEEN_KEY = 'lx_coach_seen';

export function parseDeviceSeen(text: string | null, userId: string | null | undefined): CoachKey[] {
  const kept = readOfPerson(text, userId);
  return Array.isArray(kept) ? kept.filter(isCoachKey) : [];
}

/** The text to keep from now on. */
export function writeDeviceSeen(text: string | null, userId: string, key: CoachKey): string {
  return writeOfPerson(text, userId, [...new Set([...parseDeviceSeen(text, userId), key])]);
}
