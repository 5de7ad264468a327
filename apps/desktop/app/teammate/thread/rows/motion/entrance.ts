// Rows that are new come in; those that the person has seen before, in this thread, stand there at once.
import { useLayoutEffect, useMemo } from 'react';

/** Whoever opens a thread sees so many of its last rows come in. */
const AT_OPENING = 6;

/** By thread, for as long as the page lives. */
const shown = new Map<string, Set<string>>();

/** Which keys come in now, with their order. */
export function useEntrance(scope: string, keys: readonly string[]): ReadonlyMap<string, number> {
  const order = keys.join('\n');
  // biome-ignore lint/correctness/useExhaustiveDependencies: another list of the same keys changes nothing.
  const entering = useMemo(() => {
    const known = shown.get(scope);
    const fresh = known ? keys.filter((key) => !known.has(key)) : keys.slice(-AT_OPENING);
    return new Map(fresh.map((key, order) => [key, order]));
  }, [scope, order]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the same.
  useLayoutEffect(() => {
    const known = shown.get(scope) ?? new Set();
    for (const key of keys) known.add(key);
    shown.set(scope, known);
  }, [scope, order]);
  return entering;
}
