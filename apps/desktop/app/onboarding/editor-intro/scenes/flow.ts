// How far something is that is made from the "@" menu, told from the beat of the scene alone.
import { type SceneLoop, typedCount } from '../../scenes/loop.ts';
import { revealedChars, typeSteps } from '../../scenes/typing.ts';
import type { IntroInput } from '../features.ts';

export interface Flow {
  /** "@" stands in the line, and so many letters of the word after it. */
  atTyped: boolean;
  typedN: number;
  caretOn: boolean;
  menuOn: boolean;
  /** The menu shows what fits the word. */
  filtered: boolean;
  /** The pointer is on the row that is taken. */
  hover: boolean;
  pressRow: boolean;
  /** The card of what is made stands in place of the line. */
  cardOn: boolean;
  pressMake: boolean;
  build: 0 | 1 | 2;
  landed: boolean;
}

/** `R` tells whether a beat is reached; `prefix` parts the second thing that a scene makes from the first. */
export function flowOf(
  loop: SceneLoop,
  phase: string,
  R: (id: string) => boolean,
  still: boolean,
  prefix: string,
  letterCount: number,
  byLetter: boolean,
  input: IntroInput,
): Flow {
  const has = (id: string): boolean => R(`${prefix}${id}`);
  const cardOn = still || has('card');
  const landed = still || has('land');
  const atTyped = has('press-at') && !cardOn;
  const typedN = atTyped ? lettersTyped(loop, phase, `${prefix}type`, letterCount, byLetter) : 0;
  const isFitting = byLetter && atTyped && typedN >= Math.min(2, letterCount) && typedN > 0;
  return {
    atTyped,
    typedN,
    caretOn: has(input === 'touch' ? 'keyboard' : 'caret') && !cardOn,
    menuOn: has('menu') && !cardOn,
    filtered: has('typed') || isFitting,
    hover: has('aim-row') && !cardOn,
    pressRow: phase === `${prefix}press-row`,
    cardOn,
    pressMake: phase === `${prefix}press-make`,
    build: landed ? 0 : has('build-2') ? 2 : has('build-1') ? 1 : 0,
    landed,
  };
}

function lettersTyped(
  loop: SceneLoop,
  phase: string,
  stem: string,
  letterCount: number,
  byLetter: boolean,
): number {
  if (!byLetter) return typedCount(loop, phase, stem, 1) && letterCount;
  const steps = typeSteps(letterCount);
  return revealedChars(typedCount(loop, phase, stem, steps), steps, letterCount);
}
