// The timelines of the news, and the video that their scenes pretend to make.
import { expect, test } from 'vitest';
import { phaseReached } from '../../scenes/loop.ts';
import { chatAskSceneLoop, chatFilesSceneLoop, chatFindSceneLoop, chatMakeSceneLoop } from './chat/loops.ts';
import {
  analyzeSceneLoop,
  collectSceneLoop,
  editSceneLoop,
  presentSceneLoop,
  TYPE_STEP_MS,
} from './pages/loops.ts';
import { videoChatSceneLoop, videoMakeSceneLoop, videoShareSceneLoop } from './videos/loops.ts';
import { makeLive, makeRow } from './videos/made-up.ts';

// Checks the timelines as plain data, without drawing a scene. The first table holds for all loops
// of the news: their order, their first and last beat, and ids that occur once. The others look at
// how typing stretches the editing loop, and at what the made-up video tells at chosen beats. The
// number in each row is how long the fade lasts.
test.each([
  ['edit', editSceneLoop(0), 420],
  ['edit, a long word', editSceneLoop(40), 420],
  ['collect', collectSceneLoop(), 450],
  ['analyze', analyzeSceneLoop(), 450],
  ['present', presentSceneLoop(), 450],
  ['chat-ask', chatAskSceneLoop(31), 450],
  ['chat-make', chatMakeSceneLoop(), 450],
  ['chat-files', chatFilesSceneLoop(1), 450],
  ['chat-find', chatFindSceneLoop(), 450],
  ['video-make', videoMakeSceneLoop(21), 450],
  ['video-chat', videoChatSceneLoop(), 450],
  ['video-share', videoShareSceneLoop(), 450],
])('%s goes forward from its first beat to a fade', (_, { phases, duration }, fade) => {
  // `toSorted` makes a copy, so the order as built is compared with the sorted one. Two beats at
  // the same time would pass.
  const times = phases.map(({ at }) => at);
  expect(times).toEqual(times.toSorted((a, b) => a - b));
  // The fade has to end exactly with the loop: for "collect" it starts at 9600 - 450 = 9150.
  expect([phases[0], phases.at(-1)]).toEqual([
    { id: 'idle', at: 0 },
    { id: 'fade', at: duration - fade },
  ]);
  // Beats are asked for by id, so a second one of the same name would make the answer ambiguous.
  expect(new Set(phases.map(({ id }) => id)).size).toBe(phases.length);
});

test('a word is typed in one to 24 steps, and what follows is counted from its end', () => {
  // Counts the typing beats by their names, "type-" and a digit; "typed" doesn't match.
  const typed = (length: number) => {
    const { phases } = editSceneLoop(length);
    const steps = phases.filter(({ id }) => /^type-\d/.test(id)).length;
    return [steps, phases.find(({ id }) => id === 'typed')!.at];
  };
  // An empty word still takes one step: 2550 + 120 + 450 = 3120.
  expect(typed(0)).toEqual([1, 2550 + TYPE_STEP_MS + 450]);
  // 40 letters are held to 24 steps: 2550 + 2880 + 450 = 5880.
  expect(typed(40)).toEqual([24, 2550 + 24 * TYPE_STEP_MS + 450]);
});

test.each([
  ['asked', 'writing 0/1, script 0/1'],
  ['draw-1', 'at 2, 3 scenes, 0 spoken, diagrams 0/3'],
  ['draw-3', 'at 2, 3 scenes, 0 spoken, diagrams 2/3'],
  ['voice-1', 'at 2, 3 scenes, 0 spoken, narration 0/3'],
  ['voice-2', 'at 3, 3 scenes, 1 spoken, narration 1/3'],
  ['assemble', 'at 5, 3 scenes, 3 spoken, assemble 0/1'],
  ['done', 'at 5, 3 scenes, 3 spoken, done'],
  ['still', 'at 5, 3 scenes, 3 spoken, done'],
])('at %s the video is: %s', (phase, told) => {
  // The number of letters only moves the beats in time, which doesn't matter here.
  const loop = videoMakeSceneLoop(1);
  const reached = (beat: string) => phaseReached(loop, phase, beat);
  const isStill = phase === 'still';
  const live = makeLive(reached, isStill, 'Rain');
  const { state, progress } = makeRow(reached, isStill);
  // A finished row has no progress, so its state is told instead.
  const run = progress ? `${progress.stage} ${progress.done}/${progress.total}` : state;
  const film = live.writing
    ? `writing ${live.scenes.length}/${live.at}`
    : `at ${live.at}, ${live.scenes.length} scenes, ${live.voiced.size} spoken`;
  // At "voice-2" one line is spoken, so the video is at 2 + 1 = 3 and the row says narration 1/3.
  // Both are made separately, and this holds them together.
  expect(`${film}, ${run}`).toBe(told);
  expect(live.theme).toBe(live.writing ? null : 'sunrise');
});
