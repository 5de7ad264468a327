// The stop of a job that has a name of its own. Pressed without a connection, it is sent again until the service has it: the
// work would come all the same.
import { createLogger } from '../log/logger.ts';
import { apiFetch } from './api-client.ts';
import { classifyNetworkError, statusOf } from './network-error.ts';

const AGAIN_MS = [2000, 5000, 15_000, 60_000];
/** By then every job has ended by itself. */
const MOST_TRIES = 60;
const SIGNED_OUT = 401;

const log = createLogger('service');

/** Settles with the first try: false when the service doesn't have it yet, or has refused it. */
export async function sendStop(path: string): Promise<boolean> {
  const first = await tryOnce(path);
  if (first === 'later') void tryAgain(path);
  return first === 'sent';
}

async function tryAgain(path: string): Promise<void> {
  for (let tries = 0; tries < MOST_TRIES; tries++) {
    await untilOnline(AGAIN_MS[Math.min(tries, AGAIN_MS.length - 1)]!);
    if ((await tryOnce(path)) !== 'later') return;
  }
}

async function tryOnce(path: string): Promise<'sent' | 'refused' | 'later'> {
  try {
    await apiFetch('POST', path, {}, { credentials: 'include', noRetry: true, silent: true });
    return 'sent';
  } catch (error) {
    const status = statusOf(error);
    const isLate = classifyNetworkError(error).transient || status === SIGNED_OUT;
    log.warn(isLate ? '[stop] not sent yet' : '[stop] refused', status ?? 0);
    return isLate ? 'later' : 'refused';
  }
}

/** Ends early when the connection comes back. */
export function untilOnline(ms: number): Promise<void> {
  return new Promise((resolve) => {
    const end = (): void => {
      clearTimeout(timer);
      window.removeEventListener('online', end);
      resolve();
    };
    const timer = setTimeout(end, ms);
    window.addEventListener('online', end);
  });
}
