/*
 * Checks that withCommonSigns turns signs of symbol fonts into common characters, with a bullet
 * for private codes that it doesn't know.
 */
import { expect, test } from 'vitest';
import { withCommonSigns } from './symbol-fonts.ts';

test.each([
  ['a bullet', '\uf0b7\\9', 'Symbol', '•\\9'],
  ['a square of Wingdings', '\uf0a7', 'Wingdings', '▪'],
  ['the same with its last byte only', '§', '"Wingdings"', '▪'],
  ['one that is not known, in a list', '\uf099\\9', 'Wingdings', '•\\9'],
  ['a letter of another font', 'o§', 'Courier New', 'o§'],
  ['a Greek letter', '\uf061', 'Symbol', 'α'],
  ['the same with its last byte only', '5 mg/m', 'Symbol', '5 μγ/μ'],
  ['signs from all of the font', '"@[^a\u00e0\u00e5\u00f1\u00f2', 'Symbol', '∀≅[⊥α◊∑⟩∫'],
  ['a tick', 'P', 'Wingdings 2', '✓'],
])('%s', (_what, text, font, common) => {
  expect(withCommonSigns(text, font, '•')).toBe(common);
});
