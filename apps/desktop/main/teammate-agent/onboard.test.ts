/*
 * Holds mergedMemory to what a window may change in the kept memory and what it may not. Each row
 * gives a title, the memory before, what was sent and what must come out, and one check runs them
 * all.
 */
import { expect, test } from 'vitest';
import { mergedMemory } from './onboard.ts';

const pendingRules = { topics: ['salary-hr'], words: '' };

test.each([
  [
    'a window that closed before it had read anything',
    { welcomed: true, pendingRules },
    { finished: true },
    { welcomed: true, finished: true, pendingRules },
  ],
  [
    'the rules were saved',
    { rulesAnswered: true, pendingRules },
    { rulesAnswered: true },
    { rulesAnswered: true },
  ],
  [
    'the first end counts, and the most searches',
    { finishedAt: 5, searches: 3 },
    { finishedAt: 9, searches: 2 },
    { finishedAt: 5, searches: 3 },
  ],
  [
    'what is no memory',
    { taught: true },
    { taught: false, finishedAt: 'now', 'a b': true, searches: -1 },
    { taught: true },
  ],
])('%s', (_, before, given, after) => {
  expect(mergedMemory(before, given)).toEqual(after);
});
