// What a live screen shows: it is asked for again and again, and the last good answer stays while that fails.
import { useCallback, useEffect, useRef, useState } from 'react';
import { errText } from '../../core/service/network-error.ts';
import { adminFetch } from './admin-fetch.ts';

export interface PolledFetch<Data> {
  /** None before the first answer for this URL. */
  data?: Data;
  /** Why the newest request has failed. */
  error: string | null;
  /** The first request is on its way. */
  loading: boolean;
  /** Since the last good answer, at the moment when it is read; null before there is one. */
  readonly ageMs: number | null;
  /** Asks at once, or right after the request that is on its way: that one may not know yet what has changed. */
  refresh(): void;
}

interface State<Data> extends Omit<PolledFetch<Data>, 'ageMs' | 'refresh'> {
  url: string;
  at: number | null;
}

/** A request that hangs would end the polling. */
const GIVES_UP_MS = 15_000;

/** `url` begins with "/api/v1/". */
export function usePolledFetch<Data>(url: string, everyMs: number): PolledFetch<Data> {
  const fresh: State<Data> = { url, error: null, loading: true, at: null };
  const [state, setState] = useState(fresh);
  const askNow = useRef(() => {});
  useEffect(() => {
    const end = new AbortController();
    let isAsking = false;
    let isWanted = false;
    async function ask(): Promise<void> {
      isAsking = true;
      const found = await read<Data>(url, end.signal);
      isAsking = false;
      if (end.signal.aborted) return;
      setState((now) => ({ ...(now.url === url ? now : { url, at: null }), loading: false, ...found }));
      if (isWanted) {
        isWanted = false;
        void ask();
      }
    }
    askNow.current = () => {
      if (isAsking) isWanted = true;
      else void ask();
    };
    void ask();
    const timer = setInterval(() => isAsking || void ask(), everyMs);
    return () => {
      clearInterval(timer);
      end.abort();
    };
  }, [url, everyMs]);
  const refresh = useCallback(() => askNow.current(), []);
  const { at, data, error, loading } = state.url === url ? state : fresh;
  return {
    data,
    error,
    loading,
    refresh,
    get ageMs() {
      return at === null ? null : Date.now() - at;
    },
  };
}

type Found<Data> = { data: Data; error: null; at: number } | { error: string };

async function read<Data>(url: string, ended: AbortSignal): Promise<Found<Data>> {
  try {
    const answer = await adminFetch(url, {
      signal: AbortSignal.any([ended, AbortSignal.timeout(GIVES_UP_MS)]),
    });
    if (!answer.ok) return { error: `HTTP ${answer.status}` };
    return { data: (await answer.json()) as Data, error: null, at: Date.now() };
  } catch (error) {
    return { error: errText(error, 'No answer') };
  }
}
