// Waiting, and asking again, while a network or a service is away.

/** So long does anything wait for a network that stays away. */
const BROWSER_RESUME_WINDOW_MS = 10 * 60_000;

/** No request and the wait after it take that long: the computer has slept meanwhile. */
const SLEPT_MS = 6 * 60_000;

/**
 * From now on, tells at each failed try whether the network has stayed away too long. What the computer sleeps through
 * doesn't count: it wakes before its network does.
 */
export function networkWindow(): () => boolean {
  let awayMs = 0;
  let last = Date.now();
  return () => {
    const since = Date.now() - last;
    last += since;
    if (since < SLEPT_MS) awayMs += since;
    return awayMs > BROWSER_RESUME_WINDOW_MS;
  };
}

/** Fails with the signal's reason. */
export function pause(ms: number, signal?: AbortSignal): Promise<void> {
  return new Promise((resolve, reject) => {
    const stop = () => {
      clearTimeout(timer);
      reject(signal?.reason);
    };
    if (signal?.aborted) return reject(signal.reason);
    const timer = setTimeout(() => {
      signal?.removeEventListener('abort', stop);
      resolve();
    }, ms);
    signal?.addEventListener('abort', stop, { once: true });
  });
}

/** The service may hear the question twice. What it refuses, by the failure's `status`, isn't asked again. */
export async function untilAnswered<T>(ask: () => Promise<T>, signal?: AbortSignal): Promise<T> {
  const isAwayTooLong = networkWindow();
  for (let wait = 250; ; wait = Math.min(wait * 2, 8000)) {
    try {
      return await ask();
    } catch (error) {
      const { status } = Object(error) as { status?: unknown };
      const isRefusal = typeof status === 'number' && status >= 400 && !isBusy(status);
      if (signal?.aborted || isRefusal || isAwayTooLong()) throw error;
    }
    await pause(wait, signal);
  }
}

/** The same question may be answered later. */
export function isBusy(status: number): boolean {
  return status === 429 || status === 408 || status >= 500;
}
