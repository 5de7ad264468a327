/*
 * Checks how a run is told to the person: the stages and fraction of a video, the key for an error
 * code, and which image run a card follows. The runs go in as plain rows, without stubs or fake
 * timers.
 */
import { expect, test } from 'vitest';
import { newestImageRun } from './image-run.ts';
import { errorKey, runStages } from './run-stages.ts';

// The fraction is (stages passed + share of the current one) / number of stages. Nothing known
// gives 0.15 / 4 = 0.0375; 9 of 4 in the last stage gives (3 + 1) / 4 = 1, held at 0.97. An
// unknown stage counts as the first.
test.each([
  ['nothing known', {}, {}, 'now next next next', 0.0375],
  ['no voice', { narration: false, progress: { stage: 'diagrams' } }, {}, 'done now next', 1.15 / 3],
  [
    'it never runs backwards',
    { narration: false, progress: { stage: 'diagrams' } },
    { prev: 0.5 },
    'done now next',
    0.5,
  ],
  [
    'the last step is not the end',
    { progress: { stage: 'assemble', done: 9, total: 4 } },
    {},
    'done done done now',
    0.97,
  ],
  ['a stage that nobody knows', { progress: { stage: 'tea' } }, {}, 'now next next next', 0.0375],
  ['done', { state: 'done', progress: { stage: 'script' } }, {}, 'done done done done', 1],
])('%s', (_, row, options, states, fraction) => {
  const seen = runStages(row, options);
  expect(seen.stages.map(({ state }) => state).join(' ')).toBe(states);
  expect(seen.fraction).toBeCloseTo(fraction);
});

test('a stage of one step is not counted', () => {
  const countIn = (done: number, total: number) =>
    runStages({ progress: { stage: 'script', done, total } }).stages[0]?.count;
  expect([countIn(0, 1), countIn(5, 3)]).toEqual([undefined, { done: 3, total: 3 }]);
  // A plain object would answer "toString" with an inherited function; the Map behind errorKey
  // doesn't, so the generic key comes back.
  expect([errorKey('model_stalled'), errorKey('toString')]).toEqual([
    'motion.errorSlow',
    'motion.errorGeneric',
  ]);
});

test('of the runs of a folder, the newest that began with the card is followed', () => {
  const at = Date.parse('2026-05-01T12:00:00Z');
  const run = (id: string, seconds: number, more = {}) => ({
    id,
    folderPath: 'ws/Art/',
    startedAt: new Date(at + seconds * 1000).toISOString(),
    ...more,
  });
  // The newest run lies in ws/Article and must lose: beginning with the same letters doesn't make
  // it the same folder, while the slash at the end of ws/Art/ makes no difference.
  const runs = [run('old', -20), run('own', -10), run('other', 5, { folderPath: 'ws/Article' })];
  expect(newestImageRun(runs, 'ws/Art', at)?.id).toBe('own');
  const inFolder = run('file', 1, { folderPath: null, filePath: 'ws/Art/one.png' });
  expect(newestImageRun([...runs, inFolder], 'ws/Art', at)?.id).toBe('file');
  expect(newestImageRun([{ id: 'undated', filePath: 'ws/Art/x.png' }], 'ws/Art', at)?.id).toBe('undated');
});
