// Follows what is made elsewhere until it has ended. Each job brings its own pace; a hidden window goes on asking, or nobody
// would hear that a page is ready.
//
//   const made = await followJob({
//     ask: () => apiFetch<Job>('GET', route, undefined, { noRetry: true, silent: true }),
//     hear: (job) => (job.state === 'running' ? undefined : job),
//     everyMs: 1000,
//     signal,
//   });
import { useEffect, useRef } from 'react';

export interface FollowedJob<State, End> {
  /** Its failure is a miss and ends nothing: the next question may be answered. */
  ask(signal?: AbortSignal): Promise<State>;
  /** Whatever it answers, undefined apart, is how the job has ended. It never hears what comes when nobody waits any more. */
  hear(state: State): End | undefined;
  /** Told of each failed question; it may know that as an end, such as 404. */
  missed?(failure: unknown, soFar: JobSoFar): End | undefined;
  /** From each answer to the next question. */
  everyMs: number | ((soFar: JobSoFar) => number);
  /** Before the first question, which is asked at once without it. */
  firstMs?: number;
  /** After so many questions without an answer in a row, the last failure is the caller's. */
  mostMisses?: number;
  /** After so many questions nobody asks any more. */
  mostLooks?: number;
  signal?: AbortSignal;
  /** For those who know by other means whether somebody still waits. */
  isWanted?(): boolean;
  /** In tests, time passes faster. */
  pause?(ms: number, signal?: AbortSignal): Promise<unknown>;
}

export interface JobSoFar {
  looks: number;
  /** Failed questions since the last answer. */
  misses: number;
  /** Since it is followed. */
  ageMs: number;
}

/** Answers how the job has ended; undefined when nobody waits any more, or it was asked for often enough. */
export async function followJob<State, End>(job: FollowedJob<State, End>): Promise<End | undefined> {
  const { everyMs, firstMs = 0, mostMisses = Infinity, mostLooks = Infinity, signal, pause = wait } = job;
  const began = Date.now();
  const soFar: JobSoFar = { looks: 0, misses: 0, ageMs: 0 };
  const isWanted = (): boolean => !signal?.aborted && job.isWanted?.() !== false;
  if (firstMs > 0) await pause(firstMs, signal);
  while (isWanted()) {
    const said = await job.ask(signal).then(
      (state) => ({ state }),
      (failure: unknown) => ({ failure }),
    );
    if (!isWanted()) break;
    soFar.looks++;
    soFar.misses = 'state' in said ? 0 : soFar.misses + 1;
    const end = 'state' in said ? job.hear(said.state) : job.missed?.(said.failure, soFar);
    if (end !== undefined) return end;
    if ('failure' in said && soFar.misses >= mostMisses) throw said.failure;
    if (soFar.looks >= mostLooks) break;
    soFar.ageMs = Date.now() - began;
    await pause(typeof everyMs === 'number' ? everyMs : everyMs(soFar), signal);
  }
  return undefined;
}

/** The same for as long as a screen is open, from the start whenever `about` is another one. Null follows nothing. */
export function useJob<State, End>(
  about: string | null,
  job: Omit<FollowedJob<State, End>, 'signal' | 'isWanted'>,
): void {
  const latest = useRef(job);
  latest.current = job;
  useEffect(() => {
    if (about === null) return;
    const stop = new AbortController();
    void followJob<State, End>({
      ...latest.current,
      ask: (signal) => latest.current.ask(signal),
      hear: (state) => latest.current.hear(state),
      missed: (failure, soFar) => latest.current.missed?.(failure, soFar),
      signal: stop.signal,
    });
    return () => stop.abort();
  }, [about]);
}

/**
 * Reads what changes elsewhere for as long as somebody can see it: at once, `everyMs` after each read has ended, and when the
 * window is shown again, until the function that it answers is called. `read` never fails.
 */
export function readRegularly(read: () => Promise<unknown>, everyMs: number): () => void {
  const stop = new AbortController();
  const { signal } = stop;
  const readIfSeen = async (): Promise<void> => {
    if (!document.hidden) await read();
  };
  void followJob({ ask: readIfSeen, hear: () => undefined, everyMs, signal });
  document.addEventListener('visibilitychange', () => void readIfSeen(), { signal });
  return () => stop.abort();
}

/** Ends early, without a failure, when the signal says so. */
function wait(ms: number, signal?: AbortSignal): Promise<void> {
  return new Promise((resolve) => {
    const end = (): void => {
      clearTimeout(timer);
      signal?.removeEventListener('abort', end);
      resolve();
    };
    const timer = setTimeout(end, ms);
    signal?.addEventListener('abort', end);
  });
}
