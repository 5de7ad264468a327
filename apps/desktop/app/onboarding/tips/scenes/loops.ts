// What happens when in the scenes of the tips. Beats after the typing are counted from its end.
import { pushTyping, type SceneBeat, type SceneLoop, STILL } from '../../scenes/loop.ts';
import { beatsOf } from '../../scenes/timeline.ts';

/** How many steps a typed text takes, where its scene says nothing else. */
export const TIP_TYPE_STEPS = 8;
export const TIP_SCENE_PASSES = 2;

/**
 * Its 5 steps are repeated as STEPS in the invite scene; the two change together.
 */
export const inviteScene = (): SceneLoop =>
  scene(
    'idle 0, aim-caret 250, press-caret 800, menu 900, aim-share 1150, press-share 1550, sheet 1650, invited 2250, page 2700',
    { start: 3000, steps: 5, interval: 90 },
    'pin 150, rest 500',
    800,
  );

/**
 * The words are pressed twice in quick succession: down at 700, up at 790 and down again at 880.
 * The selection follows at 970.
 */
export const togetherScene = (): SceneLoop =>
  scene(
    'idle 0',
    { start: 250, steps: 5, interval: 110 },
    'aim-words 150, press-words 700, lift-words 790, press-words-2 880, select 970, pill 1370, aim-pill 1520, press-pill 2020, card 2140, rest 2590',
    2890,
  );

export const imagesScene = (): SceneLoop =>
  scene(
    'idle 0, aim-row 250, press-row 850, prompt 950',
    { start: 1150, steps: TIP_TYPE_STEPS, interval: 80 },
    'working 200, develop 1200, done 1800, rest 2200',
    2400,
  );

/**
 * Nothing is typed here, so it does without scene() and its times all count from the start of the
 * loop. 'rest' at 3750 leaves 550 before the end.
 */
export const chatScene = (): SceneLoop => ({
  duration: 4300,
  phases: beatsOf(
    'idle 0, aim-chip 300, press-chip 1000, sent 1120, thinking 1500, reply 2250, card 2650, built 3300, rest 3750',
  ),
  still: STILL,
});

export const explainerScene = (): SceneLoop =>
  scene(
    'idle 0, aim-chip 250, press-chip 850, chip 950',
    { start: 1150, steps: TIP_TYPE_STEPS, interval: 80 },
    'working 200, develop 1100, done 1750, rest 2150',
    2350,
  );

export const spotEditScene = (): SceneLoop =>
  scene(
    'idle 0, aim-brush 200, brush 700, marked 1500',
    { start: 1700, steps: TIP_TYPE_STEPS, interval: 75 },
    'change 250, changed 1050, rest 1500',
    1750,
  );

/**
 * Typed in 6 steps, the same as STEPS in its scene. The tool's part begins at 'aim-tool', 120
 * after the heading has changed.
 */
export const aiEditScene = (): SceneLoop =>
  scene(
    'idle 0, aim-head 150, press-head 650, popup 750',
    { start: 850, steps: 6, interval: 60 },
    'run 120, changed 520, aim-tool 640, press-tool 1190, aim-drag 1290, drag 1790, boxed 2390, press-multi 2640, popup-2 2740, rest 2940',
    3140,
  );

/**
 * Types in 6 steps rather than the usual TIP_TYPE_STEPS.
 */
export const videoEditScene = (): SceneLoop =>
  scene(
    'idle 0, aim-tile 150, press-tile 650, aim-line 800, press-line 1300, select-word 1420',
    { start: 1600, steps: 6, interval: 75 },
    'typed 150, aim-hear 300, press-hear 900, voiced 1750, rest 2150',
    2350,
  );

interface TypingRun {
  start: number;
  steps: number;
  interval: number;
}

/** Answers the time from which what follows is counted. */
function typing(phases: SceneBeat[], { start, steps, interval }: TypingRun): number {
  return pushTyping(phases, start, steps, interval);
}

/**
 * lasts counts from the end of the typing, like the times in after. It has to exceed the last of
 * them, or that beat would lie beyond the end of the loop.
 */
function scene(before: string, run: TypingRun, after: string, lasts: number): SceneLoop {
  const phases = beatsOf(before);
  // Has to stand between the two lists, as the later beats take its answer as their zero.
  const typed = typing(phases, run);
  // If the typing ended at 3450, 'pin 150' would become 3600, and a lasts of 800 would make the
  // loop 4250 long.
  phases.push(...beatsOf(after).map(({ id, at }) => ({ id, at: typed + at })));
  return { duration: typed + lasts, phases, still: STILL };
}
