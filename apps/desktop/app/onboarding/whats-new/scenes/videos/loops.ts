// The timelines of the scenes about videos.
import { pushTyping, type SceneLoop } from '../../../scenes/loop.ts';
import { beatsOf, fixedLoop, loopAfter } from '../../../scenes/timeline.ts';
import { typeSteps } from '../../../scenes/typing.ts';

/** `letterCount` is that of the request: 1 where it is typed whole. */
export function videoMakeSceneLoop(letterCount: number): SceneLoop {
  // These four count from the start of the loop. Typing begins 250 after the last of them, with 80
  // for each step.
  const phases = beatsOf('idle 0, aim-chip 350, press-chip 1050, chip 1200');
  const typed = pushTyping(phases, 1450, typeSteps(letterCount), 80);
  // From here on the numbers are gaps, so the rest moves along with the typing. A request of 40
  // letters takes 24 steps and ends at 1450 + 24 × 80 = 3370, which puts "typed" at 3570.
  return loopAfter(
    phases,
    typed,
    'typed 200, aim-send 250, press-send 600, asked 150, aim-length 650, press-length 600, aim-voice 250, press-voice 600, aim-build 250, press-build 600, build 150, draw-1 700, draw-2 380, draw-3 380, voice-1 450, voice-2 330, voice-3 330, assemble 450, done 800, rest 400, fade 2100',
    450,
  );
}

export function videoChatSceneLoop(): SceneLoop {
  // Times from the start. The film plays from 6200 and the fade takes the last 450.
  return fixedLoop(
    10300,
    'idle 0, ask 250, thinking 750, reply 1500, card 1950, built 4000, aim-play 4500, press-play 5250, play 5400, playing 6200, rest 7100, fade 9850',
  );
}

export function videoShareSceneLoop(): SceneLoop {
  // The three "work" beats are counted by the scene to fill its progress bar.
  return fixedLoop(
    10700,
    'idle 0, aim-portrait 400, press-portrait 1100, portrait 1250, aim-export 1700, press-export 2400, work-1 2550, work-2 3050, work-3 3550, done 4100, doc 5300, land 5900, rest 6700, fade 10250',
  );
}
