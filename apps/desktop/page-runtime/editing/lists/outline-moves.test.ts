/*
 * Checks both plans on bare arrays of levels, without a page.
 */
import { expect, test } from 'vitest';
import { movePlan, outdentPlan } from './outline-moves.ts';

test('an item leaves its parent with all that stands under it', () => {
  expect(outdentPlan([1, 2, 2, 3], 1)).toEqual({ order: [0, 2, 3, 1], levels: [1, 2, 3, 1] });
  // Item 3 stays under parent 0, so 1 and 2 land behind it.
  expect(outdentPlan([1, 2, 3, 2, 1], 1)).toEqual({ order: [0, 3, 1, 2, 4], levels: [1, 2, 1, 2, 1] });
});

test('an item moves before its target, or behind all of one further down', () => {
  expect(movePlan([1, 2, 1, 2], 0, 2)).toEqual([2, 3, 0, 1]);
  expect(movePlan([1, 2, 1, 2], 2, 0)).toEqual([2, 3, 0, 1]);
  // Target 1 stands under item 0 itself, so the order stays.
  expect(movePlan([1, 2, 1], 0, 1)).toEqual([0, 1, 2]);
});
