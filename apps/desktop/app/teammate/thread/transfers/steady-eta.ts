// How long a transfer will still take, in words that stand still: single seconds would never read the same twice.

export interface TimeLeft {
  key: 'sec' | 'min' | 'hr';
  /** Hours have one decimal. */
  n: number;
}

export interface EtaMemo {
  eta: TimeLeft | null;
  /** Another one that has been seen so often, and isn't shown yet. */
  pending: { eta: TimeLeft; count: number } | null;
  /** When a change was weighed last. */
  evalAt: number;
}

const HOLD_MS = 900;
const SIGHTINGS = 2;
/** By so much it never goes up. */
const SMALL_STEP: Record<TimeLeft['key'], number> = { sec: 5, min: 1, hr: 0.1 };

/** Rounded up: to five seconds, a minute, a tenth of an hour. */
export function timeLeft(seconds: number): TimeLeft {
  if (seconds <= 55) return { key: 'sec', n: Math.max(5, Math.ceil(seconds / 5) * 5) };
  if (seconds <= 59 * 60) return { key: 'min', n: Math.ceil(seconds / 60) };
  return { key: 'hr', n: Math.ceil(seconds / 360) / 10 };
}

/** What to show now. Another value takes over once it was seen twice, 900 ms apart. */
export function steadyEta(memo: EtaMemo, now: number, candidate: TimeLeft | null): TimeLeft | null {
  const { eta: shown, pending } = memo;
  if (!candidate || !shown) {
    Object.assign(memo, { eta: candidate, pending: null, ...(candidate && { evalAt: now }) });
    return candidate;
  }
  if (isSame(candidate, shown)) {
    memo.pending = null;
    return shown;
  }
  if (now - memo.evalAt < HOLD_MS) return shown;
  memo.evalAt = now;
  const step = candidate.n - shown.n;
  if (candidate.key === shown.key && step > 0 && step <= SMALL_STEP[shown.key] + 1e-9) {
    memo.pending = null;
    return shown;
  }
  const count = pending && isSame(pending.eta, candidate) ? pending.count + 1 : 1;
  const isSure = count >= SIGHTINGS;
  memo.pending = isSure ? null : { eta: candidate, count };
  if (isSure) memo.eta = candidate;
  return memo.eta;
}

function isSame(one: TimeLeft, other: TimeLeft): boolean {
  return one.key === other.key && one.n === other.n;
}
