// The timelines of the scenes about pages.
import { pushTyping, type SceneLoop } from '../../../scenes/loop.ts';
import { beatsOf, fixedLoop, loopAfter } from '../../../scenes/timeline.ts';
import { typeSteps } from '../../../scenes/typing.ts';

/**
 * Gives the scenes about pages their beats. Three of the timelines are fixed lists of times; the
 * one for editing is put together from a fixed start, typing beats whose number follows the word,
 * and a tail that is counted from the end of the typing.
 */
export const TYPE_STEP_MS = 120;

/** A word is put in the place of another, and a block is moved. */
export function editSceneLoop(wordLength: number): SceneLoop {
  // These are times from the start of the loop, but the tail below holds gaps, each counted from
  // the beat before. An empty word still takes one step: typing ends at 2550 + 120 = 2670, and
  // "typed" comes at 3120.
  const phases = beatsOf('idle 0, aim-text 450, press-text 1450, select-word 1750, delete-word 2350');
  const typed = pushTyping(phases, 2550, typeSteps(wordLength), TYPE_STEP_MS);
  return loopAfter(
    phases,
    typed,
    'typed 450, aim-block 650, grab 850, drag 260, drop 980, rest 420, fade 1900',
    420,
  );
}

export function collectSceneLoop(): SceneLoop {
  // All times count from the start here, so a beat can be moved without shifting the later ones.
  // The fade has 9600 - 9150 = 450 to run.
  return fixedLoop(
    9600,
    'idle 0, aim-pick 450, tap-pick 1150, picked 1300, aim-send 1850, tap-send 2450, sent 2600, arrive-1 3000, arrive-2 3800, arrive-3 4450, aim-view 5000, press-view 5850, open-view 6000, rest 6700, fade 9150',
  );
}

export function analyzeSceneLoop(): SceneLoop {
  return fixedLoop(
    10000,
    'idle 0, aim-preset 300, press-preset 1000, aim-run 1400, press-run 2050, thinking 2200, line-1 2750, line-2 3050, line-3 3350, aim-create 4000, press-create 4750, build 4900, built 6800, rest 7200, fade 9550',
  );
}

export function presentSceneLoop(): SceneLoop {
  return fixedLoop(
    9800,
    'idle 0, aim-present 450, press-present 1250, full 1400, next-slide 3000, aim-pen 3800, press-pen 4500, pen-on 4650, draw 5100, drawn 6200, rest 6500, fade 9350',
  );
}
