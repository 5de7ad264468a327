// A value on a damped spring. It moves with its engine's frames, and leaves them once it rests.
import { crit } from './curves.ts';

export interface SpringHost {
  /** Nothing moves for this person, or no longer: values are at their end at once. */
  readonly jumps: boolean;
  add(spring: Spring): void;
  drop(spring: Spring): void;
  wake(): void;
}

export interface SpringTarget {
  /** Stiffness and damping stay for later targets. */
  k?: number;
  c?: number;
  /** The velocity to begin with. */
  u?: number;
}

const STIFFNESS = 170;
const NEAR = 0.004;

export class Spring {
  readonly e: SpringHost;
  /** Value, target, and velocity per second. */
  v: number;
  t: number;
  u = 0;
  /** Stiffness and damping. */
  k: number;
  c: number;

  constructor(engine: SpringHost, value: number, stiffness = STIFFNESS, damping = crit(stiffness)) {
    this.e = engine;
    this.v = value;
    this.t = value;
    this.k = stiffness;
    this.c = damping;
  }

  get moving(): boolean {
    return this.u !== 0 || this.v !== this.t;
  }

  to(target: number, { k, c, u }: SpringTarget = {}): this {
    if (k !== undefined) this.k = k;
    if (c !== undefined) this.c = c;
    else if (k !== undefined) this.c = crit(k);
    if (this.e.jumps) return this.set(target);
    this.t = target;
    if (u !== undefined) this.u = u;
    this.e.add(this);
    return this;
  }

  kick(velocity: number): this {
    if (this.e.jumps) return this;
    this.u += velocity;
    this.e.add(this);
    return this;
  }

  /** The jump is drawn, too. */
  set(value: number): this {
    this.v = value;
    this.t = value;
    this.u = 0;
    this.e.drop(this);
    this.e.wake();
    return this;
  }

  /** `h` is in seconds. */
  step(h: number): void {
    this.u += (-this.k * (this.v - this.t) - this.c * this.u) * h;
    this.v += this.u * h;
    const isSlow = Math.abs(this.u) < NEAR * Math.max(1, this.k / 100);
    if (!isSlow || Math.abs(this.v - this.t) >= NEAR) return;
    this.v = this.t;
    this.u = 0;
    this.e.drop(this);
  }
}
