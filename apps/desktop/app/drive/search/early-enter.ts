// An Enter that comes before the answer. What is marked then may still belong to an earlier query: it isn't opened. As soon
// as it is known what there is, the Enter counts.
import { useEffect, useRef } from 'react';
import type { RankedItem } from './fuzzy-score.ts';

export interface SearchState {
  query: string;
  /** The names are still those of an earlier query. */
  isStale: boolean;
  /** The service is still looking for the words. */
  isSearching: boolean;
  /** The marked place of the list, and how it was found, unless it is a guide. */
  cursor: number;
  foundBy?: RankedItem['foundBy'];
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

/**
 * What was found by its name, and a guide, needn't wait for the service. Nor does what merely has the letters, once somebody has gone to
 * it: otherwise a page that has the word may come before it.
 */
export function isTooEarly({ isStale, isSearching, cursor, foundBy, count }: SearchState): boolean {
  const mayChange = foundBy === 'words' || (foundBy === 'letters' && cursor === 0);
  return isStale || (isSearching && (mayChange || count === 0));
}
