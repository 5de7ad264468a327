// Which example is on, and how far it has come. Each phase waits for its time; between two of them nothing runs.
import { useEffect, useState } from 'react';
import { nextShowcase, type ShowcaseTimeline } from '../motion/showcase-timeline.ts';

export interface ShowcaseMoment {
  /** The example's place in the list. */
  ex: number;
  /** Another number each time that an example begins. */
  cycle: number;
  /** Of the example's timeline; "still" for people who ask for less motion. */
  phase: string;
  /** Begins that example. */
  jump(ex: number): void;
}

const SHORTEST_MS = 16;

/** `timelines` stay the same value, or the phase begins its wait anew. After a pause it waits in full again. */
export function useShowcaseClock(
  timelines: readonly ShowcaseTimeline[],
  playing: boolean,
  reduced: boolean,
): ShowcaseMoment {
  const [now, setNow] = useState({ ex: 0, idx: 0, cycle: 0 });
  useEffect(() => {
    const timeline = timelines[now.ex];
    if (!playing || reduced || !timeline) return;
    const goOn = () => {
      const isOver = now.idx + 1 >= timeline.phases.length;
      setNow(isOver ? begin(nextShowcase(now.ex, timelines.length)) : { ...now, idx: now.idx + 1 });
    };
    const begin = (ex: number) => ({ ex, idx: 0, cycle: now.cycle + 1 });
    const timer = setTimeout(goOn, phaseSpan(timeline, now.idx));
    return () => clearTimeout(timer);
  }, [timelines, playing, reduced, now]);
  return {
    ex: now.ex,
    cycle: now.cycle,
    phase: reduced ? 'still' : (timelines[now.ex]?.phases[now.idx]?.id ?? 'idle'),
    jump: (ex) => setNow(({ cycle }) => ({ ex, idx: 0, cycle: cycle + 1 })),
  };
}

/** How long the phase of that place lasts. */
export function phaseSpan({ phases, duration }: ShowcaseTimeline, idx: number): number {
  const at = phases[idx]?.at ?? duration;
  return Math.max(SHORTEST_MS, (phases[idx + 1]?.at ?? duration) - at);
}
