// What all scenes of the news have in common: how they are played, and the hand that works in them.
import { type RefObject, useRef } from 'react';
import { isRtlLocale } from '../../../core/words/locales.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { useSceneClock } from '../../scenes/clock.ts';
import { type Hand, type HandHints, useHand } from '../../scenes/hand.tsx';
import { phaseReached, type SceneLoop, STILL } from '../../scenes/loop.ts';
import { graphemes, typeSteps, typesLetterByLetter } from '../../scenes/typing.ts';

export const SCENE_PASSES = 2;

export interface NewsSceneProps {
  playing: boolean;
  /** The person wants no motion. */
  reduced: boolean;
}

export interface PlayedScene {
  phase: string;
  /** For the `SceneFrame`. */
  frame: {
    phase: string;
    snap: boolean;
    paused: boolean;
    rtl: boolean;
    rootRef: RefObject<HTMLDivElement | null>;
  };
  /** That beat has come, or the scene is over. */
  has(beat: string): boolean;
  hand: Hand;
}

export function usePlayedScene(
  loop: SceneLoop,
  { playing, reduced }: NewsSceneProps,
  hints?: HandHints,
): PlayedScene {
  const { locale } = useTranslation();
  const rootRef = useRef<HTMLDivElement>(null);
  const { phase, snap } = useSceneClock(loop, playing, reduced, { passes: SCENE_PASSES });
  return {
    phase,
    frame: { phase, snap, paused: !playing, rtl: isRtlLocale(locale), rootRef },
    has: (beat) => phase === STILL || phaseReached(loop, phase, beat),
    hand: useHand(rootRef, loop, phase, hints),
  };
}

/** A text's typing beats: one where a script is written in whole words. */
export function stepsFor(text: string, locale: string): number {
  return typesLetterByLetter(locale) ? typeSteps(graphemes(text).length) : 1;
}

/** A text that holds several, parted by "|". */
export function listOf(text: string): string[] {
  return text.split('|');
}
