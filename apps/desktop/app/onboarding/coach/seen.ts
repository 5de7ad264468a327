// What each person has been told already: their account remembers it, and this device, which knows at once.
import type { CurrentUser } from '../../core/session/session.ts';
import { recordSeen } from '../record-seen.ts';
import { COACH_IDS, type CoachKey } from './coach-ids.ts';
import { coachSeen, type Seen } from './decisions.ts';
import { DEVICE_SEEN_KEY, parseDeviceSeen, writeDeviceSeen } from './device-seen.ts';

export function isCoachSeen(user: CurrentUser | null, key: CoachKey, hasPublished = false): Seen {
  return coachSeen(key, {
    deviceSeen: parseDeviceSeen(kept(), user?.id),
    hasPublished,
    // Accounts don't tell these.
    hasCompletedGeneration: false,
    legacyTourDone: false,
    legacyEditHintSeen: false,
    seenAnnouncements: user?.seenAnnouncements,
  });
}

export function markSeen(user: CurrentUser | null, key: CoachKey): void {
  if (!user) return;
  try {
    localStorage.setItem(DEVICE_SEEN_KEY, writeDeviceSeen(kept(), user.id, key));
  } catch {
    // The account still knows.
  }
  void recordSeen(COACH_IDS[key]);
}

function kept(): string | null {
  try {
    return localStorage.getItem(DEVICE_SEEN_KEY);
  } catch {
    return null;
  }
}
