// Rows are drawn again only when what they are given changes: what they call has to stay the same.
import { useMemo, useRef } from 'react';

/** Functions that stay the same, and do what those of the latest drawing do. */
export function useSteady<Acts extends Record<keyof Acts, (...given: never[]) => unknown>>(acts: Acts): Acts {
  const latest = useRef(acts);
  latest.current = acts;
  return useMemo(() => {
    const names = Object.keys(latest.current) as (keyof Acts)[];
    const call =
      (name: keyof Acts) =>
      (...given: never[]) =>
        latest.current[name](...given);
    return Object.fromEntries(names.map((name) => [name, call(name)])) as Acts;
  }, []);
}
