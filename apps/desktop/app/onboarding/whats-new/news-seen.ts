// Which news a person has seen, by their account and by this device: one of the two may not know yet.
import type { CurrentUser } from '../../core/session/session.ts';
import { recordSeen } from '../record-seen.ts';
import { LOCAL_SEEN_KEY, readLocalSeen, writeLocalSeen } from './local-seen.ts';

export function seenNewsOf(user: CurrentUser | null): string[] {
  return [...(user?.seenAnnouncements ?? []), ...seenHere(user)];
}

export function seenHere(user: CurrentUser | null): string[] {
  return readLocalSeen(kept(), user?.id);
}

/** From now on, also on other devices. */
export function markNewsSeen(user: CurrentUser | null, id: string): void {
  if (!user) return;
  try {
    localStorage.setItem(LOCAL_SEEN_KEY, writeLocalSeen(kept(), user.id, id));
  } catch {
    // The account still knows.
  }
  void recordSeen(id);
}

function kept(): string | null {
  try {
    return localStorage.getItem(LOCAL_SEEN_KEY);
  } catch {
    return null;
  }
}
