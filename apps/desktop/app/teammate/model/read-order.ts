// Reads of the service overlap, and may answer in any order. What a later read or a press here has shown is never undone by
// an earlier read.

/** How many reads in a row have to miss an ask before it leaves the screen. */
const ABSENT_CONFIRMATIONS = 3;

export class ReadOrder {
  private n = 0;
  private readonly applied = new Map<string, number>();

  /** Taken before a read begins. */
  ticket(): number {
    return ++this.n;
  }

  /** Whether the read may still change what the key stands for. */
  take(key: string, ticket: number): boolean {
    if (ticket < (this.applied.get(key) ?? 0)) return false;
    this.applied.set(key, ticket);
    return true;
  }

  /** Something has changed here: every read that is under way is too old for it. */
  stamp(key: string): void {
    this.applied.set(key, this.ticket());
  }

  reset(): void {
    this.applied.clear();
  }
}

/** A single answer that lacks an ask proves nothing: it may be cut short, or come from a service that lags behind. */
export class AbsenceCounter {
  private readonly missed = new Map<string, number>();

  /** After a full read: the ids among `shown` that are gone for good. */
  seen(shown: readonly string[], read: ReadonlySet<string>): string[] {
    const gone = shown.filter((id) => !read.has(id) && this.missOne(id));
    for (const id of read) this.hit(id);
    return gone;
  }

  /** True when the key is gone for good. */
  missOne(key: string): boolean {
    const count = (this.missed.get(key) ?? 0) + 1;
    if (count < ABSENT_CONFIRMATIONS) this.missed.set(key, count);
    else this.missed.delete(key);
    return count >= ABSENT_CONFIRMATIONS;
  }

  hit(key: string): void {
    this.missed.delete(key);
  }

  reset(): void {
    this.missed.clear();
  }
}
