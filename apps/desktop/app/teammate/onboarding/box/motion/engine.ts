// What moves in the box: springs, bodies, timed movements and waits, all in one loop of frames. Once everything rests,
// there are no frames.
import { bouncy, type Ease, easeOut } from './curves.ts';
import { Spring, type SpringHost } from './spring.ts';

export interface FrameHost {
  raf(draw: () => void): number;
  caf(handle: number): void;
  now(): number;
}

export const BROWSER: FrameHost = {
  raf: (draw) => requestAnimationFrame(draw),
  caf: (handle) => cancelAnimationFrame(handle),
  now: () => performance.now(),
};

export interface Body {
  /** Whether it still moves after `h` seconds more. */
  step(h: number): boolean;
}

interface Timed {
  began: number;
  ms: number;
  /** Hears of each frame; a wait has none. */
  apply?: (share: number) => void;
  ease: Ease;
  end(): void;
}

/** A longer step would throw a stiff spring ever further out. */
const STEP_S = 1 / 120;
/** What comes after a longer pause goes on from where it was. */
const LONGEST_FRAME_MS = 100;

export class Engine implements SpringHost {
  readonly reduced: boolean;
  readonly strict: boolean;
  render: () => void = () => {};
  onFrame: (ms: number) => void = () => {};
  /** How many were drawn. */
  frames = 0;

  readonly #host: FrameHost;
  readonly #springs = new Set<Spring>();
  readonly #bodies = new Set<Body>();
  readonly #timed = new Set<Timed>();
  #handle: number | null = null;
  #last = 0;
  #isStale = false;
  #isHurried = false;
  #isStopped = false;

  constructor({ reduced = false, strict = false } = {}, host: FrameHost = BROWSER) {
    this.reduced = reduced;
    this.strict = strict;
    this.#host = host;
  }

  /** How many things move. */
  get active(): number {
    return this.#springs.size + this.#bodies.size + this.#timed.size;
  }

  get jumps(): boolean {
    return this.reduced || this.#isHurried;
  }

  now(): number {
    return this.#host.now();
  }

  spring(value: number, stiffness?: number, damping?: number): Spring {
    return new Spring(this, value, stiffness, damping);
  }

  bouncy(stiffness: number, ratio: number): number {
    return bouncy(stiffness, ratio);
  }

  add(spring: Spring): void {
    this.#springs.add(spring);
    this.wake();
  }

  drop(spring: Spring): void {
    this.#springs.delete(spring);
  }

  body(body: Body): void {
    this.#bodies.add(body);
    this.wake();
  }

  /** One frame is drawn even when nothing moves. */
  wake(): void {
    this.#isStale = true;
    this.#run();
  }

  wait(ms: number): Promise<void> {
    if (ms <= 0 || this.#isHurried) return Promise.resolve();
    return this.#time({ ms, ease: easeOut });
  }

  /** Tells `apply` how far it is, from 0 to 1, and at once the end where nothing moves. */
  tween(ms: number, apply: (share: number) => void, ease: Ease = easeOut): Promise<void> {
    if (ms > 0 && !this.jumps) return this.#time({ ms, apply, ease });
    apply(1);
    this.wake();
    return Promise.resolve();
  }

  /** Whatever moves is at its end now, and what follows it, too, until `isHurried` is taken back. */
  hurry(isHurried: boolean): void {
    this.#isHurried = isHurried;
    if (!isHurried) return;
    for (const spring of [...this.#springs]) spring.set(spring.t);
    for (const timed of [...this.#timed]) this.#end(timed);
  }

  /** For good. Whoever still waits is never answered. */
  stop(): void {
    this.#isStopped = true;
    if (this.#handle !== null) this.#host.caf(this.#handle);
    this.#handle = null;
    this.#springs.clear();
    this.#bodies.clear();
    this.#timed.clear();
  }

  #time(how: Pick<Timed, 'ms' | 'apply' | 'ease'>): Promise<void> {
    return new Promise((resolve) => {
      this.#timed.add({ ...how, began: this.now(), end: resolve });
      this.#run();
    });
  }

  #end(timed: Timed): void {
    this.#timed.delete(timed);
    timed.apply?.(1);
    timed.end();
  }

  #run(): void {
    if (this.#handle !== null || this.#isStopped) return;
    this.#last = this.now();
    this.#handle = this.#host.raf(this.#frame);
  }

  readonly #frame = (): void => {
    const now = this.now();
    const ms = now - this.#last;
    this.#last = now;
    // Waiting alone changes nothing that is seen.
    const isMoving = this.#springs.size + this.#bodies.size > 0 || [...this.#timed].some(({ apply }) => apply);
    this.#step(Math.min(ms, LONGEST_FRAME_MS) / 1000);
    for (const timed of [...this.#timed]) this.#follow(timed, now);
    if (isMoving || this.#isStale) {
      this.#isStale = false;
      this.frames++;
      this.render();
      this.onFrame(ms);
    }
    if (this.#isStopped) return;
    this.#handle = this.active > 0 || this.#isStale ? this.#host.raf(this.#frame) : null;
  };

  #step(seconds: number): void {
    const steps = Math.ceil(seconds / STEP_S);
    const h = seconds / steps;
    for (let step = 0; step < steps; step++) {
      for (const spring of [...this.#springs]) spring.step(h);
      for (const body of [...this.#bodies]) if (!body.step(h)) this.#bodies.delete(body);
    }
  }

  #follow(timed: Timed, now: number): void {
    const share = (now - timed.began) / timed.ms;
    if (share >= 1) this.#end(timed);
    else timed.apply?.(timed.ease(Math.max(0, share)));
  }
}
