import type { AskableList } from './askable-list.ts';

export type AskableFreshness = (
  workspaceId: string,
  deviceId: string,
  list: AskableList | null | undefined,
) => AskableList | undefined;

/** Keeps the newest list of each device, so that an older one that is sent again doesn't take its place. */
export function askableFreshness(max = 2000): AskableFreshness {
  // The first key is the one that was set longest ago.
  const newest = new Map<string, AskableList>();
  return (workspaceId, deviceId, list) => {
    if (!list) return undefined;
    const key = `${workspaceId}|${deviceId}`.toLowerCase();
    const kept = newest.get(key);
    if (kept && kept.at > list.at) return kept;
    newest.delete(key);
    newest.set(key, list);
    while (newest.size > max) newest.delete(newest.keys().next().value!);
    return list;
  };
}
