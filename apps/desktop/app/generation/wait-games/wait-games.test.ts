/*
 * Plays the games by their rules alone, without a canvas or a clock. Simulated players decide from
 * the round when to press, and seeded chance makes each run repeatable, so the tests can tell that
 * steady play lasts and that idle play ends. The other tests check the cutting of pages, the
 * choice of the next game and the flags that decide whether a game is offered. The flags are read
 * through a stubbed fetch.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { type DialRound, dial } from './dial.ts';
import { GLIDE_X, type GlideRound, glide } from './glide.ts';
import { type StackRound, stack } from './stack.ts';
import { pickGame } from './turns.ts';
import type { Random, Round, WaitGame } from './wait-game.ts';

/** Repeats itself for the same seed. */
function randomFrom(seed: number): Random {
  // The seed must not be 0, or the state would stay 0 for good. The product stays small enough for
  // a number to hold exactly.
  let state = seed;
  return () => {
    state = (state * 48_271) % 2_147_483_647;
    return state / 2_147_483_647;
  };
}

/** Plays at 60 pictures a second. The player sees the round and says whether to press. */
function play<R extends Round>(
  game: WaitGame<R>,
  seed: number,
  seconds: number,
  presses: (round: R) => boolean,
) {
  // Begin, press and step draw from one sequence, so the same seed and the same presses give the
  // same round.
  const random = randomFrom(seed);
  let round = game.begin(random);
  for (let frame = 0; frame < seconds * 60 && !round.isOver; frame++) {
    if (presses(round)) round = game.press(round, random);
    if (!round.isOver) round = game.step(round, 1 / 60, random);
  }
  return round;
}

/**
 * Within 2.5, a drop is inside the 3 that count as exact. The fastest page moves about 4.2 units
 * in a picture, less than the 5 this window spans, so it can't jump over it.
 */
const onPile = ({ pile, moving }: StackRound) => Math.abs(moving.x - pile.at(-1)!.x) < 2.5;
/**
 * Aims for the first pair whose right edge isn't yet 10 behind the figure, and presses only while
 * sinking and more than 8 below its middle. Without a pair it aims for 95.
 */
const belowGap = ({ y, speed, columns }: GlideRound) => {
  const next = columns.find(({ x }) => x + 36 > GLIDE_X);
  return speed > 0 && y > (next?.gap ?? 95) + 8;
};
const onMark = ({ hand, mark }: DialRound) => Math.abs(hand - mark) < 0.08;

test.each([1, 7, 42, 99, 1234])('who plays well can go on for a minute, whatever comes (seed %i)', (seed) => {
  expect(play(glide, seed, 60, belowGap)).toMatchObject({ isOver: false });
  expect(play(dial, seed, 60, onMark)).toMatchObject({ isOver: false });
  expect(play(glide, seed, 60, belowGap).score).toBeGreaterThan(25);
  expect(play(dial, seed, 60, onMark).score).toBeGreaterThan(50);
  const tower = play(stack, seed, 30, onPile);
  expect(tower).toMatchObject({ isOver: false });
  // A single inexact drop would have left the top page narrower than the first.
  expect(tower.pile.at(-1)!.width).toBe(tower.pile[0]!.width);
});

test('who doesn’t play is out soon, and a page beside the pile ends the round', () => {
  // Without a press the figure is on the ground in under a second, long before the first pair gets
  // to it.
  expect(play(glide, 1, 5, () => false)).toMatchObject({ isOver: true, score: 0 });
  expect(play(dial, 1, 5, () => false)).toMatchObject({ isOver: true, score: 0 });
  expect(play(dial, 1, 5, () => true)).toMatchObject({ isOver: true, score: 0 });
  // The offset is 160 and the pages are 20 wide, so nothing is shared.
  const narrow = { x: 200, width: 20 };
  const round = { ...stack.begin(Math.random), pile: [narrow], moving: { x: 40, width: 20, direction: 1 } };
  expect(stack.press(round as StackRound, Math.random)).toMatchObject({ isOver: true, score: 0 });
});

test('what hangs over is cut off, on either side', () => {
  const drop = (x: number) => {
    const round = stack.begin(Math.random);
    const { pile, falling } = stack.press(
      { ...round, pile: [{ x: 100, width: 100 }], moving: { x, width: 100, direction: 1 } },
      Math.random,
    );
    return [pile.at(-1), falling && { x: falling.x, width: falling.width }];
  };
  expect(drop(120)).toEqual([
    { x: 120, width: 80 },
    { x: 200, width: 20 },
  ]);
  expect(drop(70)).toEqual([
    { x: 100, width: 70 },
    { x: 70, width: 30 },
  ]);
  // An offset of 2 is exact enough: the page lands at 100, and no piece falls.
  expect(drop(102)).toEqual([{ x: 100, width: 100 }, null]);
});

test('the games take turns', () => {
  // 0.9 draws game 2, the one to avoid, so the choice wraps round to 0.
  expect([0, 0.4, 0.9].map((drawn) => pickGame(2, () => drawn))).toEqual([0, 1, 0]);
  expect([0, 0.9].map((drawn) => pickGame(null, () => drawn))).toEqual([0, 2]);
});

afterEach(() => vi.unstubAllGlobals());

test.each([
  [{ genWaitGame: false }, false],
  [{ genWaitGameExperiment: true, genWaitGameVariant: 'control' }, false],
  [{ genWaitGameExperiment: true, genWaitGameVariant: 'game' }, true],
  ['no flags', true],
])('with %j, a game is offered: %j', async (flags, isOffered) => {
  // The module keeps its first reading for good. Without the reset and the import afterwards, each
  // case would get the answer of the first one. The text 'no flags' is sent as it is and isn't
  // JSON, which covers an answer that can't be read.
  vi.resetModules();
  const fetch = vi.fn(async () => new Response(typeof flags === 'string' ? flags : JSON.stringify(flags)));
  vi.stubGlobal('fetch', fetch);
  const { fetchGenWaitGameConfig, offersWaitGame } = await import('./game-switches.ts');
  // Both calls start before an answer is there, and they must still share one request.
  const configs = await Promise.all([fetchGenWaitGameConfig(), fetchGenWaitGameConfig()]);
  expect(configs.map(offersWaitGame)).toEqual([isOffered, isOffered]);
  expect(fetch).toHaveBeenCalledOnce();
});
