// The timelines of the scenes about the chat.
import { pushTyping, type SceneLoop } from '../../../scenes/loop.ts';
import { beatsOf, fixedLoop, loopAfter } from '../../../scenes/timeline.ts';
import { typeSteps } from '../../../scenes/typing.ts';

/** `letterCount` is that of the question: 1 where it is typed whole. */
export function chatAskSceneLoop(letterCount: number): SceneLoop {
  // These times count from the start of the loop, in rising order. The names are shared with the
  // scene: "aim-input" sends the hand to the input, "press-input" draws it pressed.
  const phases = beatsOf('idle 0, aim-input 350, press-input 1050');
  // Typing starts 200 after the press at 1050. It has to be added before loopAfter, which goes on
  // from its result.
  const typed = pushTyping(phases, 1250, typeSteps(letterCount), 95);
  return loopAfter(
    phases,
    typed,
    'typed 250, aim-send 300, press-send 650, sent 150, thinking 380, lead 900, item-1 380, item-2 380, item-3 380, rest 500, fade 2300',
    450,
  );
}

export function chatMakeSceneLoop(): SceneLoop {
  // The first number is the length of the whole loop: "fade" at 9850 leaves 450 until 10300.
  return fixedLoop(
    10300,
    'idle 0, ask 250, reply 950, card 1500, build-1 1950, build-2 2550, build-3 3150, built 3850, aim-open 4250, press-open 5050, open 5200, aim-pick 6050, pick 6800, rest 7150, fade 9850',
  );
}

export function chatFilesSceneLoop(letterCount: number): SceneLoop {
  const phases = beatsOf('idle 0, drag 300, over 850, drop 1750, uploaded 2650');
  // Typing waits until 250 after "uploaded", so the wish is written under a finished file.
  const typed = pushTyping(phases, 2900, typeSteps(letterCount), 85);
  return loopAfter(
    phases,
    typed,
    'typed 200, aim-send 250, press-send 600, sent 150, reading 350, reply 1100, made 550, rest 500, fade 2300',
    450,
  );
}

export function chatFindSceneLoop(): SceneLoop {
  // "tap-chat" moves the hand to the phone and presses in one beat; the phone's list follows 150
  // later.
  return fixedLoop(
    9900,
    'idle 0, aim-chat 400, press-chat 1200, chat 1350, tap-chat 1900, phone-chat 2050, aim-thread 2800, press-thread 3650, thread 3800, rest 4700, fade 9450',
  );
}
