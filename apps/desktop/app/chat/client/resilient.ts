// Runs a step of an upload again when the connection or the service has failed it, until its time is over.
import { ApiError } from '../../core/service/api-client.ts';

/** How long one upload goes on trying. */
export const UPLOAD_PATIENCE_MS = 5 * 60_000;
const FIRST_WAIT_MS = 400;
const LONGEST_WAIT_MS = 5000;

/** Hears true when a step has failed and is tried again later, and false as soon as it has gone well. */
export type HearWaiting = (isWaiting: boolean) => void;

/** `deadline`: as milliseconds since the epoch. What the other side refuses for good isn't tried again. */
export async function resilient<T>(
  step: () => Promise<T>,
  signal: AbortSignal | undefined,
  deadline: number,
  onWait?: HearWaiting,
): Promise<T> {
  for (let attempt = 0; ; attempt++) {
    if (signal?.aborted) throw aborted();
    try {
      const result = await step();
      if (attempt > 0) onWait?.(false);
      return result;
    } catch (error) {
      if (signal?.aborted || isAbort(error)) throw aborted();
      const status = error instanceof ApiError ? error.status : 0;
      const mayPass = status === 0 || status === 408 || status === 429 || status >= 500;
      if (!mayPass || Date.now() > deadline) throw error;
      onWait?.(true);
      await pause(
        navigator.onLine ? Math.min(LONGEST_WAIT_MS, FIRST_WAIT_MS * 2 ** attempt) : LONGEST_WAIT_MS,
        signal,
      );
    }
  }
}

/** Ends early when a lost connection is there again. */
export function pause(ms: number, signal?: AbortSignal): Promise<void> {
  return new Promise((resolve, reject) => {
    if (signal?.aborted) return reject(aborted());
    const end = (settle: () => void) => {
      clearTimeout(timer);
      window.removeEventListener('online', wake);
      signal?.removeEventListener('abort', cancel);
      settle();
    };
    const wake = () => end(resolve);
    const cancel = () => end(() => reject(aborted()));
    const timer = setTimeout(wake, ms);
    if (!navigator.onLine) window.addEventListener('online', wake);
    signal?.addEventListener('abort', cancel);
  });
}

export function aborted(): DOMException {
  return new DOMException('The upload was cancelled.', 'AbortError');
}

export function isAbort(error: unknown): boolean {
  return (error as Error | null)?.name === 'AbortError';
}
