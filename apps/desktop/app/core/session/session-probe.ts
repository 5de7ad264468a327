// Asks the service at start-up whose account this is: a time-out for each attempt and a few spaced retries.
import { pause } from '../pause.ts';

export interface ProbedAccount {
  id: string;
  displayName?: string | null;
  email?: string | null;
  locale?: string | null;
  [field: string]: unknown;
}

export type ProbeAnswer =
  | { kind: 'account'; account: ProbedAccount }
  | { kind: 'signed-out' }
  | { kind: 'unreachable'; attempts: number };

export interface ProbeOptions {
  /** Starts the request for the current account. */
  fetchMe(signal: AbortSignal): Promise<Response>;
  delays?: number[];
  attemptTimeoutMs?: number;
  slowAfterMs?: number;
  /** Called at most once, when the start takes noticeably long. */
  onSlow?(): void;
  sleep?(ms: number): Promise<void>;
  now?(): number;
}

export const PROBE_DELAYS_MS = [500, 1500, 3000];
export const PROBE_ATTEMPT_TIMEOUT_MS = 8000;
export const PROBE_SLOW_AFTER_MS = 3000;

/** Never throws; answers "unreachable" when every attempt failed. */
export async function probeSession(options: ProbeOptions): Promise<ProbeAnswer> {
  const delays = options.delays ?? PROBE_DELAYS_MS;
  const sleep = options.sleep ?? pause;
  const noteSlow = slowStartWatch(options);

  for (let attempt = 0; ; attempt++) {
    const answer = await tryOnce(options);
    if (answer) return answer;
    const delay = delays[attempt];
    if (delay === undefined) return { kind: 'unreachable', attempts: attempt + 1 };
    noteSlow();
    await sleep(delay);
    noteSlow();
  }
}

async function tryOnce(options: ProbeOptions): Promise<ProbeAnswer | null> {
  const stop = new AbortController();
  const timer = setTimeout(() => stop.abort(), options.attemptTimeoutMs ?? PROBE_ATTEMPT_TIMEOUT_MS);
  const stopped = new Promise<null>((resolve) => stop.signal.addEventListener('abort', () => resolve(null)));
  try {
    return await Promise.race([options.fetchMe(stop.signal).then(readProbeAnswer), stopped]);
  } catch {
    return null;
  } finally {
    clearTimeout(timer);
  }
}

/** An account, or "signed out" for a 401; null for everything that is worth another try. */
async function readProbeAnswer(response: Response): Promise<ProbeAnswer | null> {
  if (response.status === 401) return { kind: 'signed-out' };
  if (!response.ok) return null;
  const account = (await response.json()) as ProbedAccount | null;
  return typeof account?.id === 'string' ? { kind: 'account', account } : null;
}

function slowStartWatch(options: ProbeOptions): () => void {
  const now = options.now ?? Date.now;
  const started = now();
  let noted = false;
  return () => {
    if (noted || now() - started < (options.slowAfterMs ?? PROBE_SLOW_AFTER_MS)) return;
    noted = true;
    options.onSlow?.();
  };
}
