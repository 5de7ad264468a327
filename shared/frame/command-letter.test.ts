/*
 * Checks that shortcuts follow what a key writes, and that its place on the keyboard decides only
 * where the written sign is of no use.
 */
import { expect, test } from 'vitest';
import { commandLetter } from './command-letter.ts';
import { isPressed } from './shortcuts.ts';
import { isMenuSearchKey } from './typed-keys.ts';

// Signs from space to "}" stay as written, so "/" at KeyQ is kept. "~" lies just past that range,
// so KeyZ makes it "z"; "ö" does too, but Semicolon names no letter, so it stays.
test.each([
  ['Z', 'KeyY', 'z', 'a German keyboard has its letters elsewhere'],
  ['я', 'KeyZ', 'z', 'Russian'],
  ['ı', 'KeyI', 'i', 'Turkish'],
  ['لا', 'KeyB', 'b', 'an Arabic key that writes two letters'],
  ['~', 'KeyZ', 'z', 'an Arabic key with Shift'],
  ['/', 'KeyQ', '/', 'a sign on a Hebrew keyboard'],
  ['ö', 'Semicolon', 'ö', 'a letter where others have a sign'],
  ['Enter', 'Enter', 'enter', 'no letter'],
])('%s at %s is %s: %s', (key, code, letter) => {
  expect(commandLetter({ key, code })).toBe(letter);
});

// "÷", "–" and "≠" all come from Slash without Shift, yet only "÷" counts: the code alone can't
// decide.
test.each([
  ['/', 'Slash', false, true, 'an American keyboard'],
  ['/', 'Digit7', true, true, 'a German one, where "/" needs Shift'],
  ['÷', 'Slash', false, true, 'an American one of Apple’s'],
  ['–', 'Slash', false, false, 'a German one of Apple’s, which writes a dash'],
  ['≠', 'Slash', false, false, 'a French one of Apple’s'],
  ['?', 'Slash', true, false, 'another sign on the same key'],
])('Alt with %s at %s (Shift: %s) searches the menus: %s, on %s', (key, code, shiftKey, isAsked) => {
  const press = { key, code, altKey: true, ctrlKey: false, metaKey: false, shiftKey };
  expect(isMenuSearchKey(press)).toBe(isAsked);
});

// Shift differs between the two presses and must not prevent a match.
test('the list of shortcuts opens wherever "/" lies', () => {
  const press = { altKey: false, ctrlKey: true, metaKey: false, key: '/' };
  expect(isPressed({ ...press, code: 'Slash', shiftKey: false }, 'shortcuts')).toBe(true);
  expect(isPressed({ ...press, code: 'Digit7', shiftKey: true }, 'shortcuts')).toBe(true);
});
