// The clock of what plays by itself on the public pages. It runs only while nothing holds it, keeps its place over every
// pause, and asks for no frames while nothing moves.

/** A returning tab, or one that stalled, doesn't jump ahead. */
const LONGEST_STEP_MS = 64;
const FIRST_STEP_MS = 16;

/** "turn": something beside it is moving. "focus" and "use": the person is looking at it. */
export type Hold = 'unmounted' | 'offscreen' | 'hidden' | 'turn' | 'focus' | 'use';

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
  /** For how long from that time on nothing moves. */
  rest(time: number): number;
}

export function createLoop<Snapshot>({ total, reduced, show, rest }: LoopScript<Snapshot>): Loop<Snapshot> {
  const holds = new Set<Hold>(['unmounted']);
  const listeners = new Set<() => void>();
  let time = 0;
  let lastFrame: number | null = null;
  /** Gives up the frame, or the rest, that is being waited for. */
  let stop: (() => void) | null = null;
  let snapshot = show(0, holds, null);

  const publish = (): void => {
    const next = show(time, holds, snapshot);
    if (next === snapshot) return;
    snapshot = next;
    for (const hear of [...listeners]) hear();
  };
  const step = (now: number): void => {
    stop = null;
    time += lastFrame === null ? FIRST_STEP_MS : Math.min(now - lastFrame, LONGEST_STEP_MS);
    lastFrame = now;
    publish();
    goOn();
  };
  const sit = (ms: number): void => {
    const began = performance.now();
    const timer = setTimeout(() => {
      stop = null;
      time += ms;
      start();
    }, ms);
    stop = () => {
      clearTimeout(timer);
      time += Math.min(performance.now() - began, ms);
    };
  };
  /** Whoever heard of a change may have held the loop, or started it again. */
  const goOn = (): void => {
    if (stop || holds.size > 0) return;
    const still = rest(time);
    if (still > LONGEST_STEP_MS) sit(still);
    else {
      const frame = requestAnimationFrame(step);
      stop = () => cancelAnimationFrame(frame);
    }
  };
  const start = (): void => {
    if (reduced || total <= 0) return;
    lastFrame = null;
    goOn();
  };
  const hold = (key: Hold, on: boolean): void => {
    if (holds.has(key) === on) return;
    if (on) {
      holds.add(key);
      stop?.();
      stop = null;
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

/** One of the two moves at a time. What would begin meanwhile waits where it rests, so nobody sees it wait. */
export function takeTurns(one: Loop<{ resting: boolean }>, other: Loop<{ resting: boolean }>): () => void {
  const look = (): void => {
    const [oneRests, otherRests] = [one.snapshot().resting, other.snapshot().resting];
    one.hold('turn', oneRests && !otherRests);
    other.hold('turn', otherRests && !oneRests);
  };
  look();
  const ends = [one.subscribe(look), other.subscribe(look)];
  return () => {
    for (const end of ends) end();
    one.hold('turn', false);
    other.hold('turn', false);
  };
}
