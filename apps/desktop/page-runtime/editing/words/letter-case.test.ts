import { expect, test } from 'vitest';
import { recase } from './letter-case.ts';

test.each([
  ['lower', 'en', ['DON’T ', 'Stop'], ['don’t ', 'stop']],
  ['upper', 'de', ['Straße'], ['STRASSE']],
  ['upper', 'tr', ['izmir'], ['İZMİR']],
  ['upper', 'no language', ['izmir'], ['IZMIR']],
  ['title', 'en', ["don't stop the 3rd", ' ROCK ’n’ roll'], ["Don't Stop The 3rd", ' Rock ’N’ Roll']],
  // A word in several parts is one word, and a flag or a letter with a mark is one letter.
  ['title', 'en', ['hel', 'LO wor', "ld d'", 'ARC'], ['Hel', 'lo Wor', "ld D'", 'arc']],
  ['title', 'fr', ['e\u0301te\u0301 \u{10428}\u{10428}'], ['E\u0301te\u0301 \u{10400}\u{10428}']],
  ['title', 'el', ['ΟΔΟΣ'], ['Οδος']],
])('%s in %s: %s', (mode, lang, pieces, expected) => {
  expect(recase(pieces, mode, lang)).toEqual(expected);
});

test('a selection that begins inside a word does not begin a word', () => {
  expect(recase(['llo world'], 'title', 'en', true)).toEqual(['llo World']);
});
