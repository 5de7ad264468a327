// A small store of values that may run out, for services that expect one. Nothing of it outlives the program.

export interface KeyValueStore {
  get(key: string): Promise<string | null>;
  /** Without a time to live, in seconds, the value stays. */
  set(key: string, value: string, ttlSeconds?: number): Promise<void>;
  del(key: string): Promise<void>;
}

export class MemoryKeyValueStore implements KeyValueStore {
  active = true;
  readonly #now: () => number;
  readonly #entries = new Map<string, { value: string; expires: number }>();

  constructor(now: () => number = Date.now) {
    this.#now = now;
  }

  async get(key: string): Promise<string | null> {
    const entry = this.active ? this.#entries.get(key) : undefined;
    if (entry && entry.expires > this.#now()) return entry.value;
    if (entry) this.#entries.delete(key);
    return null;
  }

  async set(key: string, value: string, ttlSeconds?: number): Promise<void> {
    if (!this.active) return;
    const lasts = ttlSeconds === undefined ? Number.POSITIVE_INFINITY : Math.max(0, ttlSeconds) * 1000;
    this.#entries.set(key, { value, expires: this.#now() + lasts });
  }

  async del(key: string): Promise<void> {
    this.#entries.delete(key);
  }

  clear(): void {
    this.#entries.clear();
  }

  /** For good. */
  dispose(): void {
    this.active = false;
    this.clear();
  }
}
