// An Enter that comes before the answer. What is marked then may still belong to an earlier query: it isn't opened. As soon
// as it is known what there is, the Enter counts.
import { useEffect, useRef } from 'react';

export interface SearchState {
  query: string;
  /** The names are still those of an earlier query. */
  isStale: boolean;
  /** The service is still looking for the words. */
  isSearching: boolean;
  /** The marked place of the list: first so many items found by their names, then up to `found` by their words, then guides. */
  cursor: number;
  named: number;
  found: number;
  /** Of the whole list. */
  count: number;
}

/** Null when an Enter can be followed at once; else what takes it. */
export function useEarlyEnter(state: SearchState): ((act: () => void) => void) | null {
  const { query } = state;
  const isEarly = isTooEarly(state);
  const waiting = useRef<{ query: string; act(): void } | null>(null);
  useEffect(() => {
    const early = waiting.current;
    if (!early || isEarly) return;
    waiting.current = null;
    if (early.query === query) early.act();
  }, [isEarly, query]);
  if (!isEarly) return null;
  return (act) => {
    waiting.current = { query, act };
  };
}

/** What was found by its name, and a guide, needn't wait for the service. */
export function isTooEarly({ isStale, isSearching, cursor, named, found, count }: SearchState): boolean {
  const isHit = cursor >= named && cursor < found;
  return isStale || (isSearching && (isHit || count === 0));
}
