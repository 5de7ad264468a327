/*
 * Checks the fall-backs of the main process's texts against the app's real dictionary files, so
 * rewording "Try again" there fails this test.
 */
import { expect, test } from 'vitest';
import { mainString, saidIn } from './words.ts';

test('a language without a dictionary reads English, and a text that nobody has written reads as its key', () => {
  expect([saidIn('de-AT', 'You are offline.'), saidIn('xx', 'You are offline.')]).toEqual([
    'Du bist offline.',
    'You are offline.',
  ]);
  expect([mainString('xx', 'common.retry'), mainString('en', 'none.such')]).toEqual(['Try again', 'none.such']);
});
