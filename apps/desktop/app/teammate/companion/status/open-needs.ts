// The asks of all teams that wait on the person.
import type { ReceivedAsk } from '#shared/teammate/records/asks.ts';
import { waitsOnMe } from '../../thread/view-model/waiting.ts';
import type { OpenNeed } from './reduce.ts';

/**
 * A rejection from `workspaces` or `received` makes the whole result null. One from `deviceId`
 * only leaves the device unknown.
 */
export interface NeedsReader {
  workspaces(): Promise<readonly { id: string }[]>;
  deviceId(): Promise<string | null>;
  received(workspaceId: string): Promise<readonly ReceivedAsk[]>;
}

/**
 * Teams beyond the first twelve, in the order the reader gives them, are not read, and that alone
 * doesn't make the result null.
 */
export const MAX_WEB_WORKSPACES = 12;

const WHO_MAX = 60;

/** Null when any of it couldn't be read: half a count would be a wrong one. */
export async function webOpenNeeds(reader: NeedsReader, now: number): Promise<OpenNeed[] | null> {
  try {
    const known = (await reader.workspaces()).filter(({ id }) => typeof id === 'string' && id);
    const deviceId = await reader.deviceId().catch(() => null);
    const ids = known.slice(0, MAX_WEB_WORKSPACES).map(({ id }) => id);
    const lists = await Promise.all(ids.map((id) => reader.received(id)));
    const needs = new Map<string, OpenNeed>();
    // Kept apart from `needs`, so that the first ask with a target decides even when it doesn't
    // wait: a later duplicate can't bring that target back.
    const seen = new Set<string>();
    for (const ask of lists.flatMap((list) => (Array.isArray(list) ? list : [])) as ReceivedAsk[]) {
      const targetId = ask.target?.id;
      if (!targetId || seen.has(targetId)) continue;
      seen.add(targetId);
      const need = openNeed(ask, deviceId, now);
      if (need) needs.set(targetId, need);
    }
    return [...needs.values()];
  } catch {
    return null;
  }
}

/** Null when it doesn't wait on the person. */
export function openNeed(ask: ReceivedAsk, deviceId: string | null, now: number): OpenNeed | null {
  if (!waitsOnMe(ask, deviceId, now)) return null;
  // Cut to 60 UTF-16 units. A missing or empty name becomes null, so readers have one case for an
  // unknown asker.
  const who = ask.requester.displayName?.slice(0, WHO_MAX) || null;
  return {
    targetId: ask.target.id,
    askId: ask.id,
    who,
    until: Date.parse(ask.expiresAt),
    askedAt: Date.parse(ask.createdAt),
    isPending: ask.target.status === 'PENDING',
  };
}
