// What all scenes of the news have in common: how they are played, and where the hand goes that works in them. A scene marks
// what the hand goes to with `data-aim`, by the name of its beats: "aim-send" leads to `data-aim="send"`.
import { type RefObject, useRef } from 'react';
import { isRtlLocale } from '../../core/words/locales.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { useSceneClock } from '../scenes/clock.ts';
import { phaseReached, type SceneLoop, STILL } from '../scenes/loop.ts';
import { type Box, boxWithin, useMeasure } from '../scenes/measure.ts';
import { graphemes, typeSteps, typesLetterByLetter } from '../scenes/typing.ts';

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

export interface Hand {
  x: number;
  y: number;
  pressed: boolean;
  visible: boolean;
  /** Where it is, or has been last. */
  target: string | null;
}

export interface SceneHints {
  /** Where the hand goes at other beats, such as { drag: 'slot' }; with an empty name, it leaves until it is needed again. */
  moves?: Readonly<Record<string, string>>;
  /** Selectors of targets that can't carry `data-aim`. */
  aims?: Readonly<Record<string, string>>;
  /** Everything is drawn on a canvas that is shown at this scale. */
  scale?: number;
}

const NO_MOVES = {};

export function usePlayedScene(
  loop: SceneLoop,
  { playing, reduced }: NewsSceneProps,
  { moves = NO_MOVES, aims = NO_MOVES, scale = 1 }: SceneHints = {},
): PlayedScene {
  const { locale } = useTranslation();
  const rootRef = useRef<HTMLDivElement>(null);
  const { phase, snap } = useSceneClock(loop, playing, reduced, { passes: SCENE_PASSES });
  const places = useMeasure(rootRef, () => placesIn(rootRef.current, aims), [phase, locale]);
  const targets = targetsUntil(loop, phase, moves);
  const target = targets.findLast(Boolean) ?? null;
  const box = places?.get(target ?? START);
  return {
    phase,
    frame: { phase, snap, paused: !playing, rtl: isRtlLocale(locale), rootRef },
    has: (beat) => phase === STILL || phaseReached(loop, phase, beat),
    hand: {
      x: box ? (box.x + box.w / 2) * scale : 0,
      y: box ? (box.y + box.h / 2) * scale : 0,
      pressed: /^(?:press|tap)-/.test(phase),
      visible: Boolean(targets.at(-1)) && !phaseReached(loop, phase, 'rest'),
      target,
    },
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

/** What the hand has gone to by then, in this order. */
function targetsUntil({ phases }: SceneLoop, phase: string, moves: Readonly<Record<string, string>>): string[] {
  const until = phases.findIndex(({ id }) => id === phase);
  return phases.slice(0, until + 1).flatMap(({ id }) => moves[id] ?? /^aim-(.+)/.exec(id)?.[1] ?? []);
}

/** Where the hand comes from. */
const START = '';

function placesIn(root: HTMLElement | null, aims: Readonly<Record<string, string>>): Map<string, Box> | null {
  if (!root) return null;
  const targets = [...root.querySelectorAll<HTMLElement>('[data-aim]')].map(
    (element) => [element.dataset.aim!, element] as const,
  );
  const others = Object.entries(aims).map(
    ([target, selector]) => [target, root.querySelector<HTMLElement>(selector)] as const,
  );
  const start = { x: root.offsetWidth * 0.6, y: root.offsetHeight, w: 0, h: 0 };
  const places = new Map<string, Box>([[START, start]]);
  for (const [target, element] of [...targets, ...others]) {
    const box = boxWithin(element, root);
    if (box) places.set(target, box);
  }
  return places;
}
