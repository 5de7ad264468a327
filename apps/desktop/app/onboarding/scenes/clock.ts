// Walks a scene through its beats. Between two beats nothing runs: what glides is the style sheets' matter.
import { createContext, useContext, useEffect, useRef, useState } from 'react';
import { type SceneLoop, STILL } from './loop.ts';

export interface SceneMoment {
  /** A beat of the loop, or `STILL`. */
  phase: string;
  /** The scene takes this state at once, without moving there: a pass begins, or the still picture stands. */
  snap: boolean;
  /** All passes are over. */
  done: boolean;
}

export interface SceneRun {
  passes?: number;
  /** Another value starts the scene over. */
  replay?: unknown;
}

export interface HeldScene {
  /** Its place in the loop; behind the last one stands the still picture. Null lets the scene play. */
  beat: number | null;
  /** Hears which beats there are. */
  onLoop(loop: SceneLoop): void;
}

/** Around scenes that are looked at beat by beat, as on the kit's page. */
export const SceneHold = createContext<HeldScene | null>(null);

/** While `playing` is false it stays where it is, and goes on from there. */
export function useSceneClock(
  loop: SceneLoop,
  playing: boolean,
  reduced: boolean,
  { passes = 1, replay }: SceneRun = {},
): SceneMoment {
  const { phases, duration } = loop;
  const beats = phases.length;
  const [run, setRun] = useState({ step: 0, of: { replay, duration, beats } });
  const isSame = run.of.replay === replay && run.of.duration === duration && run.of.beats === beats;
  if (!isSame) setRun({ step: 0, of: { replay, duration, beats } });
  const step = isSame ? run.step : 0;
  const isOver = step >= passes * beats;
  const beat = step % beats;
  const endsAt = Math.floor(step / beats) * duration + (phases[beat + 1]?.at ?? duration);

  const hold = useContext(SceneHold);
  const isHeld = typeof hold?.beat === 'number';

  /** How long the scene has played. A beat that came late doesn't hold up those that follow. */
  const played = useRef({ of: run.of, ms: 0 });
  useEffect(() => {
    if (!playing || reduced || isOver || isHeld) return;
    if (played.current.of !== run.of) played.current = { of: run.of, ms: 0 };
    const { current } = played;
    const began = performance.now();
    const goOn = () => setRun((now) => (now === run ? { ...now, step: now.step + 1 } : now));
    const timer = setTimeout(goOn, endsAt - current.ms);
    return () => {
      clearTimeout(timer);
      current.ms += performance.now() - began;
    };
  }, [run, playing, reduced, isOver, isHeld, endsAt]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a scene may make its loop anew each time.
  useEffect(() => hold?.onLoop(loop), [hold?.onLoop, duration, beats]);
  if (typeof hold?.beat === 'number')
    return { phase: phases[hold.beat]?.id ?? STILL, snap: hold.beat === 0, done: false };
  if (reduced || isOver) return { phase: STILL, snap: true, done: !reduced };
  return { phase: phases[beat]!.id, snap: beat === 0, done: false };
}
