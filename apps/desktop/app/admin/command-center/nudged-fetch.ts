import { useEffect, useRef } from 'react';
import { type PolledFetch, usePolledFetch } from '../requests/polled-fetch.ts';

/** Asks again and again, and at once whenever `signal` changes: there is news then. */
export function useNudgedFetch<Data>(url: string, everyMs: number, signal: number): PolledFetch<Data> {
  const polled = usePolledFetch<Data>(url, everyMs);
  const { refresh } = polled;
  const heard = useRef(signal);
  useEffect(() => {
    if (heard.current !== signal) refresh();
    heard.current = signal;
  }, [signal, refresh]);
  return polled;
}
