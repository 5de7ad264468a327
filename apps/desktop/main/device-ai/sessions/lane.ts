// One thing after the other for each session: what the person waits for goes before the rest. Nobody is interrupted.
import type { SessionPriority } from './session-types.ts';

type Release = () => void;

export class Lane {
  #isBusy = false;
  readonly #waiting: { isForeground: boolean; grant: (release: Release) => void }[] = [];

  get idle(): boolean {
    return !this.#isBusy && this.#waiting.length === 0;
  }

  get fgWaiting(): boolean {
    return this.#waiting[0]?.isForeground === true;
  }

  /** Gives the function that frees the lane again. */
  acquire(priority: SessionPriority = 'bg'): Promise<Release> {
    return new Promise((grant) => {
      const isForeground = priority === 'fg';
      const firstBackground = this.#waiting.findIndex((waiter) => !waiter.isForeground);
      const at = isForeground && firstBackground >= 0 ? firstBackground : this.#waiting.length;
      this.#waiting.splice(at, 0, { isForeground, grant });
      this.#pump();
    });
  }

  async run<T>(priority: SessionPriority, work: () => T | Promise<T>): Promise<T> {
    const release = await this.acquire(priority);
    try {
      return await work();
    } finally {
      release();
    }
  }

  #pump(): void {
    if (this.#isBusy) return;
    const next = this.#waiting.shift();
    if (!next) return;
    this.#isBusy = true;
    let isHeld = true;
    next.grant(() => {
      if (!isHeld) return;
      isHeld = false;
      this.#isBusy = false;
      this.#pump();
    });
  }
}
