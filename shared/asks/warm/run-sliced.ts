// Does work in small slices while nobody waits for anything.

import type { WarmStep } from '../words/warm-steps.ts';

export interface WarmReport {
  steps: number;
  /** The longest slice. */
  maxStepMs: number;
  workMs: number;
}

export interface WarmOptions {
  /** Runs a slice later; when there is time, unless told otherwise. */
  schedule?: (run: () => void) => void;
  signal?: AbortSignal;
}

/** After this, a slice begins no further step. */
export const SLICE_MS = 8;
/** Less time than this is not worth beginning in. */
export const IDLE_MIN_MS = 4;
/** The longest wait for idle time. */
export const IDLE_TIMEOUT_MS = 2000;

/**
 * Runs steps, several to a slice; those that must be `alone` get one to themselves, and one that fails is passed over.
 * Completes with what `finish` makes of the report; when the signal ended the run, that report has no steps.
 */
export function runSliced<T>(
  steps: () => Iterable<WarmStep>,
  { schedule = defaultSchedule, signal }: WarmOptions,
  finish: (report: WarmReport, aborted: boolean) => T,
): Promise<T> {
  const report: WarmReport = { steps: 0, maxStepMs: 0, workMs: 0 };
  let source: Iterator<WarmStep> | undefined;
  let waiting: WarmStep | undefined;
  const next = (): WarmStep | undefined => {
    try {
      source ??= steps()[Symbol.iterator]();
      const { done, value } = source.next();
      return done ? undefined : value;
    } catch {
      return undefined;
    }
  };
  const run = (step: WarmStep): void => {
    report.steps++;
    try {
      step.run();
    } catch {
      // Whoever needs it makes it ready then.
    }
  };

  /** Whether steps are left. */
  const slice = (): boolean => {
    const began = performance.now();
    const first = waiting ?? next();
    waiting = undefined;
    if (first) {
      run(first);
      waiting = next();
      while (!first.alone && waiting && !waiting.alone && performance.now() - began < SLICE_MS) {
        run(waiting);
        waiting = next();
      }
    }
    const took = performance.now() - began;
    report.workMs += took;
    report.maxStepMs = Math.max(report.maxStepMs, took);
    return waiting !== undefined;
  };

  return new Promise((resolve, reject) => {
    const turn = (): void => {
      try {
        if (signal?.aborted) resolve(finish({ ...report, steps: 0 }, true));
        else if (slice()) schedule(turn);
        else resolve(finish(report, false));
      } catch (error) {
        reject(error);
      }
    };
    schedule(turn);
  });
}

interface Platform {
  requestIdleCallback?: (
    run: (deadline: { didTimeout: boolean; timeRemaining(): number }) => void,
    options: { timeout: number },
  ) => unknown;
  setImmediate?: (run: () => void) => unknown;
}

/** Runs a function when there is time to spare, and in any case before long. */
export function defaultSchedule(run: () => void): void {
  const { requestIdleCallback, setImmediate } = globalThis as Platform;
  if (requestIdleCallback) {
    const ask = (): void => {
      requestIdleCallback(
        (deadline) => {
          if (!deadline.didTimeout && deadline.timeRemaining() < IDLE_MIN_MS) ask();
          else run();
        },
        { timeout: IDLE_TIMEOUT_MS },
      );
    };
    ask();
  } else if (setImmediate) setImmediate(run);
  else setTimeout(run, 0);
}
