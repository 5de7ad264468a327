// A small store of values that may run out, for services that expect one. Nothing of it outlives the program.

export interface KeyValueStore {
  get(key: string): Promise<string | null>;
  /** Without a time to live, in seconds, the value stays. */
  set(key: string, value: string, ttlSeconds?: number): Promise<void>;
  del(key: string): Promise<void>;
}

export function memoryKv(now: () => number = Date.now): KeyValueStore {
  const entries = new Map<string, { value: string; until: number }>();
  return {
    async get(key) {
      const entry = entries.get(key);
      if (entry && entry.until > now()) return entry.value;
      entries.delete(key);
      return null;
    },
    async set(key, value, ttlSeconds) {
      entries.set(key, { value, until: ttlSeconds ? now() + ttlSeconds * 1000 : Infinity });
    },
    async del(key) {
      entries.delete(key);
    },
  };
}
