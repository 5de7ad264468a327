// Fetches a delivery's parts from the service, one request at a time for each, also before the sender has sent them.
import { type ReceiveCode, ReceiveStreamError } from './receive-error.ts';

export type PartFetcher = (part: number, signal: AbortSignal) => Promise<ArrayBuffer>;

export interface PartFetcherOptions {
  url: (part: number) => string;
  headers?: () => Record<string, string>;
  /** Every part is at the service. */
  sealed: boolean;
  maxWaitMs?: number;
  fetchImpl?: typeof fetch;
}

const MOST_WAIT_MS = 10 * 60_000;
const MOST_FAILURES = 3;
const PAUSE_MS = 250;

/** Fails with a `ReceiveStreamError`. */
export function httpPartFetcher({
  url,
  headers,
  sealed,
  maxWaitMs = MOST_WAIT_MS,
  fetchImpl = (...request) => fetch(...request),
}: PartFetcherOptions): PartFetcher {
  return async (part, signal) => {
    const since = Date.now();
    let failures = 0;
    let empty = 0;
    while (true) {
      if (signal.aborted) throw new ReceiveStreamError('aborted');
      if (Date.now() - since > maxWaitMs) throw new ReceiveStreamError('part-timeout');
      const asked = Date.now();
      try {
        const answer = await fetchImpl(url(part), {
          headers: headers?.() ?? {},
          signal,
          cache: 'no-store',
          credentials: 'include',
        });
        if (answer.status === 200) return await answer.arrayBuffer();
        if (answer.status === 204) {
          if (sealed && ++empty === MOST_FAILURES) throw new ReceiveStreamError('gone');
          // The service has waited for the part; one that didn't isn't asked in a rush.
          if (Date.now() - asked < 1000) await pause(PAUSE_MS, signal);
          continue;
        }
        if (answer.status < 500) throw new ReceiveStreamError(REFUSALS[answer.status] ?? 'download');
      } catch (error) {
        if (error instanceof ReceiveStreamError) throw error;
        if (signal.aborted) throw new ReceiveStreamError('aborted');
      }
      if (++failures === MOST_FAILURES) throw new ReceiveStreamError('download', { mayPass: true });
      await pause(PAUSE_MS * failures, signal);
    }
  };
}

const REFUSALS: Partial<Record<number, ReceiveCode>> = {
  401: 'forbidden',
  403: 'forbidden',
  404: 'gone',
  410: 'gone',
};

/** Ends early when the signal does. */
function pause(ms: number, signal: AbortSignal): Promise<void> {
  return new Promise((resolve) => {
    const end = () => {
      clearTimeout(timer);
      signal.removeEventListener('abort', end);
      resolve();
    };
    const timer = setTimeout(end, ms);
    signal.addEventListener('abort', end);
  });
}
