// What Vyr holds. One prop at a time: the next one waits until the last has left.

import { HANDOFF_MS, LEAVE_MS, type PropKind } from './props.ts';

export interface HeldProp {
  kind: PropKind;
  /** May lie ahead. */
  start: number;
  leftAt: number | null;
  handoff: boolean;
}

/** How long a sheet stays when its making has ended and nothing has come of it yet. */
export const SHEET_GRACE_MS = 2500;

export class Hand {
  up: HeldProp | null = null;
  private next: { kind: PropKind; from: number } | null = null;
  private graceEnds: number | null = null;

  get isBusy(): boolean {
    return Boolean(this.up || this.next);
  }

  /** Takes what an activity needs; null for one that needs nothing. */
  ask(kind: PropKind | null, now: number): void {
    const { up } = this;
    if (kind && up?.kind === kind && up.leftAt === null) {
      this.graceEnds = null;
      return;
    }
    if (!kind && this.holdsWork()) {
      this.graceEnds ??= now + SHEET_GRACE_MS;
      return;
    }
    this.letGo(now);
    if (kind) this.queue(kind, now);
    else if (this.next?.kind !== 'sparks') this.next = null;
  }

  /** Comes as soon as what is held now has left. */
  queue(kind: PropKind, now: number): void {
    const { up } = this;
    const leaves = up?.leftAt != null ? up.leftAt + (up.handoff ? HANDOFF_MS : LEAVE_MS) : now;
    this.next = { kind, from: Math.max(now, leaves) };
  }

  /** Shows it at once, as if it had come at a time of its own. */
  show(kind: PropKind, start: number): void {
    this.up = { kind, start, leftAt: null, handoff: false };
    this.next = null;
  }

  /** Hands over the sheet or picture that is held. False when there is none. */
  handOver(now: number): boolean {
    if (!this.holdsWork()) return false;
    this.letGo(now);
    this.up!.handoff = true;
    return true;
  }

  /** What is held at a moment; the caller drops it once nothing can be seen of it. */
  at(now: number): HeldProp | null {
    if (!this.up && this.next && this.next.from <= now) this.show(this.next.kind, now);
    if (this.graceEnds !== null && this.graceEnds <= now) this.letGo(now);
    return this.up;
  }

  drop(): void {
    this.up = null;
    this.graceEnds = null;
  }

  private holdsWork(): boolean {
    const { up } = this;
    return up !== null && up.leftAt === null && (up.kind === 'sheet' || up.kind === 'picture');
  }

  private letGo(now: number): void {
    this.graceEnds = null;
    if (this.up) this.up.leftAt ??= now;
  }
}
