// What tips know of a person and those around them.
import { greetingName } from '../../chat/chips/greeting.ts';

/** "unknown" while nobody has said. */
export type Known = boolean | 'unknown';

export const NEW_ACCOUNT_WINDOW_MS = 24 * 3600_000;

/** Whether they work with others already. `sharedWith` counts people; null while that isn't known. */
export function sharesAlready(
  workspaces: readonly { kind?: string; memberCount?: number }[] | null,
  folders: readonly { isOwner?: boolean; hasOtherMembers?: boolean }[],
  sharedWith: number | null,
): Known {
  if (sharedWith !== null && sharedWith > 0) return true;
  if (workspaces?.some(({ kind, memberCount = 0 }) => kind === 'STANDARD' && memberCount > 1)) return true;
  if (folders.some(({ isOwner, hasOtherMembers }) => isOwner && hasOtherMembers)) return true;
  return workspaces === null || sharedWith === null ? 'unknown' : false;
}

export interface OthersOnPage {
  count: number;
  /** Of the only other person. */
  firstName: string | null;
  /** Sorted. */
  ids: readonly string[];
}

/** Each person once, in however many windows they have the page. */
export function othersOnPage(
  present: readonly { userId?: string; displayName?: string }[],
  ownId: string | null,
): OthersOnPage {
  const names = new Map<string, string | undefined>();
  for (const { userId, displayName } of present)
    if (userId && userId !== ownId && !names.has(userId)) names.set(userId, displayName);
  const ids = [...names.keys()].sort();
  const firstName = ids.length === 1 ? (greetingName(names.get(ids[0]!)) ?? null) : null;
  return { count: ids.length, firstName, ids };
}

/** An account without a date, or with one that nobody can read, isn't new. */
export function isNewAccount(createdAt: string | null | undefined, now: number): boolean {
  const age = ageOfAccount(createdAt, now);
  return age !== null && age >= 0 && age < NEW_ACCOUNT_WINDOW_MS;
}

/** In milliseconds. */
export function ageOfAccount(createdAt: string | null | undefined, now: number): number | null {
  const since = Date.parse(createdAt ?? '');
  return Number.isNaN(since) ? null : now - since;
}
