// Whether the empty chat shows a person what a film is: on their first visits, until they have watched it or made one.
import { readOfPerson, writeOfPerson } from '../../per-person.ts';
import { CHAT_VIDEO_EXAMPLE_ID } from '../announcements.ts';

export const CHAT_EXAMPLE_KEY = 'lx_chat_example';
export const WHATS_NEW_VISIT_MS = 30 * 60_000;
export const CHAT_EXAMPLE_MAX_VISITS = 3;

const MOST_VISITS = 99;

export interface ChatExampleRecord {
  visits: number;
  /** In milliseconds since the epoch; 0 before the first. */
  lastAt: number;
  done: boolean;
}

export function readChatExample(
  text: string | null | undefined,
  userId: string | null | undefined,
): ChatExampleRecord {
  const kept = readOfPerson(text, userId);
  const { visits, lastAt, done } = (typeof kept === 'object' && kept ? kept : {}) as Record<string, unknown>;
  const count = Number(visits ?? 0);
  const at = Number(lastAt ?? 0);
  return {
    visits: Number.isFinite(count) && count >= 0 ? Math.min(Math.floor(count), MOST_VISITS) : 0,
    lastAt: Number.isFinite(at) && at > 0 ? at : 0,
    done: done === true,
  };
}

/** The text to keep from now on. */
export function writeChatExample(
  text: string | null | undefined,
  userId: string,
  record: ChatExampleRecord,
): string {
  return writeOfPerson(text, userId, record, { moves: true });
}

export interface ChatExampleFacts {
  signedIn: boolean;
  guest: boolean;
  available: boolean;
  /** They have made no film yet; missing while nobody can say. */
  isNew?: boolean | null;
  /** What their account has seen; missing while it is on its way. */
  seen?: readonly string[] | null;
  rec: ChatExampleRecord;
  now: number;
}

export type ChatExampleDecision =
  | { show: false; reason: 'no-user' | 'guest' | 'unavailable' | 'unknown' | 'made-one' | 'done' | 'cap' }
  | { show: true; newVisit: boolean; lastVisit: boolean };

export function chatExampleDecision(facts: ChatExampleFacts): ChatExampleDecision {
  const { isNew, seen, rec, now } = facts;
  const not = (reason: Extract<ChatExampleDecision, { show: false }>['reason']) =>
    ({ show: false, reason }) as const;
  if (!facts.signedIn) return not('no-user');
  if (facts.guest) return not('guest');
  if (!facts.available) return not('unavailable');
  if (isNew == null || !Array.isArray(seen)) return not('unknown');
  if (!isNew) return not('made-one');
  if (rec.done || seen.includes(CHAT_VIDEO_EXAMPLE_ID)) return not('done');
  const since = now - rec.lastAt;
  const isSameVisit = rec.lastAt > 0 && since >= 0 && since < WHATS_NEW_VISIT_MS;
  if (!isSameVisit && rec.visits >= CHAT_EXAMPLE_MAX_VISITS) return not('cap');
  const visits = rec.visits + (isSameVisit ? 0 : 1);
  return { show: true, newVisit: !isSameVisit, lastVisit: visits >= CHAT_EXAMPLE_MAX_VISITS };
}
