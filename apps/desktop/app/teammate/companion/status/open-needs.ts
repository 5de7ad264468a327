// The asks of all teams that wait on the person.
import type { ReceivedAsk } from '#shared/teammate/records/asks.ts';
import { waitsOnMe } from '../../thread/view-model/waiting.ts';
import type { OpenNeed } from './reduce.ts';

export interface NeedsReader {
  workspaces(): Promise<readonly { id: string }[]>;
  deviceId(): Promise<string | null>;
  received(workspaceId: string): Promise<readonly ReceivedAsk[]>;
}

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
    const seen = new Set<string>();
    for (const ask of lists.flatMap((list) => (Array.isArray(list) ? list : [])) as ReceivedAsk[]) {
      const targetId = ask.target?.id;
      if (!targetId || seen.has(targetId)) continue;
      seen.add(targetId);
      if (!waitsOnMe(ask, deviceId, now)) continue;
      const who = ask.requester.displayName?.slice(0, WHO_MAX) || null;
      needs.set(targetId, { targetId, askId: ask.id, who });
    }
    return [...needs.values()];
  } catch {
    return null;
  }
}
