/*
 * Checks that places wrap around the list, negative ones too; 0 has to be read before anything is
 * stored.
 */
import { expect, test } from 'vitest';
import { nextDemo, rememberDemo, rememberedDemo } from './remembered-demo.ts';

test('the demos follow each other in a circle, and the one that was on is there again', () => {
  expect([nextDemo(2, 3), nextDemo(0, 0), nextDemo(-1, 3), nextDemo(-3, 3)]).toEqual([0, 0, 0, 1]);
  expect(rememberedDemo(3)).toBe(0);
  rememberDemo(5);
  // The 5 is wrapped on reading: 5 % 3 is 2.
  expect([rememberedDemo(3), rememberedDemo(0)]).toEqual([2, 0]);
});
