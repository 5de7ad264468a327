// One request of an upload, sent until it succeeds, is refused for good, or the person stops the upload. Without a
// connection the upload is parked, and goes on when the connection is back.

import { isLocalContext } from '../../core/host/host.ts';
import { createLogger } from '../../core/log/logger.ts';
import { UPLOAD_WAKE_EVENT } from '../../core/window-events.ts';
import { isTransientUploadError, UploadStoppedError } from './upload-errors.ts';
import { tellOfUploads, type UploadJob, type UploadStatus } from './upload-jobs.ts';

/** The waits between tries. After the last one the upload is parked for as long as there is no connection. */
export const CHUNK_BACKOFF_MS = [1_000, 2_000, 4_000, 8_000, 15_000];
/** How often a parked upload looks for the connection, should the browser not tell of it. */
export const OFFLINE_POLL_MS = 5_000;

const log = createLogger('upload-queue');

let stopRequested = false;

export function isStopRequested(): boolean {
  return stopRequested;
}

export function requestStop(stop: boolean): void {
  stopRequested = stop;
}

/** The workspace on this computer needs no connection. */
export function isOnline(): boolean {
  return isLocalContext() || typeof navigator === 'undefined' || navigator.onLine !== false;
}

/** `label` names the step in log lines. */
export async function sendResilient<T>(
  job: UploadJob,
  signal: AbortSignal,
  label: string,
  doSend: () => Promise<T>,
): Promise<T> {
  const stopWhenAsked = (): void => {
    if (stopRequested || signal.aborted) throw new UploadStoppedError();
  };
  const park = async (why: string, ...more: unknown[]): Promise<void> => {
    mark(job, 'reconnecting');
    log.warn(why, job.id.slice(0, 8), label, ...more);
    await waitForOnline(signal);
    stopWhenAsked();
    mark(job, 'uploading');
  };

  for (let attempt = 0; ; ) {
    stopWhenAsked();
    if (!isOnline()) {
      await park('[upload-resume] offline — parking until reconnect');
      attempt = 0;
    }
    try {
      const answer = await doSend();
      mark(job, 'uploading');
      return answer;
    } catch (error) {
      if (signal.aborted || (error as Error)?.name === 'AbortError') throw new UploadStoppedError();
      if (!isTransientUploadError(error)) throw error;
    }
    const wait = CHUNK_BACKOFF_MS[attempt];
    if (!isOnline() || wait === undefined) {
      await park('[upload-resume] transient failure — parking until reconnect', attempt);
      attempt = 0;
      continue;
    }
    mark(job, 'reconnecting');
    await pause(wait, signal);
    attempt++;
  }
}

/** Settles when the connection is back, when uploads are woken, or when the signal aborts. */
export function waitForOnline(signal: AbortSignal): Promise<void> {
  if (isOnline() || signal.aborted) return Promise.resolve();
  return new Promise((resolve) => {
    const ended = new AbortController();
    const end = (): void => {
      clearInterval(poll);
      ended.abort();
      resolve();
    };
    const look = (): void => {
      if (isOnline()) end();
    };
    const poll = setInterval(look, OFFLINE_POLL_MS);
    signal.addEventListener('abort', end, { signal: ended.signal });
    if (typeof window === 'undefined') return;
    window.addEventListener('online', look, { signal: ended.signal });
    window.addEventListener(UPLOAD_WAKE_EVENT, end, { signal: ended.signal });
  });
}

function mark(job: UploadJob, status: UploadStatus): void {
  if (job.status === status) return;
  job.status = status;
  tellOfUploads();
}

/** Ends early when uploads are woken, or when the signal aborts. */
function pause(ms: number, signal: AbortSignal): Promise<void> {
  return new Promise((resolve) => {
    const ended = new AbortController();
    const end = (): void => {
      clearTimeout(timer);
      ended.abort();
      resolve();
    };
    const timer = setTimeout(end, ms);
    signal.addEventListener('abort', end, { signal: ended.signal });
    if (typeof window !== 'undefined')
      window.addEventListener(UPLOAD_WAKE_EVENT, end, { signal: ended.signal });
  });
}
