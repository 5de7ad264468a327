// Small stores of values by key: in memory, and one that goes on in memory when the browser refuses to keep anything.
import { pause } from '../pause.ts';

export interface KeyValueStore {
  /** Undefined for what isn't there. */
  get(key: string): Promise<unknown>;
  set(key: string, value: unknown): Promise<void>;
  delete(key: string): Promise<void>;
  /** Reads and writes in one step, so that no other tab writes between. Undefined deletes the value. */
  update?(key: string, change: (value: unknown) => unknown): Promise<void>;
  deletePrefix?(prefix: string): Promise<void>;
}

export interface MemoryStore extends Required<KeyValueStore> {
  /** All that it holds, not copied. */
  dump(): Record<string, unknown>;
}

export interface FallbackStore extends Required<KeyValueStore> {
  /** It keeps things for this tab only. */
  readonly degraded: boolean;
}

/** Keeps what JSON can hold. */
export function memoryStore(seed: object = {}): MemoryStore {
  return storeInMemory(seed, (value) => (value === undefined ? value : JSON.parse(JSON.stringify(value))));
}

/** Keeps what a database would, keys among it. */
export function structuredMemoryStore(seed: object = {}): MemoryStore {
  return storeInMemory(seed, cloneKeepingKeys);
}

/** A structured clone, in which keys stay the objects that they are where the platform can't clone them. */
export function cloneKeepingKeys<T>(value: T): T {
  try {
    return structuredClone(value);
  } catch (error) {
    if (typeof value !== 'object' || value === null) throw error;
    return cloneByHand(value) as T;
  }
}

function cloneByHand(value: unknown): unknown {
  if (typeof value === 'function' || typeof value === 'symbol') return structuredClone(value);
  if (typeof value !== 'object' || value === null) return value;
  if (typeof CryptoKey !== 'undefined' && value instanceof CryptoKey) return value;
  if (Array.isArray(value)) return value.map(cloneByHand);
  const prototype = Object.getPrototypeOf(value);
  if (prototype !== Object.prototype && prototype !== null) return structuredClone(value);
  return Object.fromEntries(Object.entries(value).map(([name, member]) => [name, cloneByHand(member)]));
}

/**
 * Whatever fails twice on `primary` breaks it for good: from then on an empty store in memory stands in, and `onRefused`
 * has heard why.
 */
export function fallbackStore(
  primary: KeyValueStore,
  { retryMs = 150, onRefused }: { retryMs?: number; onRefused?: (message: string) => void } = {},
): FallbackStore {
  let inMemory: MemoryStore | null = null;

  const run = async <T>(work: (store: KeyValueStore) => Promise<T>): Promise<T> => {
    if (inMemory) return work(inMemory);
    try {
      return await work(primary);
    } catch {
      await pause(retryMs);
    }
    try {
      return await work(inMemory ?? primary);
    } catch (error) {
      if (!inMemory) {
        inMemory = structuredMemoryStore();
        onRefused?.(error instanceof Error ? error.message : String(error));
      }
      return work(inMemory);
    }
  };

  return {
    get: (key) => run((store) => store.get(key)),
    set: (key, value) => run((store) => store.set(key, value)),
    delete: (key) => run((store) => store.delete(key)),
    update: (key, change) => run((store) => updateIn(store, key, change)),
    deletePrefix: (prefix) => run(async (store) => store.deletePrefix?.(prefix)),
    get degraded() {
      return inMemory !== null;
    },
  };
}

/** By reading and writing, where the store has no step for both. */
export async function updateIn(
  store: KeyValueStore,
  key: string,
  change: (value: unknown) => unknown,
): Promise<void> {
  if (store.update) return store.update(key, change);
  const next = change(await store.get(key));
  await (next === undefined ? store.delete(key) : store.set(key, next));
}

function storeInMemory(seed: object, copy: <T>(value: T) => T): MemoryStore {
  const values = new Map<string, unknown>(Object.entries(seed));
  const put = (key: string, value: unknown) => {
    if (value === undefined) values.delete(key);
    else values.set(key, copy(value));
  };
  return {
    get: async (key) => copy(values.get(key)),
    set: async (key, value) => put(key, value),
    delete: async (key) => void values.delete(key),
    update: async (key, change) => put(key, change(copy(values.get(key)))),
    async deletePrefix(prefix) {
      for (const key of [...values.keys()]) if (key.startsWith(prefix)) values.delete(key);
    },
    dump: () => Object.fromEntries(values),
  };
}
