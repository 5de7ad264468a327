/** A map that holds at most `max` keys and forgets the one that was used longest ago. */
export class Lru<K, V> {
  readonly max: number;
  // The first key is the one that was used longest ago.
  readonly #held = new Map<K, V>();

  constructor(max: number) {
    this.max = max;
  }

  get size(): number {
    return this.#held.size;
  }

  get(key: K): V | undefined {
    const value = this.#held.get(key);
    if (value === undefined && !this.#held.has(key)) return undefined;
    this.#held.delete(key);
    this.#held.set(key, value as V);
    return value;
  }

  /** Looks without using the key. */
  has(key: K): boolean {
    return this.#held.has(key);
  }

  set(key: K, value: V): void {
    this.#held.delete(key);
    this.#held.set(key, value);
    while (this.#held.size > this.max) this.#held.delete(this.#held.keys().next().value as K);
  }

  clear(): void {
    this.#held.clear();
  }
}
