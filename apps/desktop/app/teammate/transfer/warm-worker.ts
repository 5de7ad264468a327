// The worker that opens a delivery is started while its first part is still on the way. The page keeps one ready; whoever
// receives takes it over, and ends it.
import type { DecryptRequest, DecryptWorkerMessage } from '../../private-share/decrypt/messages.ts';
import { ReceiveStreamError } from './receive-error.ts';

/** As much of a worker as receiving needs. */
export interface DecryptWorker {
  postMessage(message: DecryptRequest, transfer?: Transferable[]): void;
  terminate(): void;
  onmessage: ((event: MessageEvent<DecryptWorkerMessage>) => void) | null;
  onerror: ((event: ErrorEvent) => void) | null;
}

export const WORKER_SETTLE_MS = 20_000;

let warm: Promise<DecryptWorker> | null = null;

export function prewarmDecryptWorker(): void {
  if (warm || typeof Worker === 'undefined') return;
  const starting = startWorker().then((worker) => {
    worker.onerror = () => forget(starting);
    worker.postMessage({ t: 'warm' });
    return worker;
  });
  warm = starting;
  starting.catch(() => forget(starting));
}

/** The one that is ready, or a new one. Fails with "no-worker" or "worker-load-failed". */
export async function takeDecryptWorker(): Promise<DecryptWorker> {
  if (typeof Worker === 'undefined') throw new ReceiveStreamError('no-worker');
  const ready = warm;
  warm = null;
  const worker = await ready?.catch(() => null);
  try {
    return worker ?? (await startWorker());
  } catch {
    throw new ReceiveStreamError('worker-load-failed');
  }
}

/** "timeout" when the worker doesn't say in time that it is ready. */
export function settleWorker(
  send: (message: DecryptRequest) => void,
  onReady: (ready: () => void) => void,
  {
    setTimer = (end, ms) => setTimeout(end, ms),
    timeoutMs = WORKER_SETTLE_MS,
    impl,
  }: { setTimer?: (end: () => void, ms: number) => unknown; timeoutMs?: number; impl?: string } = {},
): Promise<'warm' | 'timeout'> {
  return new Promise((resolve) => {
    onReady(() => resolve('warm'));
    setTimer(() => resolve('timeout'), timeoutMs);
    send({ t: 'warm', ...(impl && { impl }) });
  });
}

async function startWorker(): Promise<DecryptWorker> {
  const { startDecryptWorker } = await import('../../private-share/decrypt/start-worker.ts');
  return startDecryptWorker();
}

/** So that the next call tries again. */
function forget(worker: Promise<DecryptWorker>): void {
  if (warm === worker) warm = null;
}
