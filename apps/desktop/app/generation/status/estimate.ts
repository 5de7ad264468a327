// The time that is left, counted down evenly: a new estimate of the service moves it, but never makes it jump.

export interface EtaDeadline {
  /** When the shown time reaches nothing. */
  deadlineAtMs: number;
  lastServerEtaMs: number;
  atMs: number;
}

/** So much of the way to a shorter or a longer estimate is gone at once. */
const ETA_EASE_DOWN = 0.6;
const ETA_EASE_UP = 0.35;
/** The most that the shown time grows or shrinks, for each millisecond since the last estimate. */
const ETA_CLIENT_GROWTH_RATIO = 0.5;
const ETA_CLIENT_SHRINK_RATIO = 3;

/** Null for an estimate that is none. */
export function reconcileEtaDeadline(
  previous: EtaDeadline | null | undefined,
  estimateMs: number,
  now: number,
): EtaDeadline | null {
  if (!Number.isFinite(estimateMs) || estimateMs < 0) return null;
  const from = (left: number): EtaDeadline => ({
    deadlineAtMs: now + left,
    lastServerEtaMs: estimateMs,
    atMs: now,
  });
  if (!previous) return from(estimateMs);
  const elapsed = Math.max(0, now - previous.atMs);
  const left = Math.max(0, previous.deadlineAtMs - now);
  const moved = (estimateMs - left) * (estimateMs < left ? ETA_EASE_DOWN : ETA_EASE_UP);
  const change = Math.min(
    elapsed * ETA_CLIENT_GROWTH_RATIO,
    Math.max(-elapsed * ETA_CLIENT_SHRINK_RATIO, moved),
  );
  return from(Math.max(0, left + change));
}
