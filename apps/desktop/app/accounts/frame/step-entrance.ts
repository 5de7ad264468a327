// The steps of a sign-in come from the side that they lie on: a later one from the end of the line, an earlier one from
// its start.
import { useEffect, useState } from 'react';

export interface StepEntrance {
  from: 'rise' | 'end' | 'start';
  /** Nothing has been shown on this page before. */
  firstTop: boolean;
}

interface ShownStep {
  depth: number;
  at: number;
}

/** Whoever was away longer begins anew. */
export const STEP_MEMORY_MS = 60_000;
const ARRIVING_MS = 1400;

let lastStep: ShownStep | null = null;

/** Settled when the step first shows. */
export function useStepEntrance(depth: number): StepEntrance {
  const [entrance] = useState(() => entranceAfter(lastStep, depth, Date.now()));
  useEffect(() => {
    lastStep = { depth, at: Date.now() };
  }, [depth]);
  return entrance;
}

export function entranceAfter(last: ShownStep | null, depth: number, now: number): StepEntrance {
  const isRecent = last !== null && now - last.at < STEP_MEMORY_MS;
  const from = !isRecent || last.depth === depth ? 'rise' : last.depth < depth ? 'end' : 'start';
  return { from, firstTop: last === null };
}

/** True from the first moment until so much time has passed. */
export function useArriving(ms = ARRIVING_MS): boolean {
  const [isArriving, setArriving] = useState(true);
  useEffect(() => {
    const timer = setTimeout(() => setArriving(false), ms);
    return () => clearTimeout(timer);
  }, [ms]);
  return isArriving;
}
