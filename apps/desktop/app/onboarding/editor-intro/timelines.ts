// What happens when in the intro's scenes. Two runs of beats make most of them: somebody goes to an empty line, and has
// something made there from the "@" menu.
import { pushTyping, type SceneBeat, type SceneLoop, STILL } from '../scenes/loop.ts';
import { typeSteps } from '../scenes/typing.ts';
import type { IntroInput } from './features.ts';

const BEGINS_MS = 250;
const HOLDS_MS = 900;

/** Somebody types, and takes what is offered with Tab. */
export function suggestSceneLoop(typedChars: number, blobLines = 4): SceneLoop {
  const phases: SceneBeat[] = [{ id: 'idle', at: 0 }];
  run(phases, BEGINS_MS, '', [
    ['aim', 0],
    ['press', 700],
    ['caret', 150],
  ]);
  const typed = pushTyping(phases, 1350, typeSteps(typedChars), 105);
  const ghost = run(phases, typed, '', [
    ['typed', 120],
    ['ghost', 650],
  ]);
  const shown = pushTyping(phases, ghost + 420, Math.max(1, blobLines), 300, 'blob');
  return ending(
    phases,
    run(phases, shown, '', [
      ['key-tab', 1250],
      ['accepted', 160],
      ['rest', 1500],
    ]),
  );
}

/**
 * To an empty line, ready to type. A finger taps into editing first when it engages. Answers the time from which what follows
 * is counted.
 */
export function pushToLine(
  phases: SceneBeat[],
  start: number,
  prefix: string,
  input: IntroInput,
  engage: boolean,
): number {
  if (input === 'mouse') {
    const caret = run(phases, start, prefix, [
      ['aim', 0],
      ['press', 620],
      ['caret', 150],
    ]);
    return caret + 380;
  }
  const engaged = engage
    ? run(phases, start, prefix, [
        ['aim-edit', 0],
        ['press-edit', 600],
        ['editing', 150],
      ]) + 400
    : start;
  const aimed = run(phases, engaged, prefix, [
    ['aim', 0],
    ['press', 520],
    ['keyboard', 150],
    ['aim-at', 450],
  ]);
  return aimed + 430;
}

/** Something is chosen from the "@" menu and made. Answers the time at which it stands in the page. */
export function pushMake(
  phases: SceneBeat[],
  start: number,
  prefix: string,
  typedChars: number,
  input: IntroInput,
  pace = 1,
): number {
  const paced = (ms: number): number => Math.round(ms * pace);
  const isTouch = input === 'touch';
  const menu = run(phases, start, prefix, [
    ['press-at', 0],
    ['menu', 140],
  ]);
  const interval = isTouch ? 120 : 95;
  const typed = pushTyping(phases, menu + paced(300), typeSteps(typedChars), interval, `${prefix}type`);
  return run(phases, typed, prefix, [
    ['typed', 100],
    ['aim-row', paced(380)],
    ['press-row', paced(isTouch ? 520 : 460)],
    ['card', 150],
    ['aim-make', paced(480)],
    ['press-make', paced(480)],
    ['build-1', 150],
    ['build-2', paced(700)],
    ['land', paced(760)],
  ]);
}

/** A picture is drawn into the page, then an explainer video, which is played. */
export function blocksSceneLoop(imageChars: number, videoChars: number, input: IntroInput): SceneLoop {
  const phases: SceneBeat[] = [{ id: 'idle', at: 0 }];
  const line = pushToLine(phases, BEGINS_MS, '', input, true);
  const drawn = pushMake(phases, line, '', imageChars, input);
  const nextLine = pushToLine(phases, drawn + 650, 'v-', input, false);
  const filmed = pushMake(phases, nextLine, 'v-', videoChars, input, 0.85);
  return ending(
    phases,
    run(phases, filmed, '', [
      ['aim-play', 520],
      ['press-play', 480],
      ['playing', 150],
      ['rest', 1500],
    ]),
  );
}

/** A quiz is made, somebody answers it in the preview, and the answer shows up. */
export function responsesSceneLoop(quizChars: number, input: IntroInput): SceneLoop {
  const tap = input === 'touch' ? 100 : 0;
  const phases: SceneBeat[] = [{ id: 'idle', at: 0 }];
  const line = pushToLine(phases, BEGINS_MS, '', input, true);
  const made = pushMake(phases, line, '', quizChars, input);
  return ending(
    phases,
    run(phases, made, '', [
      ['aim-preview', 650],
      ['press-preview', 900 + tap],
      ['preview', 150],
      ['aim-pick', 600],
      ['press-pick', 560 + tap],
      ['picked', 150],
      ['aim-send', 400],
      ['press-send', 540 + tap],
      ['sent', 150],
      ['count', 650],
      ['aim-view', 480],
      ['press-view', 600 + tap],
      ['console', 150],
      ['bars', 450],
      ['row', 700],
      ['rest', 800],
    ]),
  );
}

/** Each beat so long after the one before. Answers the time of the last. */
function run(
  phases: SceneBeat[],
  start: number,
  prefix: string,
  beats: readonly (readonly [id: string, after: number])[],
): number {
  let at = start;
  for (const [id, after] of beats) {
    at += after;
    phases.push({ id: `${prefix}${id}`, at });
  }
  return at;
}

function ending(phases: readonly SceneBeat[], rest: number): SceneLoop {
  return { duration: rest + HOLDS_MS, phases, still: STILL };
}
