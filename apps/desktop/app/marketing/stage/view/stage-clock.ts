// The clock of a demo: it plays while somebody sees it, until it is over. Between two phases nothing runs.
import { useEffect, useRef, useState } from 'react';
import { prefersReducedMotion } from '../../../core/kit/movement/reduced-motion.ts';
import { type StageTimeline, stagePhaseIndex } from '../timeline.ts';

export interface StageClock {
  phase: number;
  state: 'playing' | 'stopped' | 'ended';
  play(): void;
  pause(): void;
  /** From the start. */
  replay(): void;
}

/**
 * It begins by itself, but not for people who ask for less motion: they see the end, and play it if they like. `onEnd` hears when
 * the end has stood there for `restMs`, unless it is played again meanwhile.
 */
export function useStageClock(tl: StageTimeline, isSeen: boolean, onEnd?: () => void, restMs = 0): StageClock {
  const [isStill] = useState(prefersReducedMotion);
  const [time, setTime] = useState(isStill ? tl.duration : 0);
  const [isPaused, setPaused] = useState(false);
  const hear = useRef(onEnd);
  hear.current = onEnd;
  const phase = stagePhaseIndex(tl, time);
  const hasEnded = time >= tl.duration;
  const runs = isSeen && !isPaused && !hasEnded;
  useEffect(() => {
    if (!runs) return;
    const began = performance.now();
    const next = tl.phases[phase + 1]?.at ?? tl.duration;
    const timer = setTimeout(
      () => {
        // A timer may come a little early.
        const now = Math.min(Math.max(time + performance.now() - began, next), tl.duration);
        setTime(now);
      },
      Math.max(0, next - time),
    );
    return () => clearTimeout(timer);
  }, [runs, tl, time, phase]);
  useEffect(() => {
    if (!hasEnded || isStill) return;
    const timer = setTimeout(() => hear.current?.(), restMs);
    return () => clearTimeout(timer);
  }, [hasEnded, isStill, restMs]);
  return {
    phase,
    state: hasEnded ? 'ended' : isPaused ? 'stopped' : 'playing',
    play: () => setPaused(false),
    pause: () => setPaused(true),
    replay: () => setTime(0),
  };
}
