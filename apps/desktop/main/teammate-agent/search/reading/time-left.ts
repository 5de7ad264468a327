// How long the reading of files still takes, from how fast it went since it began.

/** What is read in the first moments tells little of the rest. */
const TELLING_MS = 5000;

export class TimeLeft {
  #since: { at: number; done: number } | null = null;

  /** In milliseconds. Undefined as long as nobody knows, and once all is read. */
  of(done: number, total: number, now = Date.now()): number | undefined {
    if (done >= total) this.#since = null;
    // What was read before may have to be read anew.
    else if (!this.#since || done < this.#since.done) this.#since = { at: now, done };
    else {
      const [passed, read] = [now - this.#since.at, done - this.#since.done];
      if (passed >= TELLING_MS && read > 0) return (passed / read) * (total - done);
    }
    return undefined;
  }
}
