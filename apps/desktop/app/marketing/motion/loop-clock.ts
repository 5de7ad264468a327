// The clock of what plays by itself on the public pages. It runs only while nothing holds it, keeps its place over every
// pause, and asks for no frames meanwhile.

/** A returning tab, or one that stalled, doesn't jump ahead. */
const LONGEST_STEP_MS = 64;
const FIRST_STEP_MS = 16;

export type Hold = 'unmounted' | 'offscreen' | 'hidden' | 'focus' | 'use';

export interface Loop<Snapshot> {
  /** Made for somebody who asks for less motion: it never advances. */
  readonly reduced: boolean;
  /** Hears when what is shown has changed. Answers the function that ends it. */
  subscribe(hear: () => void): () => void;
  snapshot(): Snapshot;
  hold(key: Hold, on: boolean): void;
  /** A loop is born unmounted. */
  mount(on: boolean): void;
}

export interface LoopScript<Snapshot> {
  total: number;
  reduced: boolean;
  /** What is shown at that time. The last snapshot itself, when nothing in it has changed. */
  show(time: number, holds: ReadonlySet<Hold>, last: Snapshot | null): Snapshot;
}

export function createLoop<Snapshot>({ total, reduced, show }: LoopScript<Snapshot>): Loop<Snapshot> {
  const holds = new Set<Hold>(['unmounted']);
  const listeners = new Set<() => void>();
  let time = 0;
  let frame = 0;
  let lastFrame: number | null = null;
  let snapshot = show(0, holds, null);

  const publish = (): void => {
    const next = show(time, holds, snapshot);
    if (next === snapshot) return;
    snapshot = next;
    for (const hear of [...listeners]) hear();
  };
  const step = (now: number): void => {
    frame = 0;
    if (holds.size > 0) return;
    time += lastFrame === null ? FIRST_STEP_MS : Math.min(now - lastFrame, LONGEST_STEP_MS);
    lastFrame = now;
    publish();
    // Whoever heard of it may have held the loop, or let it go again.
    if (holds.size === 0 && !frame) frame = requestAnimationFrame(step);
  };
  const start = (): void => {
    if (reduced || frame || holds.size > 0 || total <= 0) return;
    lastFrame = null;
    frame = requestAnimationFrame(step);
  };
  const hold = (key: Hold, on: boolean): void => {
    if (holds.has(key) === on) return;
    if (on) {
      holds.add(key);
      cancelAnimationFrame(frame);
      frame = 0;
    } else {
      holds.delete(key);
      start();
    }
    publish();
  };
  return {
    reduced,
    subscribe(hear) {
      listeners.add(hear);
      return () => void listeners.delete(hear);
    },
    snapshot: () => snapshot,
    hold,
    mount: (on) => hold('unmounted', !on),
  };
}
