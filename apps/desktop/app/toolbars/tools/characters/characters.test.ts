/*
 * Runs real queries over the whole character list and checks which character comes first, so a
 * change to a name, an alias or the order of the lines can break it.
 */
import { expect, test } from 'vitest';
import { searchChars } from '../../../editor/aids/character-search.ts';
import { CHARACTERS, nameOf } from './characters.ts';

test.each([
  ['right arrow', '→'],
  ['->', '→'],
  ['apostrophe', '’'],
  ['degrees', '°'],
  ['squared', '²'],
  ['1/2', '½'],
  ['e acute', 'É'],
  ['accent', 'À'],
  ['n tilde', 'Ñ'],
  ['o with slash', null],
  ['o slash', 'Ø'],
  ['plus minus', '±'],
  ['checkmark', '✓'],
  ['music note', '♪'],
])('“%s” finds %s first', (query, character) => {
  // A search without hits becomes null, as 'o with slash' expects.
  expect(searchChars(CHARACTERS, query)[0]?.[0] ?? null).toBe(character);
});

test('a character is shown with its name alone', () => {
  expect(nameOf(searchChars(CHARACTERS, 'é')[0]!)).toBe('small letter e with acute');
});
