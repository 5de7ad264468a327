// When several pages are written at once, one of them is watched. The view stays with it while it grows, and moves on
// to a page that is being written when it has gone quiet.

export const LANE_QUIET_MS = 2500;

export interface LaneState {
  /** The page on screen. */
  current: string | null;
  /** When each page last grew. */
  lastAt: ReadonlyMap<string, number>;
  now: number;
  quietMs?: number;
}

export function chooseLane({ current, lastAt, now, quietMs = LANE_QUIET_MS }: LaneState): string | null {
  const grows = (at: number | undefined) => at !== undefined && now - at < quietMs;
  if (current !== null && grows(lastAt.get(current))) return current;
  let latest: [page: string, at: number] | null = null;
  for (const lane of lastAt) if (!latest || lane[1] > latest[1]) latest = lane;
  if (!latest) return current;
  return grows(latest[1]) ? latest[0] : (current ?? latest[0]);
}
