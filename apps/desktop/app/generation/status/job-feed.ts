// Hears from the service how a job gets on: what the AI thinks, how far it is, and how long it will take.
import type { GenJobEvent, GenProgress } from '#shared/service/generation.ts';
import { isLocalContext } from '../../core/host/host.ts';
import { apiBase } from '../../core/service/api-address.ts';
import { credentialHeaders } from '../../core/service/api-client.ts';
import { readEventFrames } from '../device/event-frames.ts';

export interface JobHearer {
  onReasoning(text: string): void;
  onProgress(progress: GenProgress, etaMs: number | undefined): void;
  onEnd(): void;
  onError(): void;
}

/** Hears nothing more once it is closed. Throws where there is no service to ask. */
export function subscribeGenJob(filePath: string, hearer: JobHearer): { close(): void } {
  if (isLocalContext()) throw new Error('The service knows no jobs of this computer.');
  const closing = new AbortController();
  const { signal } = closing;
  const hear = (event: Record<string, unknown>) => {
    if (signal.aborted) return;
    const job = event as GenJobEvent;
    if (job.type === 'reasoning' && typeof job.text === 'string') hearer.onReasoning(job.text);
    if (job.type === 'progress') hearer.onProgress(job, job.etaMs);
  };
  const listen = async () => {
    const answer = await fetch(`${apiBase()}/ai/gen/job?filePath=${encodeURIComponent(filePath)}`, {
      credentials: 'include',
      headers: credentialHeaders(),
      signal,
    });
    if (!answer.ok || !answer.body) throw new Error(`The job can’t be followed (${answer.status}).`);
    await readEventFrames(answer.body, hear, '[gen-job]');
  };
  listen().then(
    () => signal.aborted || hearer.onEnd(),
    () => signal.aborted || hearer.onError(),
  );
  return { close: () => closing.abort() };
}

export interface JobView {
  /** All that the AI has thought so far. It comes a few times a second at most. */
  onThinking(text: string): void;
  onProgress: JobHearer['onProgress'];
}

const PAINT_MS = 200;
const RETRY_MS = 2000;
const MOST_ATTEMPTS = 40;

/** A job that says nothing yet is asked again; once it has spoken, its end is the end. Answers how to stop. */
export function followJob(
  filePath: string,
  { onThinking, onProgress }: JobView,
  subscribe = subscribeGenJob,
): () => void {
  let thinking = '';
  let attempts = 0;
  let feed: { close(): void } | undefined;
  let retry: ReturnType<typeof setTimeout> | undefined;
  let paint: ReturnType<typeof setTimeout> | undefined;
  const again = () => {
    if (!thinking && attempts < MOST_ATTEMPTS) retry = setTimeout(open, RETRY_MS);
  };
  const open = () => {
    attempts++;
    try {
      feed = subscribe(filePath, {
        onReasoning(text) {
          thinking += text;
          paint ??= setTimeout(() => {
            paint = undefined;
            onThinking(thinking);
          }, PAINT_MS);
        },
        onProgress,
        onEnd: again,
        onError: again,
      });
    } catch {
      // There is nobody to ask.
    }
  };
  open();
  return () => {
    clearTimeout(retry);
    clearTimeout(paint);
    feed?.close();
  };
}
