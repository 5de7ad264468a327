// What a gate asks for when it opens.
import { useCallback, useEffect, useRef, useState } from 'react';

export type Loaded<T> = { kind: 'loading' } | { kind: 'failed'; error: unknown } | { kind: 'ready'; value: T };

/** Asks once, and again when `reload` is called. Answers that come after the gate has closed change nothing. */
export function useLoaded<T>(load: () => Promise<T>): Loaded<T> & { reload(): Promise<void> } {
  const [state, setState] = useState<Loaded<T>>({ kind: 'loading' });
  const latest = useRef(load);
  const asked = useRef(0);
  const reload = useCallback(async () => {
    const mine = ++asked.current;
    const next = await latest.current().then(
      (value): Loaded<T> => ({ kind: 'ready', value }),
      (error): Loaded<T> => ({ kind: 'failed', error }),
    );
    if (mine === asked.current) setState(next);
  }, []);
  useEffect(() => {
    void reload();
    return () => {
      asked.current++;
    };
  }, [reload]);
  return { ...state, reload };
}
