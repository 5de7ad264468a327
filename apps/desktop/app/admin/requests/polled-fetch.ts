// What a live screen shows: it is asked for again and again, and the last good answer stays while that fails.
import { useCallback, useRef } from 'react';
import { classifyNetworkError, errText } from '../../core/service/network-error.ts';
import { useAnswer } from '../../core/service/use-answer.ts';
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

/** A request that hangs would end the polling. */
const GIVES_UP_MS = 15_000;

/** `url` begins with "/api/v1/". While nobody sees the page, nothing is asked; without `everyMs`, only once. */
export function usePolledFetch<Data>(url: string, everyMs: number | null): PolledFetch<Data> {
  const asking = useRef<AbortSignal>(null);
  const isWanted = useRef(false);
  const last = useRef<Found<Data>>(null);
  // What has failed is an answer, too: it is asked for again as soon as any other.
  const { answer, again } = useAnswer(
    'live figures',
    `${everyMs} ${url}`,
    async (signal): Promise<Found<Data>> => {
      asking.current = signal;
      isWanted.current = false;
      const found = await read<Data>(url, signal);
      signal.throwIfAborted();
      asking.current = null;
      const known = last.current?.url === url ? last.current : undefined;
      last.current = { ...known, url, ...found };
      return last.current;
    },
    '',
    { keepsLast: true, againMs: () => (isWanted.current ? 0 : everyMs) },
  );
  const refresh = useCallback(() => {
    if (asking.current) isWanted.current = true;
    else void again();
  }, [again]);
  const { data, at, error = null } = answer?.url === url ? answer : ({} as Partial<Found<Data>>);
  return {
    data,
    error,
    loading: answer?.url !== url,
    refresh,
    get ageMs() {
      return at === undefined ? null : Date.now() - at;
    },
  };
}

interface Found<Data> {
  url: string;
  data?: Data;
  /** When that came. */
  at?: number;
  error: string | null;
}

async function read<Data>(url: string, ended: AbortSignal): Promise<Omit<Found<Data>, 'url'>> {
  try {
    const answer = await adminFetch(url, {
      signal: AbortSignal.any([ended, AbortSignal.timeout(GIVES_UP_MS)]),
    });
    if (!answer.ok) return { error: `HTTP ${answer.status}` };
    return { data: (await answer.json()) as Data, at: Date.now(), error: null };
  } catch (error) {
    // A browser's own words for it help nobody.
    const isCutOff = classifyNetworkError(error).kind !== 'none';
    return { error: isCutOff ? 'the service can’t be reached' : errText(error, 'No answer') };
  }
}
