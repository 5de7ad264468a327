// A job as a waiting person sees it: how far it is, how long it will take, and what the AI thinks.
import { useEffect, useReducer, useRef, useState } from 'react';
import type { GenProgress } from '#shared/service/generation.ts';
import { readAiGenStart } from '../persistence/generation-start.ts';
import { type EtaDeadline, reconcileEtaDeadline } from './estimate.ts';
import { followJob } from './job-feed.ts';
import { displayPercent, rawGenFraction } from './progress.ts';

export interface SeenJob {
  /** It never falls, and is 100 only at the end. */
  percent: number;
  elapsedMs: number;
  /** Null as long as nobody knows. */
  leftMs: number | null;
  progress: GenProgress;
  thinking: string;
}

export function useJob(filePath: string, isDone: boolean): SeenJob {
  const [thinking, setThinking] = useState('');
  const [progress, setProgress] = useState<GenProgress>({});
  const [deadline, setDeadline] = useState<EtaDeadline | null>(null);
  const [startedAt] = useState(() => readAiGenStart(filePath) ?? Date.now());
  const [, tick] = useReducer((ticks: number) => ticks + 1, 0);
  useEffect(() => {
    const timer = setInterval(tick, 1000);
    return () => clearInterval(timer);
  }, []);
  useEffect(
    () =>
      followJob(filePath, {
        onThinking: setThinking,
        onProgress(next, etaMs) {
          setProgress(next);
          if (etaMs !== undefined) setDeadline((before) => reconcileEtaDeadline(before, etaMs, Date.now()));
        },
      }),
    [filePath],
  );
  const now = Date.now();
  const elapsedMs = Math.max(0, now - startedAt);
  const highest = useRef(0);
  const percent = displayPercent(rawGenFraction(progress), isDone, { planningElapsedMs: elapsedMs });
  highest.current = Math.max(highest.current, percent);
  const leftMs = deadline && !isDone ? Math.max(0, deadline.deadlineAtMs - now) : null;
  return { percent: highest.current, elapsedMs, leftMs, progress, thinking };
}
