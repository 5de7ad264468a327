/*
 * Checks the common sign that a character gets under a given font.
 */
import { expect, test } from 'vitest';
import { withCommonSigns } from './symbol-signs.ts';

test.each([
  ['a bullet', '\uf0b7\\9', 'Symbol', '•\\9'],
  ['a square of Wingdings', '\uf0a7', 'Wingdings', '▪'],
  ['the same with its last byte only', '§', '"Wingdings"', '▪'],
  ['one that is not known, in a list', '\uf099\\9', 'Wingdings', '•\\9'],
  ['a letter of another font', 'o§', 'Courier New', 'o§'],
  ['a Greek letter', '\uf061', 'Symbol', 'α'],
])('%s', (_what, text, font, common) => {
  expect(withCommonSigns(text, font, '•')).toBe(common);
});
