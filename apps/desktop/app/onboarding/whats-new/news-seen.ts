// Which news a person has seen, by their account and by this device: one of the two may not know yet.
import { stored } from '../../core/host/device-storage.ts';
import type { CurrentUser } from '../../core/session/session.ts';
import { COACH_IDS } from '../coach/coach-ids.ts';
import { DEVICE_SEEN_KEY, parseDeviceSeen } from '../coach/device-seen.ts';
import { recordSeen } from '../record-seen.ts';
import { ANNOUNCEMENTS } from './announcements.ts';
import { LOCAL_SEEN_KEY, readLocalSeen, writeLocalSeen } from './local-seen.ts';

/** The hints that they were given count, too. */
export function seenNewsOf(user: CurrentUser | null): string[] {
  const hints = parseDeviceSeen(stored(DEVICE_SEEN_KEY), user?.id).map((key) => COACH_IDS[key]);
  return [...(user?.seenAnnouncements ?? []), ...hints, ...seenHere(user)];
}

/** A card of the news has told them what the hint of that id says. */
export function wasToldAsNews(user: CurrentUser | null, hintId: string): boolean {
  const seen = seenNewsOf(user);
  return ANNOUNCEMENTS.some(
    ({ id, cards }) => seen.includes(id) && cards.some(({ skipIfSeen }) => skipIfSeen === hintId),
  );
}

export function seenHere(user: CurrentUser | null): string[] {
  return readLocalSeen(stored(LOCAL_SEEN_KEY), user?.id);
}

/** From now on, also on other devices. */
export function markNewsSeen(user: CurrentUser | null, id: string): void {
  if (!user) return;
  try {
    localStorage.setItem(LOCAL_SEEN_KEY, writeLocalSeen(stored(LOCAL_SEEN_KEY), user.id, id));
  } catch {
    // The account still knows.
  }
  void recordSeen(id);
}
