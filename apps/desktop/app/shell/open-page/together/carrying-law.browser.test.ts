/*
 * Plays stories from seeds in which something is carried or changed while somebody writes in it,
 * and expects each to end without problems. Every row of the three tables becomes a test of its
 * own, which plays all seeds one after another. A helper plays each story and gives back the
 * problems it found and a log of what happened. The seeds and the time limit are worked out once
 * from the environment and hold for all three tables.
 */
import { beforeAll, expect, test } from 'vitest';
import {
  type CarriedThing,
  type CarryGoal,
  type CarryWay,
  carryBeside,
  carryBoxBeside,
  changeLineBeside,
  type LineAct,
} from './test-carried-stories.ts';
import { openWindows } from './test-stories.ts';

// What is cut while somebody writes in it stands where it is pasted, once and with all words of both; an undo takes it back as a whole.
// `VITE_SEEDS=12` plays as many stories of each kind, and `VITE_SEED=3` tells one of them again.
const SEED = Number(import.meta.env.VITE_SEED);
/**
 * This sets the time limits below as well: the usual 2 allow each test 60,000 + 2 × 10,000 =
 * 80,000 ms, and 12 allow 180,000 ms.
 */
const COUNT = Number(import.meta.env.VITE_SEEDS ?? 2);
/**
 * Without `VITE_SEED`, `Number(undefined)` is NaN, which counts as false, so a count of 2 plays
 * the seeds 1 and 2. A seed of 0 would count as false too and couldn't be asked for alone; the
 * numbers begin at 1.
 */
const seeds = SEED ? [SEED] : Array.from({ length: COUNT }, (_, at) => at + 1);

// The windows are opened once for all rows, with a limit of two minutes of their own, so this wait
// isn't taken from the first story's time.
beforeAll(openWindows, 120_000);

test.each<[CarriedThing, CarryGoal, how?: CarryWay]>([
  ['a line', 'an empty line'],
  ['a line', 'the end of a line'],
  ['a line', 'the start of a line'],
  ['a line', 'the middle of a line'],
  ['a line with bold words', 'the end of a line'],
  ['the words of a line with bold words', 'the middle of a line'],
  ['a line', 'the end of a line', 'isFast'],
  ['two lines', 'a new line', 'isFast'],
  ['a line', 'another tab', 'isFast'],
  ['a heading', 'the end of a line'],
  ['two lines', 'an empty line'],
  ['a list', 'an empty line'],
  ['three lines', 'a new line'],
  ['three lines to their end', 'a new line'],
  ['the first of two lines to their end', 'a new line'],
  ['a point', 'an empty line'],
  ['a point', 'the end of a line'],
  ['a point with points below it', 'an empty line'],
  ['the words of a line', 'an empty line'],
  ['the words of a line', 'the end of a line'],
  ['a line', 'the end of a line', 'isInGoal'],
  ['a line', 'the start of a line', 'isInGoal'],
  ['two lines', 'the middle of a line', 'isInGoal'],
  ['a line and the table below it', 'an empty line'],
  ['a line, a table and a line', 'a new line'],
  ['a line', 'an empty line', 'isSlow'],
  ['the words of a line', 'an empty line', 'isSlow'],
  ['the words of a line', 'the end of a line', 'isSlow'],
  ['the words of a point', 'an empty line', 'isSlow'],
  ['three lines to their end', 'a new line', 'isSlow'],
  ['the first of two lines to their end', 'a new line', 'isSlow'],
  ['a line', 'an empty line', 'isDragged'],
  ['the words of a line', 'the end of a line', 'isDragged'],
  ['two lines', 'an empty line', 'isDragged'],
  ['a line', 'an empty line', 'isByMenu'],
  ['a heading', 'the end of a line', 'isByMenu'],
  ['a line', 'another tab'],
  ['a line', 'a line of another tab'],
  ['two lines', 'another tab'],
  ['a list', 'another tab'],
  ['the words of a line', 'another tab'],
  ['a line', 'another tab', 'isByMenu'],
  ['a line', 'another box'],
  ['a line', 'another slide'],
  ['a list', 'another slide'],
  ['three lines', 'another slide'],
  ['the words of a line', 'another box'],
])(
  '%s goes to %s, while somebody is writing in it, or there: %s',
  async (what, where, how) => {
    // Problems are gathered over all seeds before the one expectation, so a seed that fails
    // doesn't hide the next, and each entry names the seed that tells its story again.
    const wrong: string[] = [];
    for (const seed of seeds) {
      const { problems, log } = await carryBeside(seed, what, where, how);
      // The log is printed only when a single seed was asked for, and then also for a story that
      // ends well.
      if (SEED) console.log(log.join('\n'));
      if (problems.length) wrong.push(`SEED=${seed}: ${problems.join('\n')}`);
    }
    expect(wrong).toEqual([]);
  },
  60_000 + 10_000 * COUNT,
);

// The second word only completes the title; the helper is steered by the flag after it.
test.each([
  ['another slide', 'by its menu', false],
  ['its slide', 'by its menu', false],
  ['another slide', 'by keys', true],
] as const)(
  'a whole box of a slide in which somebody is writing goes to %s %s',
  async (goal, _way, isByKeys) => {
    const wrong: string[] = [];
    for (const seed of seeds) {
      const { problems, log } = await carryBoxBeside(seed, goal, isByKeys);
      if (SEED) console.log(log.join('\n'));
      if (problems.length) wrong.push(`SEED=${seed}: ${problems.join('\n')}`);
    }
    expect(wrong).toEqual([]);
  },
  60_000 + 10_000 * COUNT,
);

// Each act is both the verb in the title and the argument for the helper.
test.each<LineAct>(['deletes', 'makes bold'])(
  'whoever %s a line in which somebody is writing tears no word',
  async (act) => {
    const wrong: string[] = [];
    for (const seed of seeds) {
      const { problems, log } = await changeLineBeside(seed, act);
      if (SEED) console.log(log.join('\n'));
      if (problems.length) wrong.push(`SEED=${seed}: ${problems.join('\n')}`);
    }
    expect(wrong).toEqual([]);
  },
  60_000 + 10_000 * COUNT,
);
