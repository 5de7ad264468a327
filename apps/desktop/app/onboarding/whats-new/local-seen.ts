// What each person has been told on this device: a JSON object from their ids to the newest twenty announcements. Their account
// may not know it yet.
import { isAnnouncementId } from '#shared/service/account.ts';
import { keptIn } from '../per-person.ts';

export const LOCAL_SEEN_KEY = 'lx_news_seen';

const MOST_KEPT = 20;

export function readLocalSeen(text: string | null | undefined, userId: string | null | undefined): string[] {
  return userId ? textsOf(keptIn(text), userId).filter(isAnnouncementId) : [];
}

/** The text to keep from now on. */
export function writeLocalSeen(text: string | null | undefined, userId: string, id: string): string {
  const kept = keptIn(text);
  const seen = [...new Set([...textsOf(kept, userId), id])].slice(-MOST_KEPT);
  return JSON.stringify({ ...kept, [userId]: seen });
}

function textsOf(kept: Record<string, unknown>, userId: string): string[] {
  const seen = Object.hasOwn(kept, userId) ? kept[userId] : [];
  return Array.isArray(seen) ? seen.filter((id) => typeof id === 'string') : [];
}
