import { expect, test } from 'vitest';
import { mainString } from './words.ts';

test('a language without a dictionary reads English, and a text that nobody has written reads as its key', () => {
  expect([mainString('xx', 'common.retry'), mainString('en', 'none.such')]).toEqual(['Try again', 'none.such']);
});
