// Rows that are new come in; those that the person has seen before, in this thread, stand there at once.
import { useLayoutEffect, useMemo } from 'react';

/** Whoever opens a thread sees so many of its last rows come in. */
const AT_OPENING = 6;

/** By thread, for as long as the page lives. */
const shown = new Map<string, Set<string>>();

/** Which keys come in now, with their order. `keys` is another list only when a row is. */
export function useEntrance(scope: string, keys: readonly string[]): ReadonlyMap<string, number> {
  const entering = useMemo(() => {
    const known = shown.get(scope);
    const fresh = known ? keys.filter((key) => !known.has(key)) : keys.slice(-AT_OPENING);
    return new Map(fresh.map((key, order) => [key, order]));
  }, [scope, keys]);
  useLayoutEffect(() => {
    const known = shown.get(scope) ?? new Set();
    for (const key of keys) known.add(key);
    shown.set(scope, known);
  }, [scope, keys]);
  return entering;
}
