// Keeps the list of a scope's analyses, and the one that is shown, as the service has them. While one is at work they are read
// again and again.
import { useCallback, useEffect, useState } from 'react';
import type { AnalysisRun } from '#shared/responses/analysis-runs.ts';
import { readRegularly } from '../../core/service/follow-job.ts';
import { listRuns, readRun } from './runs.ts';

const READ_MS = 2000;
const MOST_PENDING = 6;

export interface Runs {
  /** Null before the first answer. */
  runs: readonly AnalysisRun[] | null;
  hasFailed: boolean;
  refresh(): void;
  /** One that was just started, which the service may not list yet. */
  add(run: AnalysisRun): void;
}

export function useRuns(base: string): Runs {
  const [listed, setListed] = useState<readonly AnalysisRun[] | null>(null);
  const [pending, setPending] = useState<readonly AnalysisRun[]>([]);
  const [hasFailed, setFailed] = useState(false);
  const [turn, setTurn] = useState(0);
  const unlisted = pending.filter(({ runId }) => !listed?.some((run) => run.runId === runId));
  const runs = listed && [...unlisted.toReversed(), ...listed];
  const isWorking = runs?.some(isAtWork) ?? false;

  // biome-ignore lint/correctness/useExhaustiveDependencies: each turn reads anew.
  useEffect(() => {
    let isOver = false;
    const read = async (): Promise<void> => {
      try {
        const answer = await listRuns(base);
        if (isOver) return;
        setListed((before) => sameOr(before, answer));
        setFailed(false);
      } catch {
        if (!isOver) setFailed(true);
      }
    };
    let stop: (() => void) | undefined;
    if (isWorking) stop = readRegularly(read, READ_MS);
    else void read();
    return () => {
      isOver = true;
      stop?.();
    };
  }, [base, isWorking, turn]);

  const refresh = useCallback(() => setTurn((last) => last + 1), []);
  const add = useCallback((run: AnalysisRun) => {
    setPending((now) => [...now.filter(({ runId }) => runId !== run.runId), run].slice(-MOST_PENDING));
  }, []);
  return { runs, hasFailed, refresh, add };
}

/** The whole of one run, with its report as far as it is written. `listed` is how the list has it. */
export function useRun(
  base: string,
  listed: AnalysisRun | null,
): { run: AnalysisRun | null; hasFailed: boolean } {
  const [read, setRead] = useState<AnalysisRun | null>(null);
  const [failedId, setFailedId] = useState<string | null>(null);
  const runId = listed?.runId;
  const status = listed?.status;
  // biome-ignore lint/correctness/useExhaustiveDependencies: a run that has ended is read once more.
  useEffect(() => {
    if (!runId) return;
    let isOver = false;
    const readIt = async (): Promise<void> => {
      try {
        const answer = await readRun(base, runId);
        if (isOver) return;
        setRead((before) => sameOr(before, answer));
        setFailedId(null);
      } catch {
        if (!isOver) setFailedId(runId);
      }
    };
    const stop = listed && isAtWork(listed) ? readRegularly(readIt, READ_MS) : void readIt();
    return () => {
      isOver = true;
      stop?.();
    };
  }, [base, runId, status]);
  return { run: read?.runId === runId ? read : null, hasFailed: failedId !== null && failedId === runId };
}

export function isAtWork({ status }: AnalysisRun): boolean {
  return status === 'queued' || status === 'running';
}

/** What hasn't changed is not drawn again. */
function sameOr<Value>(before: Value | null, now: Value): Value {
  return before && JSON.stringify(before) === JSON.stringify(now) ? before : now;
}
