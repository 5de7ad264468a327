// For tests: one clock for several windows. Time stands still until the test lets it go on, and whatever waits for it,
// timers of the program's own and messages on their way, happens in one order, which is the same each time.

interface Waiting {
  at: number;
  order: number;
  run(): void;
}

export class TestClock {
  now = 0;
  #order = 0;
  #waiting = new Map<number, Waiting>();

  after(ms: number, run: () => void): number {
    const order = ++this.#order;
    this.#waiting.set(order, { at: this.now + Math.max(0, ms || 0), order, run });
    return order;
  }

  /** Runs everything that is due within this time. */
  async pass(ms: number): Promise<void> {
    const until = this.now + ms;
    for (let next = this.#next(until); next; next = this.#next(until)) {
      this.#waiting.delete(next.order);
      this.now = Math.max(this.now, next.at);
      next.run();
      await settled();
    }
    this.now = until;
  }

  /** Whoever asks a window for the time, or to be called later, asks this clock from now on; chance is `random`. */
  rule(window: Window, random: () => number): void {
    const later = (run: (...args: never[]) => void, ms = 0, ...args: never[]) =>
      this.after(ms, () => run(...args));
    const forget = (order: number) => void this.#waiting.delete(order);
    const frame = (run: (now: number) => void) => this.after(16, () => run(this.now));
    const idle = (run: (deadline: unknown) => void) =>
      this.after(1, () => run({ didTimeout: false, timeRemaining: () => 50 }));
    Object.assign(window, {
      setTimeout: later,
      clearTimeout: forget,
      setInterval: () => 0,
      requestAnimationFrame: frame,
      cancelAnimationFrame: forget,
      requestIdleCallback: idle,
      cancelIdleCallback: forget,
    });
    const { Date: TheirDate, Math: TheirMath, crypto, performance } = window as unknown as typeof globalThis;
    TheirMath.random = random;
    crypto.getRandomValues = ((values: Uint32Array) => {
      for (const at of values.keys()) values[at] = random() * 2 ** 32;
      return values;
    }) as never;
    TheirDate.now = () => 1_800_000_000_000 + this.now;
    performance.now = () => this.now;
  }

  #next(until: number): Waiting | undefined {
    let first: Waiting | undefined;
    for (const one of this.#waiting.values()) {
      if (one.at <= until && (!first || one.at < first.at)) first = one;
    }
    return first;
  }
}

/** What follows at once, such as the observers of a page and the news of a moved caret, has run. */
function settled(): Promise<void> {
  return scheduler.postTask(() => {}, { priority: 'background' });
}

declare const scheduler: { postTask(run: () => void, options: { priority: 'background' }): Promise<void> };
