// The engine's few slots: who gets one, who has to make room, and who waits.
import { setTimeout as sleep } from 'node:timers/promises';
import type { AdmittedSession, SlotAdmission } from '../scheduling/memory-admission.ts';
import type { Rejection, SessionPriority, SessionRole } from './session-types.ts';

/** What the person asks for in so many words comes before what is offered. */
const ASKED_ROLES: readonly SessionRole[] = ['chat', 'create', 'edit'];

export interface SlotsOptions {
  count: number;
  /** Refines the rule by free slots. */
  admission: (bySlots: SlotAdmission) => SlotAdmission;
  /** Those that hold a slot. */
  sessions: () => AdmittedSession[];
  /** Takes the slot of an idle session away. */
  evict: (sessionId: string) => Promise<void>;
  isDisposed: () => boolean;
  now: () => number;
  pollMs: number;
  queueTimeoutMs: number;
}

export class Slots {
  readonly #free: number[];
  /** Slots that are being emptied. */
  #freeing = 0;
  readonly #waiting: number[] = [];
  readonly #options: SlotsOptions;
  readonly #admits: SlotAdmission;

  constructor(options: SlotsOptions) {
    this.#options = options;
    this.#free = Array.from({ length: options.count }, (_, slot) => slot);
    this.#admits = options.admission(({ sessions }) => {
      if (this.#free.length > 0) return { admit: true };
      const idle = sessions.filter(({ busy }) => !busy).toSorted((a, b) => a.lastUsed - b.lastUsed)[0];
      return idle && this.#freeing === 0 ? { admit: true, evict: idle.id } : { admit: false, queue: true };
    });
  }

  /** `isOver`: nobody wants the slot any more. */
  async take(
    priority: SessionPriority,
    role: SessionRole,
    isOver: () => boolean = () => false,
  ): Promise<number | Rejection> {
    const { now, pollMs, queueTimeoutMs, isDisposed } = this.#options;
    const rank = priority === 'bg' ? 0 : ASKED_ROLES.includes(role) ? 2 : 1;
    const until = now() + queueTimeoutMs;
    this.#waiting.push(rank);
    try {
      for (;;) {
        if (isDisposed() || isOver()) return { rejected: 'busy' };
        const slot = this.#waiting.some((other) => other > rank) ? undefined : await this.#next(priority);
        if (slot !== undefined) return slot;
        if (now() >= until) return { rejected: 'busy' };
        await sleep(pollMs);
      }
    } finally {
      this.#waiting.splice(this.#waiting.indexOf(rank), 1);
    }
  }

  give(slot: number): void {
    this.#free.push(slot);
  }

  /** While it runs, nobody else has to make room. */
  async freeing(work: () => Promise<void>): Promise<void> {
    this.#freeing++;
    try {
      await work();
    } finally {
      this.#freeing--;
    }
  }

  async #next(priority: SessionPriority): Promise<number | undefined> {
    const { sessions, evict } = this.#options;
    const decision = this.#admits({ sessions: sessions(), priority });
    if (!decision.admit) return undefined;
    if (decision.evict) await evict(decision.evict);
    return this.#free.shift();
  }
}
