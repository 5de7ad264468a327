// Changes of one path happen one after the other, in the order they were asked for; different paths don't wait
// for each other. Paths that differ only in letter case share a queue: on many disks they are one file.

export class PathLocks {
  readonly #tails = new Map<string, Promise<void>>();

  /** Runs the operation when it holds every path's queue. Call it no second time from inside for the same path. */
  run<T>(rels: string[], operation: () => Promise<T>): Promise<T> {
    // Always taken in the same order, so that two changes never wait for each other.
    const keys = [...new Set(rels.map((rel) => rel.toLowerCase()))].sort();
    return keys.reduceRight<() => Promise<T>>((inner, key) => () => this.#runOne(key, inner), operation)();
  }

  async #runOne<T>(key: string, operation: () => Promise<T>): Promise<T> {
    const before = this.#tails.get(key);
    const { promise: tail, resolve: release } = Promise.withResolvers<void>();
    this.#tails.set(key, tail);
    await before;
    try {
      return await operation();
    } finally {
      if (this.#tails.get(key) === tail) this.#tails.delete(key);
      release();
    }
  }
}
