import { expect, test } from 'vitest';
import { commandLetter } from './command-letter.ts';

test.each([
  ['Z', 'KeyY', 'z', 'a German keyboard has its letters elsewhere'],
  ['я', 'KeyZ', 'z', 'Russian'],
  ['ı', 'KeyI', 'i', 'Turkish'],
  ['/', 'KeyQ', '/', 'a sign on a Hebrew keyboard'],
  ['ö', 'Semicolon', 'ö', 'a letter where others have a sign'],
  ['Enter', 'Enter', 'enter', 'no letter'],
])('%s at %s is %s: %s', (key, code, letter) => {
  expect(commandLetter({ key, code })).toBe(letter);
});
