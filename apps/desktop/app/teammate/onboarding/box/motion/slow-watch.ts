// Notices that a device can't keep up: many frames in a row of which a quarter came late.

const WINDOW = 20;
const THREE_QUARTERS = 15;
const LATE_MS = 26;
const MOST_SLOW = 24;

export class SlowWatch {
  readonly recent: number[] = [];
  /** One more for each slow window, one less for each good one. */
  slow = 0;

  /** Takes the time since the last frame, and answers whether the device runs slow. */
  push(ms: number): boolean {
    this.recent.push(ms);
    if (this.recent.length > WINDOW) this.recent.shift();
    if (this.recent.length < WINDOW) return false;
    const isLate = this.recent.toSorted((a, b) => a - b)[THREE_QUARTERS]! > LATE_MS;
    this.slow = Math.max(0, this.slow + (isLate ? 1 : -1));
    return this.slow > MOST_SLOW;
  }
}
