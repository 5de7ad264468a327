// The clock of an intro scene: once through, and then it holds its last frame.
import { useEffect, useEffectEvent } from 'react';
import { useSceneClock } from '../../scenes/clock.ts';
import { phaseReached, type SceneLoop, STILL } from '../../scenes/loop.ts';

export interface IntroMoment {
  phase: string;
  snap: boolean;
  /** Whether that beat is reached. */
  R(id: string): boolean;
  /** The finished picture, for those who want no motion. */
  still: boolean;
}

/** `onDone` runs once the scene has been played, never with reduced motion. */
export function useClock(loop: SceneLoop, playing: boolean, reduced: boolean, onDone: () => void): IntroMoment {
  const { phase, snap, done } = useSceneClock(loop, playing, reduced, { passes: 1 });
  const tell = useEffectEvent(onDone);
  useEffect(() => {
    if (done && !reduced) tell();
  }, [done, reduced]);
  const shown = phase === STILL && !reduced ? loop.phases.at(-1)!.id : phase;
  return { phase: shown, snap, R: (id) => phaseReached(loop, shown, id), still: shown === STILL };
}
