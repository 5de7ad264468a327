// Reads a list of students, anew whenever what is asked for or the answers themselves have changed. Only the answer to the
// newest question counts.
import { useCallback, useEffect, useRef, useState } from 'react';
import { createLogger } from '../../core/log/logger.ts';
import { apiFetch } from '../../core/service/api-client.ts';
import { statusOf } from '../../core/service/network-error.ts';
import type { RequestParameters, ResponsesReading } from '../screen/reading.ts';

export interface LatestRead<Answer> {
  /** The last one that could be read. */
  answer: Answer | null;
  /** Why the newest one couldn't, such as "roster:500". */
  error: string | null;
  isLoading: boolean;
  retry(): void;
}

export interface ReadAbout<Answer> {
  tag: 'gradebook' | 'roster';
  route: string;
  /** Null as long as nothing is to be read. */
  own: RequestParameters | null;
  read(answer: unknown): Answer;
  /** Whether an AI is still at work on some of it. */
  isWaiting(answer: Answer): boolean;
}

const LOOKS_AGAIN_MS = 3000;
const loggers = { gradebook: createLogger('gradebook'), roster: createLogger('roster') };

export function useLatestRead<Answer>(
  { address, version }: Pick<ResponsesReading, 'address' | 'version'>,
  about: ReadAbout<Answer>,
): LatestRead<Answer> {
  const [state, setState] = useState<Omit<LatestRead<Answer>, 'retry'>>({
    answer: null,
    error: null,
    isLoading: true,
  });
  const [attempt, setAttempt] = useState(0);
  const retry = useCallback(() => setAttempt((last) => last + 1), []);
  const latest = useRef(about);
  latest.current = about;
  const asked = about.own && JSON.stringify(about.own);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a new version, or another attempt, is read anew.
  useEffect(() => {
    if (asked === null) return;
    const { tag, route, read, isWaiting } = latest.current;
    const stop = new AbortController();
    let timer: ReturnType<typeof setTimeout> | undefined;
    setState((last) => ({ ...last, isLoading: true }));
    apiFetch('GET', address(route, JSON.parse(asked)), undefined, { signal: stop.signal, silent: true })
      .then((given) => {
        if (stop.signal.aborted) return;
        const answer = read(given);
        setState({ answer, error: null, isLoading: false });
        if (isWaiting(answer)) timer = setTimeout(retry, LOOKS_AGAIN_MS);
      })
      .catch((failure) => {
        if (stop.signal.aborted) return;
        const error = `${tag}:${statusOf(failure) ?? 0}`;
        loggers[tag].warn(`[${tag}] fetch failed`, error);
        setState((last) => ({ ...last, error, isLoading: false }));
      });
    return () => {
      stop.abort();
      clearTimeout(timer);
    };
  }, [address, version, attempt, about.route, asked, retry]);
  return { ...state, retry };
}

export function wholeCount(value: unknown): number {
  return typeof value === 'number' && Number.isFinite(value) ? value : 0;
}

export function listIn<Item>(value: unknown): Item[] {
  return Array.isArray(value) ? value : [];
}
