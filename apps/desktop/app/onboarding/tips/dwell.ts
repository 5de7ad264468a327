// How long a tip has been looked at. One that flashed by isn't counted: it may come again.
export interface Dwell {
  /** It has counted as seen. */
  seen: boolean;
  /** Milliseconds shown while somebody was there. */
  dwelt: number;
  /** When it was looked at last. */
  at: number;
}

export const SEEN_AFTER_MS = 3000;

export function beginDwell(now: number): Dwell {
  return { seen: false, dwelt: 0, at: now };
}

export function dwellTick(dwell: Dwell, now: number, isAttended: boolean): Dwell {
  const dwelt = dwell.dwelt + (isAttended ? Math.max(0, now - dwell.at) : 0);
  return { seen: dwell.seen || dwelt >= SEEN_AFTER_MS, dwelt, at: now };
}

export type LeaveAction = 'left' | 'anchor' | 'try' | 'close';

/** "left" is nobody's answer: before the tip was seen, its place is free again. */
export function dwellLeave(dwell: Dwell | null, action: LeaveAction): { record: boolean; release: boolean } {
  const isCounted = action !== 'left' || dwell?.seen === true;
  return { record: isCounted, release: !isCounted };
}
