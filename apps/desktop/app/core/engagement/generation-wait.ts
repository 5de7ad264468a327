// How long people wait for an AI to make something, and how it ends.
import { report } from './report.ts';

export interface GenWait {
  /** What is being made. */
  kind: string;
  /** Milliseconds since 1970. */
  startedAt: number;
  attemptOrdinal: number;
  /** The page was hidden at some time of the wait. */
  wasBackgrounded: boolean;
  settled: boolean;
}

export type GenOutcome = 'succeeded' | 'failed' | 'cancelled';

/**
 * A second call for a run that is being waited for can only move its start earlier. `attempt`: which try of the same request
 * it is, from 1.
 */
export function beginGenWait(
  key: string | null | undefined,
  kind: string,
  { startedAt = 0, attempt = 1 } = {},
): void {
  if (!key) return;
  const known = waits.get(key);
  if (known && !known.settled) {
    if (startedAt > 0) known.startedAt = Math.min(known.startedAt, startedAt);
    return;
  }
  watchVisibility();
  waits.set(key, {
    kind,
    startedAt: startedAt > 0 ? startedAt : Date.now(),
    attemptOrdinal: attempt,
    wasBackgrounded: document.visibilityState === 'hidden',
    settled: false,
  });
}

/** Only the first outcome of a run counts. `errorKind` says what made it fail. */
export function settleGenWait(key: string, outcome: GenOutcome, errorKind?: string | null): void {
  const wait = waits.get(key);
  if (!wait) return;
  wait.settled = true;
  waits.delete(key);
  const { kind, startedAt, attemptOrdinal, wasBackgrounded } = wait;
  report('gen_outcome', '[gen-outcome] emit failed', () => ({
    outcome,
    errorKind: outcome === 'failed' ? errorKind || 'unknown' : null,
    kind,
    waitMs: Math.max(0, Math.round(Date.now() - startedAt)),
    attemptOrdinal,
    wasBackgrounded,
  }));
}

const waits = new Map<string, GenWait>();
let isWatching = false;

function watchVisibility(): void {
  if (isWatching) return;
  isWatching = true;
  document.addEventListener('visibilitychange', () => {
    if (document.visibilityState !== 'hidden') return;
    for (const wait of waits.values()) wait.wasBackgrounded = true;
  });
}
