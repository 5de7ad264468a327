// A small store: one value that several screens read. Whoever changes it replaces the value whole, so a reader
// can compare by identity; nothing inside a held value is ever changed in place.
import { useSyncExternalStore } from 'react';

export interface Store<T> {
  get(): T;
  set(value: T): void;
  /** Replaces the value by what `change` makes of it. Answering the same value changes nothing. */
  update(change: (value: T) => T): void;
  /** Hears of every later change, until the function that it answers is called. */
  subscribe(hear: () => void): () => void;
}

/** What a screen needs of a store that others change. */
export type Readable<T> = Pick<Store<T>, 'get' | 'subscribe'>;

export function createStore<T>(first: T): Store<T> {
  let value = first;
  const listeners = new Set<() => void>();
  const set = (next: T) => {
    if (Object.is(next, value)) return;
    value = next;
    for (const hear of [...listeners]) hear();
  };
  return {
    get: () => value,
    set,
    update: (change) => set(change(value)),
    subscribe(hear) {
      listeners.add(hear);
      return () => listeners.delete(hear);
    },
  };
}

/** The store's value in a screen, or the part of it that `pick` takes. `pick` answers no new objects. */
export function useStore<T>(store: Readable<T>): T;
export function useStore<T, P>(store: Readable<T>, pick: (value: T) => P): P;
export function useStore<T, P>(store: Readable<T>, pick?: (value: T) => P): T | P {
  const read = () => (pick ? pick(store.get()) : store.get());
  return useSyncExternalStore(store.subscribe, read, read);
}
