/*
 * Checks what lookTarget picks when several things could be looked at, and how strongly. Each case
 * changes a few fields of one quiet scene, with the face at (100, 100) and the time at 1000.
 */
import { expect, test } from 'vitest';
import { lookTarget, type Surroundings } from './looking.ts';

/**
 * Both points lie 100 from the centre and were seen 100 ms ago, so side and kind alone decide
 * between them.
 */
const right = { x: 200, y: 100, at: 900 };
const left = { x: 0, y: 100, at: 900 };

const look = (around: Partial<Surroundings>) =>
  lookTarget({
    now: 1000,
    findCentre: () => ({ x: 100, y: 100 }),
    reach: 200,
    isHovered: false,
    isWorking: false,
    follows: true,
    pointer: null,
    caret: null,
    attention: null,
    ...around,
  });

test.each<[string, Partial<Surroundings>, side: number, weight: number]>([
  ['the pointer on it comes first', { isHovered: true, pointer: left, attention: right }, -1, 1],
  ['then what deserves attention', { attention: left, caret: right }, -1, 1],
  ['then the caret', { caret: left, pointer: right }, -1, 0.95],
  ['the caret matters less at work', { caret: right, isWorking: true }, 1, 0.45],
  ['a pointer nearby draws a glance', { pointer: right }, 1, 0.75 * (2 / 3) ** 0.8],
])('%s', (_, around, side, weight) => {
  const seen = look(around)!;
  expect(Math.sign(seen.x)).toBe(side);
  expect(seen.weight).toBeCloseTo(weight);
});

// Age is now minus at: the resting pointer is 1900 ms old and the caret 1500 ms, both past their
// hold.
test.each<[string, Partial<Surroundings>]>([
  ['a pointer far away', { pointer: { x: 500, y: 100, at: 900 } }],
  ['a pointer that rests', { pointer: { ...right, at: -900 } }],
  ['a pointer, while it works', { pointer: right, isWorking: true }],
  ['a caret of long ago', { caret: { ...right, at: -500 } }],
  ['anything, when it stands nowhere', { attention: right, findCentre: () => null }],
])('it does not look at %s', (_, around) => {
  expect(look(around)).toBe(null);
});
