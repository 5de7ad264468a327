// Those who listen to one thing. One that fails doesn't keep the others from hearing.
import type { Off } from './host.ts';

export class Hearers<Told extends unknown[]> {
  #hearers = new Set<(...told: Told) => void>();

  add(hear: (...told: Told) => void): Off {
    this.#hearers.add(hear);
    return () => void this.#hearers.delete(hear);
  }

  tell(...told: Told): void {
    for (const hear of [...this.#hearers]) {
      try {
        hear(...told);
      } catch (error) {
        console.error('[host] a listener failed:', error);
      }
    }
  }

  get size(): number {
    return this.#hearers.size;
  }
}
