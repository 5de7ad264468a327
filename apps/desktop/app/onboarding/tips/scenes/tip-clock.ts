// The clock of a tip's scene, and how much of a word is typed at each of its beats.
import { useEffect } from 'react';
import { type SceneMoment, useSceneClock } from '../../scenes/clock.ts';
import { phaseReached, type SceneLoop, STILL, typedCount } from '../../scenes/loop.ts';
import { graphemes, revealedChars, typesLetterByLetter } from '../../scenes/typing.ts';
import type { TipSceneProps } from '../tip.ts';
import { TIP_SCENE_PASSES, TIP_TYPE_STEPS } from './loops.ts';

export interface TipMoment extends SceneMoment {
  /** Whether that beat is reached. */
  R(id: string): boolean;
  still: boolean;
}

export function useTipClock(loop: SceneLoop, { playing, reduced, replay, onDone }: TipSceneProps): TipMoment {
  const moment = useSceneClock(loop, playing, reduced, { passes: TIP_SCENE_PASSES, replay });
  const { phase, done } = moment;
  useEffect(() => onDone(done), [done, onDone]);
  return { ...moment, R: (id) => phaseReached(loop, phase, id), still: phase === STILL };
}

/** Nothing before the typing begins, and all of it afterwards. */
export function typedSlice(
  word: string,
  phase: string,
  loop: SceneLoop,
  locale: string,
  steps = TIP_TYPE_STEPS,
): string {
  const taken = typedCount(loop, phase, 'type', steps);
  if (!typesLetterByLetter(locale)) return taken > 0 ? word : '';
  const letters = graphemes(word);
  return letters.slice(0, revealedChars(taken, steps, letters.length)).join('');
}
